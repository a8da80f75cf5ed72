// MemoryGraph: a graph as a request carries it, a list of weighted edges. Its nodes are numbered from 0.
#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "morvex-graph/src/identity/graph.hpp"

namespace morvex_engine::graph_theory {

using morvex_graph::Edge;
using morvex_graph::GraphSnapshot;
using NodeId = uint64_t;

// Two numbers can ask for any amount of nodes. More than this many must be borne out by edges, two for each.
inline constexpr uint64_t max_nodes_without_edges = uint64_t{1} << 22;

struct MemoryGraph {
  std::vector<Edge> edges;
  bool undirected = false;
  bool allow_self_loops = false;  // otherwise loops are ignored, though their nodes count
  bool passthrough_flag = false;  // only handed on to the built graph

  // The declared nodes, and as many more as the edges name. None: too many.
  std::optional<uint64_t> count_nodes(uint64_t declared) const;
  // Built in one batch. The nodes must not be too many.
  morvex_graph::ImmutableGraph to_morvex_graph(uint64_t identity, uint64_t node_count) const;
};

}  // namespace morvex_engine::graph_theory
