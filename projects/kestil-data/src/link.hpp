// Nodes of graphs and trees have names; everything that computes with them uses their positions in the list of nodes.
// The names are looked up once, when the data is checked.
#pragma once

#include <cstddef>
#include <cstdint>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace kestil_data {

struct Link {
  std::uint32_t from, to;
  bool operator==(const Link&) const = default;
};

using NodePositions = std::unordered_map<std::string_view, std::uint32_t>;

// For each node the ends of its links, in the links' order.
using Neighbours = std::vector<std::vector<std::uint32_t>>;

}  // namespace kestil_data
