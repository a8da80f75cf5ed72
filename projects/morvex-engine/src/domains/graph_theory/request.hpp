// GraphTheoryRequest: one of five questions about a graph. It holds the graph itself.
#pragma once

#include <cstdint>
#include <string_view>
#include <variant>

#include "morvex-engine/src/domains/graph_theory/object.hpp"

namespace morvex_engine::graph_theory {

struct GraphQuery {
  MemoryGraph graph;
  GraphSnapshot snapshot = {};  // which graph the caller means; every answer repeats it
  uint64_t node_count = 0;      // at least; the edges may name more
  bool weighted = false;        // otherwise every edge weighs 1

  uint64_t weight_of(const Edge& edge) const { return weighted ? edge.weight : 1; }
  morvex_graph::ImmutableGraph build() const { return graph.to_morvex_graph(snapshot.identity, node_count); }
};

struct GraphTheoryRequest {
  struct ConnectedComponents {  // directions are ignored
    static constexpr std::string_view name = "ConnectedComponents";
    GraphQuery query;
  };
  struct StronglyConnectedComponents {  // of a directed graph only
    static constexpr std::string_view name = "StronglyConnectedComponents";
    GraphQuery query;
  };
  struct Bipartite {  // directions are ignored
    static constexpr std::string_view name = "Bipartite";
    GraphQuery query;
  };
  struct MinimumSpanningForest {  // here too
    static constexpr std::string_view name = "MinimumSpanningForest";
    GraphQuery query;
  };
  struct ShortestPath {
    static constexpr std::string_view name = "ShortestPath";
    GraphQuery query;
    NodeId source, target;
  };

  std::variant<ConnectedComponents, StronglyConnectedComponents, Bipartite, MinimumSpanningForest, ShortestPath> value;
};

}  // namespace morvex_engine::graph_theory
