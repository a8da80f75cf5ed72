// Where a layout puts nodes and edges. Coordinates are those of the viewport, with y growing upward.
#pragma once

#include <string>
#include <utility>
#include <vector>

#include "kestil-data/src/link.hpp"

namespace kestil_layout {

struct LayoutViewport {
  double width, height, margin;

  // Within the margins, and never nothing.
  double usable_width() const;
  double usable_height() const;
};

struct LayoutPoint {
  double x, y;
  bool operator==(const LayoutPoint&) const = default;
};

struct EdgeRoute {
  std::string source, target;
  std::vector<LayoutPoint> points;  // from source to target
};

using NodePlaces = std::vector<std::pair<std::string, LayoutPoint>>;

struct LayoutResult {
  NodePlaces positions;           // in node order
  std::vector<EdgeRoute> routes;  // in edge order
};

// One straight line for each edge.
std::vector<EdgeRoute> straight_routes(const std::vector<kestil_data::Link>& edges, const NodePlaces& positions);

// Nodes at these points, one for each, and straight lines between them.
template <class Node>
LayoutResult place(const std::vector<Node>& nodes, const std::vector<LayoutPoint>& points,
                   const std::vector<kestil_data::Link>& edges) {
  LayoutResult result;
  result.positions.reserve(nodes.size());
  for (std::size_t i = 0; i < nodes.size(); ++i) result.positions.emplace_back(nodes[i].id, points[i]);
  result.routes = straight_routes(edges, result.positions);
  return result;
}

}  // namespace kestil_layout
