// The components of a graph, in time and memory linear in its size and without recursion.
#pragma once

#include <cstdint>
#include <vector>

#include "morvex-graph/src/identity/graph.hpp"

namespace morvex_graph {

struct Components {
  std::vector<uint64_t> labels;  // by node: one member of its component, the same for all of them
  uint64_t count = 0;
};

// Directions are ignored. A label is the smallest member.
Components connected_components(ImmutableGraph& graph);
// Of a directed graph, by Kosaraju's method. A label is the member that a depth-first search leaves last, when it
// starts from the nodes in ascending order and takes the edges as they were added.
Components strongly_connected_components(ImmutableGraph& graph);

}  // namespace morvex_graph
