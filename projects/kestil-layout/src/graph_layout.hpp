// Four ways to place a graph. Each checks the graph first, and the same graph always gives the same numbers.
#pragma once

#include <cstdint>

#include "kestil-data/src/graph.hpp"
#include "kestil-layout/src/result.hpp"
#include "kestil-types/src/diagnostic.hpp"

namespace kestil_layout {

// On a circle, counter-clockwise; the first node is at the bottom.
struct CircularLayout {
  kestil_types::Result<LayoutResult> layout(const kestil_data::GraphData& graph, const LayoutViewport& viewport) const;
};

// In rows from the top, about as many as columns.
struct GridLayout {
  kestil_types::Result<LayoutResult> layout(const kestil_data::GraphData& graph, const LayoutViewport& viewport) const;
};

// In rows by their distance from the roots: the longest way in a directed graph, the shortest from the first node in
// another.
struct LayeredLayout {
  kestil_types::Result<LayoutResult> layout(const kestil_data::GraphData& graph, const LayoutViewport& viewport) const;
};

// From the circle on, nodes push each other away and edges pull their ends together. Each iteration costs the square
// of the number of nodes.
struct ForceLayout {
  std::uint32_t iterations;  // 0 is refused

  kestil_types::Result<LayoutResult> layout(const kestil_data::GraphData& graph, const LayoutViewport& viewport) const;
};

}  // namespace kestil_layout
