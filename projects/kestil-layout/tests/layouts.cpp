// Where each layout puts one node, four, five and a cycle. The positions were worked out from the definitions by other
// means.
#include <gtest/gtest.h>

#include "base/src/number_text.hpp"
#include "kestil-layout/src/graph_layout.hpp"
#include "kestil-layout/src/tree_layout.hpp"
#include "kestil-types/tests/failure_text.hpp"

namespace kestil_layout {
namespace {

using kestil_data::GraphData;
using kestil_data::TreeData;

// Leaves 568 by 408 within the margins, with the centre at 320,240.
constexpr LayoutViewport viewport{640, 480, 36};

// A refusal becomes text as well, so tables can hold failures next to positions.
std::string text_of(const kestil_types::Result<LayoutResult>& result) {
  if (!result) return failure_text(result);
  std::string text;
  for (const auto& [id, point] : result->positions) {
    text += (text.empty() ? "" : " ") + fixed3_text(point.x) + "," + fixed3_text(point.y);
  }
  return text;
}

// The edge leads from the node to itself, and the node is expected to stay where it would be
// without it.
const GraphData one{{{"a"}}, {{"a", "a"}}};
// A triangle of a, b and c, with d hanging on a. The edge from a to c skips a level when the
// longest way counts.
const GraphData four{{{"a"}, {"b"}, {"c"}, {"d"}}, {{"a", "b"}, {"b", "c"}, {"a", "c"}, {"a", "d"}}};
// Two separate parts. The last edge goes against node order, but together with the others it makes
// no directed cycle.
const GraphData five{{{"a"}, {"b"}, {"c"}, {"d"}, {"e"}}, {{"a", "b"}, {"a", "c"}, {"d", "e"}, {"c", "b"}}};
// The cycle is between b and c, and a leads into it from outside.
const GraphData cycle{{{"a"}, {"b"}, {"c"}}, {{"a", "b"}, {"b", "c"}, {"c", "b"}}};

// Works on its own copy, so the shared graphs above stay undirected.
GraphData directed(GraphData graph) {
  graph.directed = true;
  return graph;
}

// The circle has a radius of 163.2, so its first node is at 240 - 163.2 = 76.8. Five nodes in a
// grid take 3 columns of 189.333 and 2 rows of 204, which puts the first at 36 + 94.667 = 130.667.
// Undirected, d and e can't be reached from a and join it in the top row; directed, a and d are
// the roots. The empty graph also has 0 iterations, which shows that the graph is checked before
// their number.
TEST(GraphLayout, Positions) {
  const struct {
    const char* name;
    kestil_types::Result<LayoutResult> result;
    const char* positions;
  } cases[] = {
      {"circular one", CircularLayout().layout(one, viewport), "320.000,76.800"},
      {"circular four", CircularLayout().layout(four, viewport),
       "320.000,76.800 483.200,240.000 320.000,403.200 156.800,240.000"},
      {"circular five", CircularLayout().layout(five, viewport),
       "320.000,76.800 475.212,189.568 415.927,372.032 224.073,372.032 164.788,189.568"},
      {"grid one", GridLayout().layout(one, viewport), "320.000,240.000"},
      {"grid four", GridLayout().layout(four, viewport),
       "178.000,342.000 462.000,342.000 178.000,138.000 462.000,138.000"},
      {"grid five", GridLayout().layout(five, viewport),
       "130.667,342.000 320.000,342.000 509.333,342.000 130.667,138.000 320.000,138.000"},
      {"layered one", LayeredLayout().layout(directed(one), viewport), "320.000,240.000"},
      {"layered four", LayeredLayout().layout(four, viewport),
       "320.000,342.000 130.667,138.000 320.000,138.000 509.333,138.000"},
      {"layered four, directed", LayeredLayout().layout(directed(four), viewport),
       "320.000,376.000 178.000,240.000 320.000,104.000 462.000,240.000"},
      {"layered five", LayeredLayout().layout(five, viewport),
       "130.667,342.000 178.000,138.000 462.000,138.000 320.000,342.000 509.333,342.000"},
      {"layered five, directed", LayeredLayout().layout(directed(five), viewport),
       "178.000,376.000 320.000,104.000 178.000,240.000 462.000,376.000 462.000,240.000"},
      {"layered cycle, directed", LayeredLayout().layout(directed(cycle), viewport),
       "320.000,376.000 320.000,240.000 320.000,104.000"},
      {"force one", ForceLayout{50}.layout(one, viewport), "320.000,76.800"},
      {"force four, one step", ForceLayout{1}.layout(four, viewport),
       "320.000,117.600 540.000,240.000 372.263,387.222 104.360,224.323"},
      {"force four", ForceLayout{50}.layout(four, viewport),
       "321.873,214.779 597.711,195.271 514.524,412.557 36.082,106.727"},
      {"force five", ForceLayout{1}.layout(five, viewport),
       "376.162,70.703 529.232,176.961 466.352,353.252 179.022,396.880 108.008,188.487"},
      // c -> b leads back in node order and doesn't pull.
      {"force five, directed", ForceLayout{1}.layout(directed(five), viewport),
       "376.162,70.703 522.033,166.470 471.895,378.986 179.022,396.880 108.008,188.487"},
      {"force, no steps", ForceLayout{0}.layout(four, viewport), "kestil_validation_failed force 迭代次数不能为 0"},
      {"force, narrower than its margins", ForceLayout{3}.layout(four, {10, 10, 36}),
       "36.000,36.000 36.000,36.000 36.000,36.000 36.000,36.000"},
      {"no graph", ForceLayout{0}.layout({}, viewport), "kestil_empty_data 图没有节点"},
  };
  for (const auto& [name, result, positions] : cases) EXPECT_EQ(text_of(result), positions) << name;
}

// Without a node that no edge leads to the walk starts at the first; with several it starts by their ids, which shows
// in the edge of a cycle that it ignores.
TEST(GraphLayout, RootsOfCycles) {
  // Here c -> a closes the ring and is the edge left out, so a, b and c take rows from the top
  // down.
  const GraphData ring{{{"a"}, {"b"}, {"c"}}, {{"c", "a"}, {"a", "b"}, {"b", "c"}}, true};
  EXPECT_EQ(text_of(LayeredLayout().layout(ring, viewport)), "320.000,376.000 320.000,240.000 320.000,104.000");
  // Both z and y have no edge leading to them, and y comes first by id. From there the walk takes
  // q, then p, and ignores p -> q, so p ends below q. Starting at z would turn these two around.
  const GraphData two_ways_in{{{"z"}, {"p"}, {"q"}, {"y"}}, {{"z", "p"}, {"y", "q"}, {"p", "q"}, {"q", "p"}}, true};
  EXPECT_EQ(text_of(LayeredLayout().layout(two_ways_in, viewport)),
            "178.000,376.000 320.000,104.000 320.000,240.000 462.000,376.000");
}

TEST(GraphLayout, RoutesFollowTheEdges) {
  // The routes are copied out, since the result itself is gone at the end of the statement.
  const std::vector<EdgeRoute> routes = CircularLayout().layout(five, viewport)->routes;
  // Stops the test here on a wrong number, before the index 3 is used.
  ASSERT_EQ(routes.size(), 4u);
  EXPECT_EQ(routes[3].source + routes[3].target, "cb");
  const NodePlaces positions = CircularLayout().layout(five, viewport)->positions;
  // c is node 2 and b node 1, so the line must run from the edge's source to its target and not in
  // node order. Comparing exactly with a second run works because the same graph gives the same
  // numbers.
  EXPECT_EQ(routes[3].points, (std::vector<LayoutPoint>{positions[2].second, positions[1].second}));
}

// Some children are listed before their parents, which shows that positions come back in node
// order. The leaves a, m2, m1, m3 and z take five columns of 113.6, so m2 is at 36 + 1.5 * 113.6 =
// 206.4. In the radial layout the outer level has a radius of 0.45 * 408 = 183.6 and the first
// level half of that. There a and z, the first and the last column, both land at 320,148.2.
TEST(TreeLayout, Positions) {
  const TreeData single{"r", {{"r"}}};
  // The middle child doesn't count for the place of its parent.
  const TreeData uneven{"r", {{"m2", "m"}, {"r"}, {"a", "r"}, {"m", "r"}, {"z", "r"}, {"m1", "m"}, {"m3", "m"}}};
  const struct {
    const char* name;
    kestil_types::Result<LayoutResult> result;
    const char* positions;
  } cases[] = {
      {"tidy one", TidyTreeLayout().layout(single, viewport), "320.000,240.000"},
      {"tidy uneven", TidyTreeLayout().layout(uneven, viewport),
       "206.400,104.000 320.000,376.000 92.800,240.000 320.000,240.000 547.200,240.000 320.000,104.000 "
       "433.600,104.000"},
      {"radial one", RadialTreeLayout().layout(single, viewport), "320.000,240.000"},
      {"radial uneven", RadialTreeLayout().layout(uneven, viewport),
       "503.600,240.000 320.000,240.000 320.000,148.200 320.000,331.800 320.000,148.200 320.000,423.600 "
       "136.400,240.000"},
      {"no tree", RadialTreeLayout().layout({"r", {}}, viewport), "kestil_empty_data 树没有节点"},
  };
  for (const auto& [name, result, positions] : cases) EXPECT_EQ(text_of(result), positions) << name;
}

// Deeper than any native stack.
TEST(TreeLayout, DeepTree) {
  TreeData chain{"0", {{"0"}}};
  constexpr int last = 100000;
  // Each node's parent is the one before it, so the tree is a single path.
  for (int i = 1; i <= last; ++i) chain.nodes.push_back({std::to_string(i), std::to_string(i - 1)});
  const auto layout = TidyTreeLayout().layout(chain, viewport);
  ASSERT_TRUE(layout);
  // The only leaf gives the whole chain column 0, in the middle of the width.
  EXPECT_EQ(layout->positions[last].second.x, 320);
  GraphData graph{{}, {}, true};
  for (int i = 0; i <= last; ++i) graph.nodes.push_back({std::to_string(i)});
  for (int i = 1; i <= last; ++i) graph.edges.push_back({std::to_string(i - 1), std::to_string(i)});
  // 100001 rows share a height of 408, so the last one's middle is about 0.002 above the margin of
  // 36.
  EXPECT_LT(LayeredLayout().layout(graph, viewport)->positions[last].second.y, 36.01);
}

}  // namespace
}  // namespace kestil_layout
