/*
 * Keeps the usable area positive and turns edges, given as pairs of node indices, into two-point
 * lines.
 */
#include "kestil-layout/src/result.hpp"

#include <cmath>

namespace kestil_layout {

// A width of 10 with margins of 36 gives 1, not -62.
double LayoutViewport::usable_width() const { return std::fmax(width - 2 * margin, 1); }
double LayoutViewport::usable_height() const { return std::fmax(height - 2 * margin, 1); }

std::vector<EdgeRoute> straight_routes(const std::vector<kestil_data::Link>& edges, const NodePlaces& positions) {
  std::vector<EdgeRoute> routes;
  routes.reserve(edges.size());
  for (const auto& [from, to] : edges) {
    // Both indices must lie within the positions; nothing checks them here.
    const auto& [source, start] = positions[from];
    const auto& [target, end] = positions[to];
    routes.push_back({source, target, {start, end}});
  }
  return routes;
}

}  // namespace kestil_layout
