/*
 * Places trees in two steps: first in units of leaves and levels, without regard to the viewport,
 * then scaled to it. The tidy layout uses the scaled points as they are. The radial one reads
 * their x as an angle and takes the distance from the depths, so both share the same order of
 * leaves.
 */
#include "kestil-layout/src/tree_layout.hpp"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <ranges>

namespace kestil_layout {

using kestil_data::Link;
using kestil_data::Neighbours;
using kestil_data::TreeData;
using kestil_types::Result;

namespace {

// Every node's place in units of leaves across and levels down.
struct Arrangement {
  std::vector<double> columns;  // leaves have 0, 1, 2, ... in depth-first order
  std::vector<std::size_t> depths;
  std::size_t leaves = 0;
  std::size_t deepest = 0;
};

// Two passes with a stack of its own instead of recursion, so a deep tree can't exhaust the native
// one. The root must be among the nodes: a miss in the search would give an index past the end.
Arrangement arrange(const TreeData& tree, const std::vector<Link>& edges) {
  const Neighbours children = tree.children_map(edges);
  const auto root = std::ranges::find(tree.nodes, tree.root, &kestil_data::TreeNode::id) - tree.nodes.begin();
  Arrangement result{std::vector<double>(tree.nodes.size()), std::vector<std::size_t>(tree.nodes.size())};
  std::vector<std::uint32_t> order;  // parents before their children
  std::vector<std::uint32_t> open = {static_cast<std::uint32_t>(root)};
  while (!open.empty()) {
    const std::uint32_t node = open.back();
    open.pop_back();
    order.push_back(node);
    result.deepest = std::max(result.deepest, result.depths[node]);
    if (children[node].empty()) result.columns[node] = result.leaves++;
    // Pushed last to first, so the first child is popped first and leaves are numbered from left
    // to right.
    for (const std::uint32_t child : children[node] | std::views::reverse) {
      result.depths[child] = result.depths[node] + 1;
      open.push_back(child);
    }
  }
  // Backwards, children have their columns before their parent needs them. With leaf children in
  // columns 1, 2 and 3 the parent gets (1 + 3) * 0.5 = 2.
  for (const std::uint32_t node : order | std::views::reverse) {
    const std::vector<std::uint32_t>& own = children[node];
    if (!own.empty()) result.columns[node] = (result.columns[own.front()] + result.columns[own.back()]) * 0.5;
  }
  return result;
}

std::vector<LayoutPoint> tidy_points(const Arrangement& tree, const LayoutViewport& viewport) {
  const double width = viewport.usable_width(), height = viewport.usable_height();
  std::vector<LayoutPoint> points(tree.columns.size());
  for (std::size_t i = 0; i < points.size(); ++i) {
    // The added half puts a node in the middle of its column and row; a lone node has one of both
    // and lands in the centre.
    points[i] = {viewport.margin + (tree.columns[i] + 0.5) / tree.leaves * width,
                 viewport.margin + height - (tree.depths[i] + 0.5) / (tree.deepest + 1) * height};
  }
  return points;
}

}  // namespace

Result<LayoutResult> TidyTreeLayout::layout(const TreeData& tree, const LayoutViewport& viewport) const {
  const std::vector<Link> edges = TRY(tree.edges());
  return place(tree.nodes, tidy_points(arrange(tree, edges), viewport), edges);
}

Result<LayoutResult> RadialTreeLayout::layout(const TreeData& tree, const LayoutViewport& viewport) const {
  const std::vector<Link> edges = TRY(tree.edges());
  const Arrangement arrangement = arrange(tree, edges);
  std::vector<LayoutPoint> points = tidy_points(arrangement, viewport);
  double first = INFINITY, last = -INFINITY;
  for (const LayoutPoint& point : points) first = std::fmin(first, point.x), last = std::fmax(last, point.x);

  // A lone node or a chain has a single column; the lower bound avoids dividing zero by zero.
  const double span = std::fmax(last - first, 1e-9);
  const double width = viewport.usable_width(), height = viewport.usable_height();
  const double center_x = width * 0.5 + viewport.margin, center_y = height * 0.5 + viewport.margin;
  const double radius = std::fmin(width, height) * 0.45;
  for (std::size_t i = 0; i < points.size(); ++i) {
    const std::size_t depth = arrangement.depths[i];
    // Runs from -90 degrees for the first column to 270 for the last.
    const double angle = (points[i].x - first) / span * (2 * std::numbers::pi) - std::numbers::pi / 2;
    // The root is handled apart because a lone node has a deepest level of 0.
    const double distance = depth == 0 ? 0 : depth * radius / arrangement.deepest;
    points[i] = {std::cos(angle) * distance + center_x, std::sin(angle) * distance + center_y};
  }
  return place(tree.nodes, points, edges);
}

}  // namespace kestil_layout
