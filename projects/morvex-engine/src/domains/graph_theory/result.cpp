/*
 * Answers a question about a graph: the nodes are counted, the steps are paid for, and the
 * overload of solve for that kind of question runs its algorithm. What it finds is wrapped
 * together with a certificate by a shared helper. A question that can't be answered gives a
 * diagnostic instead, while an odd cycle or an unreachable target is an answer in its own right.
 */
#include "morvex-engine/src/domains/graph_theory/result.hpp"

#include <type_traits>
#include <utility>

#include "morvex-engine/src/diagnostics.hpp"
#include "morvex-engine/src/domains/graph_theory/bipartite.hpp"
#include "morvex-engine/src/domains/graph_theory/mst.hpp"
#include "morvex-engine/src/domains/graph_theory/path.hpp"
#include "morvex-graph/src/primitives/components.hpp"

namespace morvex_engine::graph_theory {
namespace {

using Request = GraphTheoryRequest;

// `key` names the last detail and `place` is its text, as in "field" and "node"; a caller can
// chain more details on.
Diagnostic failure(DiagnosticCode code, std::string_view key, std::string_view place) {
  return Diagnostic(code).detail("domain", "graph_theory").detail(key, place);
}

// An answer without a value is a refutation.
template <class T>
GraphPropertyResult<T> certified(const GraphQuery& query, GraphQuestion question, T value, auto certificate) {
  // Read first, because the initializers below run in order and the first of them moves the
  // certificate away.
  const std::string_view algorithm = certificate.algorithm;
  return {.certificate = std::move(certificate),
          .snapshot = query.snapshot,
          .algorithm = algorithm,
          .value = value,
          .verdict = std::is_same_v<T, NoValue> ? GraphVerdict::Refuted : GraphVerdict::Exists,
          .question = question};
}

// The count goes unused here, since build() works it out again from the query.
GraphTheoryResult solve(const Request::ConnectedComponents& request, uint64_t) {
  auto [labels, count] = connected_components(request.query.build());
  // The certificate takes a copy of the labels. It has to be made before they are moved into the
  // answer.
  auto property = certified(request.query, GraphQuestion::ConnectedComponents, count,
                            ComponentLabels{labels, "connected_components"});
  return answer::ConnectedComponents{std::move(labels), std::move(property), count};
}

GraphTheoryResult solve(const Request::StronglyConnectedComponents& request, uint64_t) {
  // Refused before the graph is built, though the steps for it are already spent.
  if (request.query.graph.undirected) {
    return failure(DiagnosticCode::DomainError, "operation", request.name).detail("reason", "directed_only");
  }
  auto [labels, count] = strongly_connected_components(request.query.build());
  auto property = certified(request.query, GraphQuestion::StronglyConnectedComponents, count,
                            StrongComponentLabels{labels, "kosaraju"});
  return answer::StronglyConnectedComponents{std::move(labels), std::move(property), count};
}

GraphTheoryResult solve(const Request::Bipartite& request, uint64_t nodes) {
  using Answer = answer::Bipartite;
  constexpr auto question = GraphQuestion::Bipartite;
  // Works on the list of edges itself without building a graph, which is why it needs the count.
  auto found = two_colour(request.query.graph, nodes);
  if (auto* cycle = std::get_if<OddCycle>(&found)) {
    return Answer{Answer::No{certified(request.query, question, NoValue{}, std::move(*cycle))}};
  }
  auto& sides = std::get<BipartitionWitness>(found);
  // Copies the sides into the certificate, as the next line moves both lists out of them.
  auto property = certified(request.query, question, true, sides);
  return Answer{Answer::Yes{std::move(sides.left), std::move(sides.right), std::move(property)}};
}

GraphTheoryResult solve(const Request::MinimumSpanningForest& request, uint64_t nodes) {
  std::optional<SpanningForest> forest = minimum_spanning_forest_l1(request.query, nodes);
  if (!forest) return failure(DiagnosticCode::NumericResourceLimit, "operation", request.name);
  auto property = certified(request.query, GraphQuestion::MinimumSpanningForest, forest->total_weight, *forest);
  // Only the list of edges is moved out of the forest, so its two numbers can still be read.
  return answer::MinimumSpanningForest{std::move(forest->edges), std::move(property), forest->total_weight,
                                       forest->component_count};
}

GraphTheoryResult solve(const Request::ShortestPath& request, uint64_t nodes) {
  using Answer = answer::ShortestPath;
  constexpr auto question = GraphQuestion::ShortestPath;
  // Nodes that only edges name are valid ends: 2 declared nodes and an edge 0-5 make 6 nodes, so 5
  // is accepted and 6 is refused. This also upholds what dijkstra asserts.
  if (request.source >= nodes || request.target >= nodes) return failure(DiagnosticCode::DomainError, "field", "node");
  std::optional<ShortestPathTree> tree = dijkstra(request.query, request.source, request.target);
  if (!tree) return failure(DiagnosticCode::NumericResourceLimit, "field", "distance");
  // Copied out, since the answer still needs it after the tree has moved into the certificate.
  const std::optional<uint64_t> distance = tree->distances[request.target];
  if (!distance) return Answer{Answer::Unreachable{certified(request.query, question, NoValue{}, *std::move(tree))}};
  // Needs a target that was reached and a tree that hasn't been moved yet. If source and target
  // are the same, the path is that one node and the distance 0.
  std::vector<NodeId> path = path_to_target(*tree);
  auto property = certified(request.query, question, *distance, *std::move(tree));
  return Answer{Answer::Reachable{std::move(path), std::move(property), *distance}};
}

}  // namespace

GraphTheoryResult execute_graph_theory(const GraphTheoryRequest& request, StepMeter meter) {
  return std::visit(
      [&](const auto& question) -> GraphTheoryResult {
        const MemoryGraph& graph = question.query.graph;
        // Comes before all else, so a huge declared number is refused before anything is sized by
        // it.
        const std::optional<uint64_t> nodes = graph.count_nodes(question.query.node_count);
        if (!nodes) return failure(DiagnosticCode::NumericResourceLimit, "operation", question.name);
        // The price is the same for every kind of question: 4 nodes and 3 edges cost 7 steps, and
        // an edge that is listed twice counts twice.
        if (!meter.spend(*nodes + graph.edges.size())) return budget_exceeded();
        return solve(question, *nodes);
      },
      request.value);
}

}  // namespace morvex_engine::graph_theory
