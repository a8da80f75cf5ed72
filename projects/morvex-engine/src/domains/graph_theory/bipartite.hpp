// Two colours for the nodes of a graph so that every edge has both, or the odd cycle that forbids it.
#pragma once

#include <cstdint>
#include <variant>

#include "morvex-engine/src/domains/graph_theory/property.hpp"

namespace morvex_engine::graph_theory {

// Breadth first, from the nodes in ascending order and to their neighbours in ascending order; each side lists its
// nodes as they were met. A loop that the graph allows is a cycle of one edge. `nodes` covers the ends of all edges.
std::variant<BipartitionWitness, OddCycle> two_colour(const MemoryGraph& graph, uint64_t nodes);

}  // namespace morvex_engine::graph_theory
