/*
 * Sorts the edges, then takes each one that joins two separate trees of a union-find structure, so
 * directions don't matter.
 */
#include "morvex-engine/src/domains/graph_theory/mst.hpp"

#include <algorithm>
#include <tuple>

#include "morvex-graph/src/primitives/union_find.hpp"

namespace morvex_engine::graph_theory {

std::optional<SpanningForest> minimum_spanning_forest_l1(const GraphQuery& query, uint64_t nodes) {
  std::vector<SpanningEdge> candidates;
  candidates.reserve(query.graph.edges.size());
  for (const Edge& edge : query.graph.edges) {
    // With the smaller end first, 3-1 and 1-3 are the same candidate and tie alike.
    candidates.push_back({std::min(edge.from, edge.to), std::max(edge.from, edge.to), query.weight_of(edge)});
  }
  std::ranges::sort(candidates, {}, [](const SpanningEdge& edge) { return std::tuple(edge.weight, edge.u, edge.v); });

  SpanningForest forest{{}, "kruskal", 0, 0, query.weighted};
  morvex_graph::UnionFind trees(nodes);
  for (const SpanningEdge& edge : candidates) {
    if (!trees.union_(edge.u, edge.v)) continue;  // also a loop, and an edge that comes again
    // Only edges that are taken count, so a heavy one that closes a cycle can't overflow the
    // total.
    if (__builtin_add_overflow(forest.total_weight, edge.weight, &forest.total_weight)) return std::nullopt;
    forest.edges.push_back(edge);
  }
  // Nodes without edges count as well: 5 nodes with the edges 0-1 and 1-2 leave 3 sets.
  forest.component_count = trees.set_count();
  return forest;
}

}  // namespace morvex_engine::graph_theory
