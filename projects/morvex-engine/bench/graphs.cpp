// What weights, size and the road of a domain question add to a search through a whole graph.
#include <cstdio>
#include <cstdlib>

#include "base/src/measure.hpp"
#include "base/src/random.hpp"
#include "morvex-engine/src/domains/graph_theory/result.hpp"
#include "morvex-engine/src/reasoning/semantic_entry.hpp"
#include "morvex-engine/src/runtime/session.hpp"

namespace {

using namespace morvex_engine;
using namespace morvex_engine::graph_theory;

// Four edges for each node, and none to the target.
GraphTheoryRequest hopeless_search(size_t edges, bool weighted) {
  Random random(1);
  // For 200,000 edges the nodes are 0 to 49,999 and the target is 50,000. No edge can be drawn to
  // it, so the search can't stop early.
  const uint64_t nodes = edges / 4;
  GraphQuery query{{std::vector<Edge>(edges), true}, {}, nodes + 1, weighted};
  // Weights are drawn for the unweighted search as well; with the same seed, both then run on the
  // same edges.
  for (Edge& edge : query.graph.edges) edge = {random.below(nodes), random.below(nodes), 1 + random.below(1000)};
  return {GraphTheoryRequest::ShortestPath{std::move(query), 0, nodes}};
}

double direct(const GraphTheoryRequest& request) {
  return best_time([&] { keep(execute_graph_theory(request)); }, 15);
}

double on_the_road(const GraphTheoryRequest& question) {
  Session session;
  // The question is copied into shared ownership before the clock starts, so the copy of the graph
  // isn't timed.
  const DomainRequest request{std::make_shared<const GraphTheoryRequest>(question)};
  return best_time(
      [&] {
        // An unanswered goal might return quickly and look like a good time, so it ends the
        // program instead.
        if (execute_domain_goal(session, request)) return;
        std::puts("the search wasn't answered");
        std::exit(1);
      },
      15);
}

}  // namespace

int main() {
  const GraphTheoryRequest large = hopeless_search(200'000, true);
  const double weighted = direct(large);
  print_ratio("shortest path over 200,000 edges, weighted / unweighted",
              weighted / direct(hopeless_search(200'000, false)), 2.5);
  // Linear growth would give 10; the rest leaves room for a search that orders nodes by distance.
  print_ratio("weighted shortest path, 200,000 edges / 20,000", weighted / direct(hopeless_search(20'000, true)), 30);
  print_ratio("weighted shortest path, as a domain question / called directly", on_the_road(large) / weighted, 2.5);
}
