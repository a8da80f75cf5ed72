// Shortest paths, by Dijkstra's method.
#pragma once

#include <optional>
#include <vector>

#include "morvex-engine/src/domains/graph_theory/property.hpp"
#include "morvex-engine/src/domains/graph_theory/request.hpp"

namespace morvex_engine::graph_theory {

// Searches until the target's distance is final. Both ends are nodes of the graph. None: the sum over some examined
// edge doesn't fit in 64 bits, whether or not the best path takes it.
std::optional<ShortestPathTree> dijkstra(const GraphQuery& query, NodeId source, NodeId target);
// From the source on. The target was reached.
std::vector<NodeId> path_to_target(const ShortestPathTree& tree);

}  // namespace morvex_engine::graph_theory
