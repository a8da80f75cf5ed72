#include "kestil-layout/src/graph_layout.hpp"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <ranges>

namespace kestil_layout {

using kestil_data::GraphData;
using kestil_data::Link;
using kestil_data::Neighbours;
using kestil_types::Diagnostic;
using kestil_types::ErrorCode;
using kestil_types::Result;

namespace {

std::vector<LayoutPoint> circle(std::size_t count, const LayoutViewport& viewport) {
  const double width = viewport.usable_width(), height = viewport.usable_height();
  const double center_x = width * 0.5 + viewport.margin, center_y = height * 0.5 + viewport.margin;
  const double radius = std::fmin(width, height) * 0.4;
  std::vector<LayoutPoint> points(count);
  for (std::size_t i = 0; i < count; ++i) {
    const double angle = i * (2 * std::numbers::pi) / count - std::numbers::pi / 2;
    points[i] = {std::cos(angle) * radius + center_x, std::sin(angle) * radius + center_y};
  }
  return points;
}

// The number of edges on the shortest way from the first node; 0 for what it doesn't reach.
std::vector<std::size_t> distances_from_first(const Neighbours& neighbours) {
  std::vector<std::size_t> depths(neighbours.size(), 0);
  std::vector<bool> seen(neighbours.size(), false);
  std::vector<std::uint32_t> queue = {0};
  seen[0] = true;
  for (std::size_t next = 0; next < queue.size(); ++next) {
    const std::uint32_t node = queue[next];
    for (const std::uint32_t neighbour : neighbours[node]) {
      if (seen[neighbour]) continue;
      seen[neighbour] = true;
      depths[neighbour] = depths[node] + 1;
      queue.push_back(neighbour);
    }
  }
  return depths;
}

// The number of edges on the longest way from a root; 0 for what none reaches.
//
// A cycle has no longest way. So the graph is walked depth-first, and an edge that leads back to a node on the current
// path is ignored: the walk leaves that node later than the edge's start. In the reverse of the order in which nodes
// are left, every other edge leads forward, and each node is complete when its turn comes.
std::vector<std::size_t> longest_ways(const Neighbours& neighbours, const std::vector<std::uint32_t>& roots) {
  struct Step {
    std::uint32_t node;
    std::size_t next = 0;
  };
  std::vector<Step> path;
  std::vector<bool> seen(neighbours.size(), false);
  std::vector<std::uint32_t> left;                      // nodes in the order in which the walk left them
  std::vector<std::size_t> turn(neighbours.size(), 0);  // where they stand there
  const auto enter = [&](std::uint32_t node) {
    if (seen[node]) return;
    seen[node] = true;
    path.push_back({node});
  };
  for (const std::uint32_t root : roots) {
    enter(root);
    while (!path.empty()) {
      auto& [node, next] = path.back();
      if (next < neighbours[node].size()) {
        enter(neighbours[node][next++]);
      } else {
        turn[node] = left.size();
        left.push_back(node);
        path.pop_back();
      }
    }
  }
  std::vector<std::size_t> depths(neighbours.size(), 0);
  for (const std::uint32_t node : left | std::views::reverse) {
    for (const std::uint32_t neighbour : neighbours[node]) {
      if (turn[neighbour] < turn[node]) depths[neighbour] = std::max(depths[neighbour], depths[node] + 1);
    }
  }
  return depths;
}

// The nodes that no edge leads to, by their ids; the first node where there is none.
std::vector<std::uint32_t> roots_of(const GraphData& graph, const std::vector<Link>& links) {
  std::vector<bool> has_source(graph.nodes.size(), false);
  for (const Link& link : links) has_source[link.to] = true;
  std::vector<std::uint32_t> roots;
  for (std::uint32_t node = 0; node < graph.nodes.size(); ++node) {
    if (!has_source[node]) roots.push_back(node);
  }
  std::ranges::sort(roots, {}, [&](std::uint32_t node) -> const std::string& { return graph.nodes[node].id; });
  if (roots.empty()) roots.push_back(0);
  return roots;
}

// Each pair of neighbours pulls once, and from its first node: a directed edge that leads back in node order doesn't.
Neighbours pulls_of(const GraphData& graph, const std::vector<Link>& links) {
  Neighbours pulls = graph.adjacency(links);
  for (std::uint32_t node = 0; node < pulls.size(); ++node) {
    std::vector<std::uint32_t>& ends = pulls[node];
    std::ranges::sort(ends);
    ends.erase(ends.begin(), std::ranges::upper_bound(ends, node));
    ends.erase(std::ranges::unique(ends).begin(), ends.end());
  }
  return pulls;
}

// Moves all points by the sum of their forces, less and less far.
void settle(std::vector<LayoutPoint>& points, const Neighbours& pulls, std::uint32_t iterations,
            const LayoutViewport& viewport) {
  const double width = viewport.usable_width(), height = viewport.usable_height(), margin = viewport.margin;
  const double right = std::max(margin, viewport.width - margin), top = std::max(margin, viewport.height - margin);
  const double spring = std::fmax(std::sqrt(width * height / points.size()), 1);
  const auto length = [](double x, double y) { return std::fmax(std::sqrt(x * x + y * y), 0.01); };

  std::vector<LayoutPoint> moves(points.size());
  // Moves a away from b by the force at their distance, and b away from a.
  const auto push = [&](std::size_t a, std::size_t b, auto force_at) {
    const double x = points[a].x - points[b].x, y = points[a].y - points[b].y;
    const double distance = length(x, y), force = force_at(distance);
    const double push_x = x / distance * force, push_y = y / distance * force;
    moves[a].x += push_x, moves[a].y += push_y;
    moves[b].x -= push_x, moves[b].y -= push_y;
  };
  const auto repulsion = [&](double distance) { return spring * spring / distance; };
  const auto attraction = [&](double distance) { return -(distance * distance / spring); };

  for (std::uint32_t i = 0; i < iterations; ++i) {
    std::ranges::fill(moves, LayoutPoint{0, 0});
    for (std::size_t a = 0; a < points.size(); ++a) {
      for (std::size_t b = a + 1; b < points.size(); ++b) push(a, b, repulsion);
    }
    for (std::size_t a = 0; a < points.size(); ++a) {
      for (const std::uint32_t b : pulls[a]) push(a, b, attraction);
    }
    const double temperature = (1 - static_cast<double>(i) / iterations) * 0.1;
    for (std::size_t a = 0; a < points.size(); ++a) {
      auto& [x, y] = points[a];
      const double far = length(moves[a].x, moves[a].y), step = std::fmin(temperature, far);
      x = std::clamp(x + moves[a].x / far * step * width, margin, right);
      y = std::clamp(y + moves[a].y / far * step * height, margin, top);
    }
  }
}

}  // namespace

Result<LayoutResult> CircularLayout::layout(const GraphData& graph, const LayoutViewport& viewport) const {
  const std::vector<Link> links = TRY(graph.links());
  return place(graph.nodes, circle(graph.nodes.size(), viewport), links);
}

Result<LayoutResult> GridLayout::layout(const GraphData& graph, const LayoutViewport& viewport) const {
  const std::vector<Link> links = TRY(graph.links());
  const std::size_t count = graph.nodes.size();
  const auto columns = static_cast<std::size_t>(std::ceil(std::sqrt(count)));
  const std::size_t rows = (count + columns - 1) / columns;
  const double width = viewport.usable_width() / columns, height = viewport.usable_height() / rows;
  std::vector<LayoutPoint> points(count);
  for (std::size_t i = 0; i < count; ++i) {
    const std::size_t row_from_bottom = rows - 1 - i / columns;
    points[i] = {(i % columns + 0.5) * width + viewport.margin, (row_from_bottom + 0.5) * height + viewport.margin};
  }
  return place(graph.nodes, points, links);
}

Result<LayoutResult> LayeredLayout::layout(const GraphData& graph, const LayoutViewport& viewport) const {
  const std::vector<Link> links = TRY(graph.links());
  const Neighbours neighbours = graph.adjacency(links);
  const std::vector<std::size_t> layers =
      graph.directed ? longest_ways(neighbours, roots_of(graph, links)) : distances_from_first(neighbours);
  std::vector<std::size_t> sizes(std::ranges::max(layers) + 1, 0);
  for (const std::size_t layer : layers) ++sizes[layer];

  const double height = viewport.usable_height() / sizes.size(), top = viewport.margin + viewport.usable_height();
  std::vector<LayoutPoint> points(layers.size());
  std::vector<std::size_t> placed(sizes.size(), 0);
  for (std::size_t i = 0; i < layers.size(); ++i) {
    const std::size_t layer = layers[i];
    const double width = viewport.usable_width() / sizes[layer];
    points[i] = {viewport.margin + (placed[layer]++ + 0.5) * width, top - (layer + 0.5) * height};
  }
  return place(graph.nodes, points, links);
}

Result<LayoutResult> ForceLayout::layout(const GraphData& graph, const LayoutViewport& viewport) const {
  const std::vector<Link> links = TRY(graph.links());
  if (iterations == 0) return std::unexpected(Diagnostic(ErrorCode::ValidationFailed, "force 迭代次数不能为 0"));
  std::vector<LayoutPoint> points = circle(graph.nodes.size(), viewport);
  settle(points, pulls_of(graph, links), iterations, viewport);
  return place(graph.nodes, points, links);
}

}  // namespace kestil_layout
