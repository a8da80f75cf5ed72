// Nodes under one root.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "kestil-data/src/link.hpp"
#include "kestil-types/src/diagnostic.hpp"

namespace kestil_data {

struct TreeNode {
  std::string id;
  std::optional<std::string> parent = {};  // of every node but the root
  std::optional<std::string> label = {};   // carried, not drawn
};

struct TreeData {
  std::string root;
  std::vector<TreeNode> nodes;

  // Afterwards every node is known to descend from the root.
  [[nodiscard]] kestil_types::Result<void> validate() const;

  // From parent to child, in the order of the children among the nodes; fails where validate does.
  kestil_types::Result<std::vector<Link>> edges() const;
  // Each node's children, in node order.
  Neighbours children_map(const std::vector<Link>& edges) const;
};

}  // namespace kestil_data
