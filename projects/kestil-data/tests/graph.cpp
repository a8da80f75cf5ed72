/*
 * Pins the order of neighbours and the failure reported for each kind of broken graph.
 */
#include "kestil-data/src/graph.hpp"

#include <gtest/gtest.h>

#include "kestil-types/tests/failure_text.hpp"

namespace kestil_data {
namespace {

TEST(Graph, NeighboursInEdgeOrder) {
  GraphData graph{{{"a"}, {"b"}, {"c"}}, {{"b", "b"}, {"b", "a"}, {"b", "a"}}, false};
  const std::vector<Link> links = graph.links().value();
  // Undirected, the loop at b enters b twice and each doubled edge counts at both ends; c stays
  // empty.
  EXPECT_EQ(graph.adjacency(links), (Neighbours{{1, 1}, {1, 1, 0, 0}, {}}));
  graph.directed = true;
  EXPECT_EQ(graph.adjacency(links), (Neighbours{{}, {1, 0, 0}, {}}));
}

TEST(Graph, Refuses) {
  // Of two faults among the ids, the one at the earlier node is reported, as the second and third
  // cases show.
  const std::pair<GraphData, std::string> cases[] = {
      {{}, "kestil_empty_data 图没有节点"},
      {{{{"a"}, {""}, {"a"}}, {}}, "kestil_validation_failed 图节点 ID 为空"},
      {{{{"a"}, {"a"}, {""}}, {}}, "kestil_validation_failed 图节点 ID 重复：`a` node=a"},
      {{{{"a"}}, {{"x", "y"}}}, "kestil_unknown_column 边起点 `x` 不存在 node=x"},
      {{{{"a"}}, {{"a", "a"}, {"a", "y"}}}, "kestil_unknown_column 边终点 `y` 不存在 node=y"},
  };
  for (const auto& [graph, failure] : cases) EXPECT_EQ(failure_text(graph.validate()), failure);
}

}  // namespace
}  // namespace kestil_data
