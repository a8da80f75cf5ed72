/*
 * Settles how many nodes a list of edges stands for, within a limit, and builds the real graph
 * from that number.
 */
#include "morvex-engine/src/domains/graph_theory/object.hpp"

#include <algorithm>
#include <cassert>

namespace morvex_engine::graph_theory {

std::optional<uint64_t> MemoryGraph::count_nodes(uint64_t declared) const {
  // The limit stays at 4194304 until there are more than 2097152 edges.
  const uint64_t limit = std::max<uint64_t>(max_nodes_without_edges, 2 * edges.size());
  if (declared > limit) return std::nullopt;
  uint64_t count = declared;
  for (const Edge& edge : edges) {
    const NodeId last = std::max(edge.from, edge.to);
    // Checked before 1 is added, so the largest 64-bit number can't wrap round to a count of 0.
    if (last >= limit) return std::nullopt;
    count = std::max(count, last + 1);
  }
  return count;
}

morvex_graph::ImmutableGraph MemoryGraph::to_morvex_graph(uint64_t identity, uint64_t node_count) const {
  const std::optional<uint64_t> nodes = count_nodes(node_count);
  assert(nodes);
  morvex_graph::MutableGraph graph(identity, {undirected, allow_self_loops, passthrough_flag});
  graph.begin_batch();
  // Every number below the count becomes a node first, so both ends of each edge exist when it is
  // added.
  for (NodeId node = 0; node < *nodes; ++node) graph.add_node();
  for (const Edge& edge : edges) graph.add_edge(edge.from, edge.to, edge.weight);
  graph.end_batch();
  return graph;
}

}  // namespace morvex_engine::graph_theory
