// The graph provider. It keeps nothing between requests, and every order of visits and every tie is fixed, so a request
// that is asked again gets the same answer to the last field.
#pragma once

#include <cstdint>
#include <variant>
#include <vector>

#include "morvex-engine/src/domains/graph_theory/property.hpp"
#include "morvex-engine/src/domains/graph_theory/request.hpp"
#include "morvex-engine/src/names.hpp"
#include "morvex-engine/src/step_meter.hpp"

namespace morvex_engine::graph_theory {

// What is answered, kind by kind.
namespace answer {

struct ConnectedComponents {
  std::vector<NodeId> labels;
  GraphPropertyResult<uint64_t> property;
  uint64_t component_count;
  bool operator==(const ConnectedComponents&) const = default;
};
struct StronglyConnectedComponents {
  std::vector<NodeId> labels;
  GraphPropertyResult<uint64_t> property;
  uint64_t component_count;
  bool operator==(const StronglyConnectedComponents&) const = default;
};
struct Bipartite {
  struct Yes {
    std::vector<NodeId> left, right;
    GraphPropertyResult<bool> property;
    bool operator==(const Yes&) const = default;
  };
  struct No {
    GraphPropertyResult<NoValue> property;  // with an odd cycle
    bool operator==(const No&) const = default;
  };

  std::variant<Yes, No> value;
  bool operator==(const Bipartite&) const = default;
};
struct MinimumSpanningForest {
  std::vector<SpanningEdge> edges;
  GraphPropertyResult<uint64_t> property;
  uint64_t total_weight, component_count;
  bool operator==(const MinimumSpanningForest&) const = default;
};
struct ShortestPath {
  struct Reachable {
    std::vector<NodeId> path;  // from the source to the target
    GraphPropertyResult<uint64_t> property;
    uint64_t distance;
    bool operator==(const Reachable&) const = default;
  };
  struct Unreachable {
    GraphPropertyResult<NoValue> property;
    bool operator==(const Unreachable&) const = default;
  };

  std::variant<Reachable, Unreachable> value;
  bool operator==(const ShortestPath&) const = default;
};

}  // namespace answer

// The n-th alternative answers the n-th of a request.
using GraphTheoryValue = std::variant<answer::ConnectedComponents, answer::StronglyConnectedComponents,
                                      answer::Bipartite, answer::MinimumSpanningForest, answer::ShortestPath>;

struct GraphTheoryResult : Result<GraphTheoryValue> {
  using Result::Result;
};

// Pays a step for each node and each edge before it begins.
GraphTheoryResult execute_graph_theory(const GraphTheoryRequest& request, StepMeter meter = {});

}  // namespace morvex_engine::graph_theory
