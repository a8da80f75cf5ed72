/*
 * Compares both component searches with a brute-force answer on 300 small random graphs. A table
 * of which node reaches which is built first, and two nodes must share a label exactly when each
 * reaches the other. For connected components the table takes every edge both ways.
 */
#include "morvex-graph/src/primitives/components.hpp"

#include <gtest/gtest.h>

#include <algorithm>
#include <set>

#include "base/src/random.hpp"

namespace morvex_graph {
namespace {

using Reach = std::vector<std::vector<bool>>;

Reach reachability(ImmutableGraph& graph, bool both_ways) {
  const size_t nodes = graph.node_count();
  Reach reaches(nodes, std::vector<bool>(nodes));
  for (size_t node = 0; node < nodes; ++node) reaches[node][node] = true;
  for (const Edge& edge : graph.edges()) {
    reaches[edge.from][edge.to] = true;
    if (both_ways) reaches[edge.to][edge.from] = true;
  }
  // Warshall's closure. The middle node has to be the outer loop: after each round the table
  // covers the paths whose inner nodes are among those handled so far.
  for (size_t via = 0; via < nodes; ++via) {
    for (auto& row : reaches) {
      for (size_t to = 0; to < nodes; ++to) row[to] = row[to] || (row[via] && reaches[via][to]);
    }
  }
  return reaches;
}

void expect_classes(const Components& found, const Reach& reaches) {
  ASSERT_EQ(found.labels.size(), reaches.size());
  for (size_t a = 0; a < reaches.size(); ++a) {
    // The label must name a member of the component, so the node it names carries that same label.
    EXPECT_EQ(found.labels.at(found.labels[a]), found.labels[a]);
    for (size_t b = 0; b < a; ++b) EXPECT_EQ(found.labels[a] == found.labels[b], reaches[a][b] && reaches[b][a]);
  }
  EXPECT_EQ(found.count, std::set(found.labels.begin(), found.labels.end()).size());
}

TEST(Components, AgreeWithReachability) {
  Random random;
  for (int round = 0; round < 300; ++round) {
    MutableGraph graph(0, {.undirected = random.one_in(3), .allow_self_loops = random.one_in(2)});
    const uint64_t nodes = random.below(10);
    for (uint64_t node = 0; node < nodes; ++node) graph.add_node();
    for (uint64_t left = random.below(2 * nodes + 1); left > 0; --left) {
      graph.add_edge(random.below(nodes), random.below(nodes), 1);
    }
    const Components weak = connected_components(graph);
    expect_classes(weak, reachability(graph, true));
    // A label is a member of its component, so being no larger than any node there makes it the
    // smallest.
    for (uint64_t node = 0; node < nodes; ++node) EXPECT_LE(weak.labels[node], node);
    if (!graph.options().undirected) expect_classes(strongly_connected_components(graph), reachability(graph, false));
  }
}

}  // namespace
}  // namespace morvex_graph
