/*
 * Checks which lists an added edge enters and when the revision goes up. Edge numbers count
 * accepted edges from 0. Each node added by with_nodes is a change too, so a graph of three nodes
 * starts at revision 3.
 */
#include "morvex-graph/src/identity/graph.hpp"

#include <gtest/gtest.h>

namespace morvex_graph {
namespace {

using Numbers = std::vector<uint64_t>;

MutableGraph with_nodes(int count, MutableGraph::Options options) {
  MutableGraph graph(7, options);
  for (int node = 0; node < count; ++node) graph.add_node();
  return graph;
}

TEST(MutableGraph, EdgesAreListedAtTheirEnds) {
  MutableGraph undirected = with_nodes(6, {.undirected = true, .allow_self_loops = true});
  undirected.add_edge(2, 5, 10);
  undirected.add_edge(3, 3, 11);
  undirected.add_edge(5, 2, 12);
  // Edges 0 and 2 join the same nodes in opposite directions, and both are listed at both ends.
  EXPECT_EQ(undirected.out_edges(2), (Numbers{0, 2}));
  EXPECT_EQ(undirected.out_edges(5), (Numbers{0, 2}));
  EXPECT_EQ(undirected.out_edges(3), Numbers{1});

  MutableGraph directed = with_nodes(6, {});
  directed.add_edge(2, 5, 10);
  EXPECT_EQ(directed.out_edges(2), Numbers{0});
  EXPECT_EQ(directed.in_edges(5), Numbers{0});
  EXPECT_TRUE(directed.out_edges(5).empty() && directed.in_edges(2).empty());
}

TEST(MutableGraph, TheRevisionCountsChangesAndBatches) {
  MutableGraph graph = with_nodes(3, {});
  EXPECT_EQ(graph.revision(), 3u);
  graph.add_edge(0, 3, 1);  // no such node
  graph.add_edge(1, 1, 1);  // no loops here
  EXPECT_EQ(graph.revision(), 3u);
  EXPECT_TRUE(graph.edges().empty());
  graph.begin_batch();
  graph.begin_batch();
  graph.add_edge(0, 1, 1);
  graph.end_batch();
  graph.add_edge(0, 1, 1);
  // The inner end_batch only takes the depth from 2 to 1, so both edges still wait for the outer
  // one.
  EXPECT_EQ(graph.revision(), 3u);
  graph.end_batch();
  // One end too many leaves the depth at 0, and with no change pending the revision stays.
  graph.end_batch();
  EXPECT_EQ(graph.revision(), 4u);
  EXPECT_EQ(graph.edges().size(), 2u);
}

}  // namespace
}  // namespace morvex_graph
