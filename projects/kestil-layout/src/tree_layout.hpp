// Two ways to place a tree. Both check it first.
#pragma once

#include "kestil-data/src/tree.hpp"
#include "kestil-layout/src/result.hpp"
#include "kestil-types/src/diagnostic.hpp"

namespace kestil_layout {

// A row for each level, the root at the top; leaves evenly spaced, and each parent midway between its first and its
// last child.
struct TidyTreeLayout {
  kestil_types::Result<LayoutResult> layout(const kestil_data::TreeData& tree, const LayoutViewport& viewport) const;
};

// The tidy layout wound around the root: its columns become directions, its levels distances. The first and the last
// column point the same way, straight down.
struct RadialTreeLayout {
  kestil_types::Result<LayoutResult> layout(const kestil_data::TreeData& tree, const LayoutViewport& viewport) const;
};

}  // namespace kestil_layout
