/*
 * Runs five graph questions and checks both the answers and the certificates that come with them.
 * Fixed cases turn each answer into one line of text, and the certificate is compared with the
 * answer on the way. Random small graphs are then checked against simple independent algorithms,
 * or by testing directly that a colouring or an odd cycle holds. The remaining tests cover size
 * limits, the price in steps, very long paths on a small stack and the conversion to the stored
 * graph type.
 */
#include "morvex-engine/src/domains/graph_theory/result.hpp"

#include <gtest/gtest.h>

#include <algorithm>
#include <string>

#include "base/src/random.hpp"
#include "morvex-engine/src/diagnostics.hpp"
#include "morvex-engine/tests/support/small_stack.hpp"

namespace morvex_engine::graph_theory {
namespace {

using Request = GraphTheoryRequest;
using Distances = std::vector<std::optional<uint64_t>>;

constexpr uint64_t largest = UINT64_MAX;
// The same for all queries, whatever their own flags say, so an answer has to carry it over
// unchanged to pass.
constexpr GraphSnapshot snapshot{41, 3, true, false};

// Single bits, so they can be combined with | and a random number below 8 covers all combinations.
enum Flag : unsigned { undirected = 1, weighted = 2, loops = 4 };

// With nodes left at 0, the count follows from the edges: the largest node named, plus one. A
// larger count adds isolated nodes, and a smaller one is raised, so the edge 5-2 with a count of 3
// gives 6 nodes.
GraphQuery query(std::vector<Edge> edges, unsigned flags = 0, uint64_t nodes = 0) {
  return {{std::move(edges), bool(flags & undirected), bool(flags & loops)}, snapshot, nodes, bool(flags & weighted)};
}

// Kept in the order of the request variant, which the size test relies on when it looks up an
// operation's name by index.
std::vector<Request> all_questions(const GraphQuery& graph, NodeId target = 0) {
  return {{Request::ConnectedComponents{graph}},
          {Request::StronglyConnectedComponents{graph}},
          {Request::Bipartite{graph}},
          {Request::MinimumSpanningForest{graph}},
          {Request::ShortestPath{graph, 0, target}}};
}

// Loops, parallel edges and weights of 0 are frequent.
GraphQuery random_query(Random& random) {
  // Between 1 and 9 nodes, so that node 0 exists and the slow reference algorithms stay cheap.
  // There may be no edges at all.
  const uint64_t nodes = 1 + random.below(9);
  std::vector<Edge> edges(random.below(2 * nodes + 2));
  for (Edge& edge : edges) edge = {random.below(nodes), random.below(nodes), random.below(6)};
  return query(std::move(edges), static_cast<unsigned>(random.below(8)), nodes);
}

// The lightest edge that leads from one node to the other.
std::optional<uint64_t> lightest(const GraphQuery& graph, NodeId from, NodeId to, bool both_ways) {
  std::optional<uint64_t> weight;
  for (const Edge& edge : graph.graph.edges) {
    if ((edge.from == from && edge.to == to) || (both_ways && edge.from == to && edge.to == from)) {
      // The first match is compared with the largest number and so always taken. In an unweighted
      // graph each edge counts 1, whatever weight it carries.
      weight = std::min(weight.value_or(largest), graph.weighted ? edge.weight : 1);
    }
  }
  return weight;
}

// Throws if the request is refused or answered with another type, which ends the test.
template <class Answer>
Answer ask(const Request& request) {
  return std::get<Answer>(execute_graph_theory(request).value());
}

// The overloads for single items must stay above the vector template: numbers and optionals belong
// to no namespace here that would let the template find a later overload.
std::string said(uint64_t number) { return std::to_string(number); }
std::string said(const std::optional<uint64_t>& number) { return number ? said(*number) : "-"; }
std::string said(const SpanningEdge& edge) { return said(edge.u) + "-" + said(edge.v) + ":" + said(edge.weight); }
template <class T>
std::string said(const std::vector<T>& items) {
  std::string text;
  for (const T& item : items) text += (text.empty() ? "" : " ") + said(item);
  return "[" + text + "]";
}

// What an answer says of itself is checked on the way to its certificate.
template <class Certificate, class T>
const Certificate& certificate(const GraphPropertyResult<T>& property, std::string_view algorithm, int question,
                               int verdict, std::type_identity_t<T> value) {
  // Both the optional and the variant throw if the expected certificate isn't there. The reference
  // that is returned points into the property, so it is valid only as long as the answer.
  const auto& held = std::get<Certificate>(property.certificate.value());
  EXPECT_EQ(std::tuple(property.algorithm, held.algorithm), std::tuple(algorithm, algorithm));
  // Questions are numbered in the order of the requests, from 0 to 4. Verdict 1 stands for an odd
  // cycle or an unreachable target, and 0 for the other answers.
  EXPECT_EQ(std::tuple(int{property.status}, int(property.question), int(property.verdict)),
            std::tuple(0, question, verdict));
  EXPECT_TRUE(property.snapshot == snapshot && property.value == value);
  return held;
}

// Visitor that writes each answer as text. Its checks are EXPECTs, so a wrong certificate fails
// the test even when the text matches.
struct Text {
  std::string operator()(const answer::ConnectedComponents& found) const {
    EXPECT_EQ(certificate<ComponentLabels>(found.property, "connected_components", 0, 0, found.component_count).labels,
              found.labels);
    return said(found.component_count) + " " + said(found.labels);
  }
  std::string operator()(const answer::StronglyConnectedComponents& found) const {
    EXPECT_EQ(certificate<StrongComponentLabels>(found.property, "kosaraju", 1, 0, found.component_count).labels,
              found.labels);
    return said(found.component_count) + " " + said(found.labels);
  }
  std::string operator()(const answer::Bipartite::Yes& found) const {
    const auto& sides = certificate<BipartitionWitness>(found.property, "bfs_2color", 2, 0, true);
    EXPECT_TRUE(sides.left == found.left && sides.right == found.right);
    return said(found.left) + " " + said(found.right);
  }
  // Value is given as {}, which works because type_identity_t keeps this argument out of the
  // deduction of T.
  std::string operator()(const answer::Bipartite::No& found) const {
    return "odd " + said(certificate<OddCycle>(found.property, "bfs_2color", 2, 1, {}).walk);
  }
  std::string operator()(const answer::MinimumSpanningForest& found) const {
    const auto& forest = certificate<SpanningForest>(found.property, "kruskal", 3, 0, found.total_weight);
    EXPECT_TRUE(forest.edges == found.edges && forest.total_weight == found.total_weight &&
                forest.component_count == found.component_count);
    return said(found.edges) + (forest.weighted ? " weighs " : " counts ") + said(found.total_weight) + " in " +
           said(found.component_count);
  }
  // Starts with a comma because it continues the line begun by either kind of path answer.
  std::string operator()(const ShortestPathTree& tree) const {
    return ", " + said(tree.edges_examined) + " examined, " + said(tree.distances) + " from " + said(tree.predecessors);
  }
  std::string operator()(const answer::ShortestPath::Reachable& found) const {
    return said(found.path) + " of " + said(found.distance) +
           (*this)(certificate<ShortestPathTree>(found.property, "dijkstra", 4, 0, found.distance));
  }
  std::string operator()(const answer::ShortestPath::Unreachable& found) const {
    return "none" + (*this)(certificate<ShortestPathTree>(found.property, "dijkstra", 4, 1, {}));
  }
  // Takes the answers that wrap a variant of their own and visits that variant. The exact
  // overloads above win over this template, which ends the recursion.
  std::string operator()(const auto& either) const { return std::visit(*this, either.value); }
};

std::string text(const GraphTheoryResult& result) {
  return result ? std::visit(Text{}, *result) : result.error().to_string();
}

std::string refused(const std::string& details) {
  return "MORVEX_DOMAIN_ERROR details={domain=graph_theory, " + details + "}";
}
std::string too_large(const std::string& details) {
  return "MORVEX_NUMERIC_RESOURCE_LIMIT details={domain=graph_theory, " + details + "}";
}

TEST(GraphRequests, AnswersAndRefusals) {
  using Weak = Request::ConnectedComponents;
  using Strong = Request::StronglyConnectedComponents;
  using Sides = Request::Bipartite;
  using Forest = Request::MinimumSpanningForest;
  using Path = Request::ShortestPath;
  // From 0 to 4 the search expands 0, 1, 2, 5 and 3, looking at 3 + 3 + 4 + 3 + 3 = 16 edges, and
  // stops when it reaches 4 without expanding it. The path 0 2 5 4 costs 9 + 2 + 9 = 20. From 0 to
  // 1 only node 0 is expanded, hence 3.
  const GraphQuery towns =
      query({{0, 1, 7}, {0, 2, 9}, {0, 5, 14}, {1, 2, 10}, {1, 3, 15}, {2, 3, 11}, {2, 5, 2}, {3, 4, 6}, {4, 5, 9}},
            undirected | weighted);
  // The lasso is a cycle of three nodes with a tail to 3, so it has two strong components. The
  // other list joins 0 and 1 twice, and a forest may use only one of those edges.
  const std::vector<Edge> lasso{{0, 1}, {1, 2}, {2, 0}, {2, 3}}, twice{{0, 1, 5}, {1, 0, 5}, {1, 2, 3}};
  // Strong labels need not be the smallest member: in the second such row nodes 1 and 2 share the
  // label 2. Sums that overflow are refused, but the largest number itself is a valid total. The
  // distance row fails on the edge from 1 to 2, where 1 is added to the largest number, although
  // the target 3 is only 2 away.
  const std::pair<Request, std::string> cases[] = {
      {{Weak{query({})}}, "0 []"},
      {{Weak{query({{0, 1}, {2, 1}}, 0, 4)}}, "2 [0 0 0 3]"},
      {{Weak{query({{5, 2}}, undirected, 3)}}, "5 [0 1 2 3 4 2]"},
      {{Weak{query({{2, 2}})}}, "3 [0 1 2]"},  // the loop is dropped, its node isn't

      {{Strong{query(lasso)}}, "2 [0 0 0 3]"},
      {{Strong{query({{0, 2}, {2, 1}, {1, 2}})}}, "2 [0 2 2]"},
      {{Strong{query(lasso, undirected)}}, refused("operation=StronglyConnectedComponents, reason=directed_only")},

      {{Sides{query({})}}, "[] []"},
      {{Sides{query({{0, 1}, {1, 2}})}}, "[0 2] [1]"},
      {{Sides{query({{0, 4}, {2, 0}, {4, 1}, {2, 3}, {0, 2}}, 0, 6)}}, "[0 3 1 5] [2 4]"},
      {{Sides{query({{0, 1}, {1, 2}, {2, 3}, {3, 4}, {4, 0}})}}, "odd [2 1 0 4 3 2]"},
      {{Sides{query({{0, 1}, {1, 2}, {2, 3}, {3, 1}})}}, "odd [2 1 3 2]"},
      {{Sides{query({{0, 1}, {1, 1}})}}, "[0] [1]"},
      {{Sides{query({{0, 1}, {1, 1}}, loops)}}, "odd [1 1]"},

      {{Forest{query({})}}, "[] counts 0 in 0"},
      {{Forest{towns}}, "[2-5:2 3-4:6 0-1:7 0-2:9 4-5:9] weighs 33 in 1"},
      {{Forest{query(twice, weighted)}}, "[1-2:3 0-1:5] weighs 8 in 1"},
      {{Forest{query(twice, 0, 5)}}, "[0-1:1 1-2:1] counts 2 in 3"},
      {{Forest{query({{0, 1, largest}, {1, 0, largest}, {1, 1, 1}}, weighted | loops)}},
       "[0-1:" + said(largest) + "] weighs " + said(largest) + " in 1"},
      {{Forest{query({{0, 1, largest}, {1, 2, 1}}, weighted)}}, too_large("operation=MinimumSpanningForest")},

      {{Path{towns, 0, 4}}, "[0 2 5 4] of 20, 16 examined, [0 7 9 20 20 11] from [- 0 0 2 5 2]"},
      {{Path{towns, 0, 1}}, "[0 1] of 7, 3 examined, [0 7 9 - - 14] from [- 0 0 - - 0]"},  // 14 is tentative
      {{Path{query({{0, 1}}), 1, 1}}, "[1] of 0, 0 examined, [- 0] from [- -]"},
      {{Path{query({{0, 1, 7}}, weighted), 1, 0}}, "none, 0 examined, [- 0] from [- -]"},
      {{Path{query({{0, 1, 7}}, weighted | undirected), 1, 0}}, "[1 0] of 7, 1 examined, [7 0] from [1 -]"},
      {{Path{query({{0, 0}, {0, 1}}, undirected), 0, 1}}, "[0 1] of 1, 1 examined, [0 1] from [- 0]"},
      {{Path{query({{0, 0}, {0, 1}}, undirected | loops), 0, 1}}, "[0 1] of 1, 2 examined, [0 1] from [- 0]"},
      // The heap decides between equal paths.
      {{Path{query({{0, 1}, {0, 2}, {0, 3}, {0, 4}, {2, 5}, {3, 5}, {4, 5}}), 0, 5}},
       "[0 3 5] of 2, 7 examined, [0 1 1 1 1 2] from [- 0 0 0 0 3]"},
      {{Path{query({{0, 1, 9}, {1, 0, 4}, {1, 2, 8}, {1, 2, 3}}, weighted | undirected), 0, 2}},
       "[0 1 2] of 7, 6 examined, [0 4 7] from [- 0 1]"},
      {{Path{query({{0, 1, largest}}, weighted), 0, 1}},
       "[0 1] of " + said(largest) + ", 1 examined, [0 " + said(largest) + "] from [- 0]"},
      {{Path{query({{0, 1, 1}, {1, 2, largest}, {1, 3, 1}}, weighted), 0, 3}}, too_large("field=distance")},
      {{Path{query({}), 0, 0}}, refused("field=node")},
      {{Path{query({{0, 1}}), 0, 2}}, refused("field=node")},
      {{Path{query({{0, 1}}), 2, 0}}, refused("field=node")},
  };
  for (size_t row = 0; const auto& [request, want] : cases) {
    SCOPED_TRACE(row++);
    EXPECT_EQ(text(execute_graph_theory(request)), want);
  }
}

TEST(GraphRequests, ShortestPathsAgreeWithBellmanFord) {
  Random random;
  for (int round = 0; round < 1000; ++round) {
    const GraphQuery graph = random_query(random);
    const uint64_t nodes = graph.node_count;
    const NodeId source = random.below(nodes), target = random.below(nodes);
    // Directed edges are followed one way only, as the search under test must do.
    const auto step = [&](NodeId from, NodeId to) { return lightest(graph, from, to, graph.graph.undirected); };
    Distances distances(nodes);
    distances[source] = 0;
    // One counter stands for three loops: its last two digits in base nodes are from and to, and
    // the first is the round. With 3 nodes, i = 14 is round 1, from 1 to 2. There are as many
    // rounds as nodes, one more than a shortest path can need.
    for (uint64_t i = 0; i < nodes * nodes * nodes; ++i) {
      const NodeId from = i / nodes % nodes, to = i % nodes;
      if (const auto weight = step(from, to); weight && distances[from]) {
        // Can't overflow: a path has at most 8 edges here, each weighing at most 5.
        distances[to] = std::min(distances[to].value_or(largest), *distances[from] + *weight);
      }
    }

    const auto answer = ask<answer::ShortestPath>({Request::ShortestPath{graph, source, target}});
    // Both outcomes carry a tree, so it is fetched without first asking which one it was.
    const auto tree = std::visit(
        [](const auto& either) { return std::get<ShortestPathTree>(*either.property.certificate); }, answer.value);
    std::vector<Edge> counted = graph.graph.edges;
    // The tree holds all the edges given, loops included, with the weights that were counted: 1
    // each if the graph is unweighted.
    for (Edge& edge : counted) edge.weight = graph.weighted ? edge.weight : 1;
    EXPECT_TRUE(tree.edges == counted && tree.source == source && tree.target == target);
    const auto* found = std::get_if<answer::ShortestPath::Reachable>(&answer.value);
    ASSERT_EQ(found ? std::optional(found->distance) : std::nullopt, distances[target]);
    // Without a path the search has exhausted what it can reach, so all its distances are final.
    // With one it stops early and may leave tentative values, so only the target's distance is
    // compared.
    if (!found) {
      EXPECT_EQ(tree.distances, distances);
      continue;
    }
    uint64_t length = 0;
    // value() throws if two neighbours on the path aren't joined by an edge in that direction.
    for (size_t i = 1; i < found->path.size(); ++i) length += step(found->path[i - 1], found->path[i]).value();
    EXPECT_EQ(std::tuple(found->path.front(), found->path.back(), length), std::tuple(source, target, found->distance));
  }
}

TEST(GraphRequests, ForestsAgreeWithPrim) {
  Random random;
  for (int round = 0; round < 500; ++round) {
    const GraphQuery graph = random_query(random);
    // Empty while no edge leads from the tree to the node.
    Distances costs(graph.node_count);  // of joining a node to the tree that grows
    std::vector<NodeId> outside;
    for (NodeId node = 0; node < graph.node_count; ++node) outside.push_back(node);
    uint64_t total = 0, trees = 0;
    while (!outside.empty()) {
      // A node without a cost ranks last, so it is chosen only when nothing outside touches the
      // current tree. It then starts a new tree and adds no weight. For edges 0-1:5 and 1-2:3
      // among 4 nodes, the total is 8 in 2 trees.
      const NodeId next = std::ranges::min(outside, {}, [&](NodeId node) { return costs[node].value_or(largest); });
      std::erase(outside, next);
      total += costs[next].value_or(0);
      trees += !costs[next];
      for (NodeId node : outside) {
        // Forests ignore direction, so edges both ways are considered.
        const auto weight = lightest(graph, next, node, true);
        if (weight) costs[node] = std::min(costs[node].value_or(largest), *weight);
      }
    }

    const auto forest = ask<answer::MinimumSpanningForest>({Request::MinimumSpanningForest{graph}});
    // Equal weights allow several minimal forests, so totals and counts are compared, not the
    // edges. A forest has one edge fewer than nodes in each tree.
    EXPECT_EQ(std::tuple(forest.total_weight, forest.component_count, forest.edges.size()),
              std::tuple(total, trees, graph.node_count - trees));
    for (const SpanningEdge& edge : forest.edges) EXPECT_EQ(lightest(graph, edge.u, edge.v, true), edge.weight);
  }
}

TEST(GraphRequests, SidesAndOddCyclesProveWhatTheySay) {
  Random random;
  for (int round = 0; round < 1000; ++round) {
    const GraphQuery graph = random_query(random);
    // A loop makes a graph odd only where loops are allowed; otherwise it is ignored.
    const auto counts = [&](NodeId a, NodeId b) { return a != b || graph.graph.allow_self_loops; };
    const auto answer = ask<answer::Bipartite>({Request::Bipartite{graph}});
    if (const auto* sides = std::get_if<answer::Bipartite::Yes>(&answer.value)) {
      const auto left = [&](NodeId node) { return std::ranges::count(sides->left, node); };
      // Each node has to appear exactly once, on one side or the other, isolated nodes too.
      for (NodeId node = 0; node < graph.node_count; ++node) {
        EXPECT_EQ(left(node) + std::ranges::count(sides->right, node), 1);
      }
      for (const Edge& edge : graph.graph.edges) {
        EXPECT_TRUE(!counts(edge.from, edge.to) || left(edge.from) != left(edge.to));
      }
      continue;
    }
    const auto& walk = std::get<OddCycle>(*std::get<answer::Bipartite::No>(answer.value).property.certificate).walk;
    // A closed walk repeats its first node at the end, so an even number of entries means an odd
    // number of edges: [1 1] is a single loop.
    EXPECT_TRUE(walk.front() == walk.back() && walk.size() % 2 == 0) << said(walk);
    for (size_t i = 1; i < walk.size(); ++i) {
      EXPECT_TRUE(counts(walk[i - 1], walk[i]) && lightest(graph, walk[i - 1], walk[i], true)) << said(walk);
    }
  }
}

TEST(GraphRequests, TooManyNodesAreRefusedBeforeAnythingElse) {
  const std::string names[] = {"ConnectedComponents", "StronglyConnectedComponents", "Bipartite",
                               "MinimumSpanningForest", "ShortestPath"};
  // Adding one to the largest number would wrap to 0, so such a node must not pass as an empty
  // graph. The second graph has only a loop that is dropped, yet its node counts. The last needs
  // 2^22 + 1 nodes, one too many.
  for (const GraphQuery& graph : {query({{0, largest}}), query({{largest, largest}}, undirected),
                                  query({}, 0, uint64_t{1} << 40), query({{1 << 22, 0}})}) {
    for (const Request& request : all_questions(graph, largest)) {
      // With a single step and a target outside most of these graphs, only a size check that comes
      // first can give this refusal.
      std::optional<uint64_t> steps = 1;
      EXPECT_EQ(text(execute_graph_theory(request, StepMeter(steps))),
                too_large("operation=" + names[request.value.index()]));
    }
  }
  // Exactly 2^22 nodes still pass with a single edge. The bound grows with the edges: 2^21 + 1 of
  // them admit twice their number, 2^22 + 2, and no more.
  EXPECT_EQ((MemoryGraph{{{0, (1 << 22) - 1}}}.count_nodes(1 << 22)), 1u << 22);
  const MemoryGraph many{std::vector<Edge>((1 << 21) + 1)};
  EXPECT_EQ(many.count_nodes((1 << 22) + 2), (1u << 22) + 2);
  EXPECT_EQ(many.count_nodes((1 << 22) + 3), std::nullopt);
}

TEST(GraphRequests, EachNodeAndEdgeCostsAStep) {
  // Node 6 makes 7 nodes, and the 2 edges bring the price to 9, the dropped loop included. So 8
  // steps fail, and 10 leave 1.
  for (const Request& request : all_questions(query({{0, 1}, {6, 6}}))) {
    std::optional<uint64_t> steps = 8;
    EXPECT_EQ(text(execute_graph_theory(request, StepMeter(steps))), budget_exceeded().to_string());
    steps = 10;
    EXPECT_TRUE(execute_graph_theory(request, StepMeter(steps)));
    EXPECT_EQ(steps, 1u);
  }
}

TEST(GraphRequests, NothingRecursesOverNodes) {
  // Below the limit of 2^22 nodes, but deep enough that one stack frame per node would overflow
  // the small stack.
  constexpr uint64_t nodes = 1'000'000;
  GraphQuery path = query({});
  for (NodeId node = 1; node < nodes; ++node) path.graph.edges.push_back({node - 1, node});
  run_on_small_stack([&] {
    EXPECT_EQ(ask<answer::ConnectedComponents>({Request::ConnectedComponents{path}}).component_count, 1u);
    EXPECT_EQ(ask<answer::StronglyConnectedComponents>({Request::StronglyConnectedComponents{path}}).component_count,
              nodes);
    // Alternative 0 is the positive answer, here and for the path below. Nodes on the path
    // alternate between the sides, so each gets half.
    EXPECT_EQ(std::get<0>(ask<answer::Bipartite>({Request::Bipartite{path}}).value).left.size(), nodes / 2);
    EXPECT_EQ(ask<answer::MinimumSpanningForest>({Request::MinimumSpanningForest{path}}).total_weight, nodes - 1);
    EXPECT_EQ(std::get<0>(ask<answer::ShortestPath>({Request::ShortestPath{path, 0, nodes - 1}}).value).path.size(),
              nodes);
  });
}

TEST(MemoryGraphs, AreBuiltInOneBatchWithTheirFlags) {
  // The count rises from 3 to 6 because of node 5, and the loop at 3 is dropped since loops aren't
  // allowed.
  const auto graph = MemoryGraph{{{5, 2, 1}, {3, 3, 1}}, true, false, true}.to_morvex_graph(9, 3);
  EXPECT_EQ(std::tuple(graph.node_count(), graph.edges().size()), std::tuple(6u, 1u));
  EXPECT_TRUE(graph.snapshot() == (GraphSnapshot{9, 1, true, false}) && graph.options().passthrough_flag);
  // Without edges or nodes nothing is added, so the revision stays at 0, against 1 in the snapshot
  // above.
  EXPECT_EQ(MemoryGraph{}.to_morvex_graph(9, 0).revision(), 0u);
}

}  // namespace
}  // namespace morvex_engine::graph_theory
