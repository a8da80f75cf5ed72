// Nodes joined by edges.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "kestil-data/src/link.hpp"
#include "kestil-types/src/diagnostic.hpp"

namespace kestil_data {

struct GraphNode {
  std::string id;
  std::optional<std::string> label = {};  // carried, not drawn
};

struct GraphEdge {
  std::string source, target;  // ids of nodes
};

struct GraphData {
  std::vector<GraphNode> nodes;
  std::vector<GraphEdge> edges;  // may repeat, and may join a node to itself
  bool directed = false;

  [[nodiscard]] kestil_types::Result<void> validate() const;

  // The edges in their order, by the positions of their ends; fails where validate does.
  kestil_types::Result<std::vector<Link>> links() const;
  // Of these links. Without a direction each edge stands in the lists of both its ends.
  Neighbours adjacency(const std::vector<Link>& links) const;
};

}  // namespace kestil_data
