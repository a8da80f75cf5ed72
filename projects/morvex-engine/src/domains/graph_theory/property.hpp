// GraphPropertyResult: what every answer about a graph says of itself, with a certificate from which it can be
// confirmed. Names of algorithms are static texts.
#pragma once

#include <cstdint>
#include <optional>
#include <string_view>
#include <variant>
#include <vector>

#include "morvex-engine/src/domains/graph_theory/object.hpp"

namespace morvex_engine::graph_theory {

struct SpanningEdge {
  NodeId u, v;  // u < v
  uint64_t weight;
  bool operator==(const SpanningEdge&) const = default;
};

struct ComponentLabels {
  std::vector<NodeId> labels;  // by node: the smallest of its component
  std::string_view algorithm;
  bool operator==(const ComponentLabels&) const = default;
};
struct StrongComponentLabels {
  std::vector<NodeId> labels;  // by node: one member of its component
  std::string_view algorithm;
  bool operator==(const StrongComponentLabels&) const = default;
};
// The search as it stood when it met the target: a distance beyond the target's may not be the shortest yet.
struct ShortestPathTree {
  std::vector<std::optional<uint64_t>> distances;  // by node; none: not reached
  std::vector<std::optional<NodeId>> predecessors;
  std::vector<Edge> edges;  // all of the request, with the weights that counted
  std::string_view algorithm;
  NodeId source, target;
  uint64_t edges_examined = 0;
  bool weights_nonnegative = true;
  bool operator==(const ShortestPathTree&) const = default;
};
struct BipartitionWitness {
  std::vector<NodeId> left, right;  // the colours 0 and 1
  std::string_view algorithm;
  bool operator==(const BipartitionWitness&) const = default;
};
struct OddCycle {
  std::vector<NodeId> walk;  // it ends where it starts
  std::string_view algorithm;
  bool operator==(const OddCycle&) const = default;
};
struct SpanningForest {
  std::vector<SpanningEdge> edges;
  std::string_view algorithm;
  uint64_t total_weight, component_count;
  bool weighted;
  bool operator==(const SpanningForest&) const = default;
};

using GraphCertificate = std::variant<ComponentLabels, StrongComponentLabels, ShortestPathTree, BipartitionWitness,
                                      OddCycle, SpanningForest>;

enum class GraphVerdict : uint8_t { Exists, Refuted };  // said of what was asked for
enum class GraphQuestion : uint8_t {
  ConnectedComponents,
  StronglyConnectedComponents,
  Bipartite,
  MinimumSpanningForest,
  ShortestPath,
};

using NoValue = std::monostate;

template <class T>
struct GraphPropertyResult {
  std::optional<GraphCertificate> certificate;  // the provider always gives one
  GraphSnapshot snapshot;
  std::string_view algorithm;
  T value;
  uint8_t status = 0;
  GraphVerdict verdict;
  GraphQuestion question;
  bool operator==(const GraphPropertyResult&) const = default;
};

}  // namespace morvex_engine::graph_theory
