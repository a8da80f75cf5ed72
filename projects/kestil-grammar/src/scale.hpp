// From data values to places in a panel. The range of an axis is the same for every panel of a plot.
#pragma once

#include <string_view>
#include <vector>

#include "kestil-grammar/src/plot.hpp"
#include "kestil-layout/src/panel.hpp"
#include "kestil-scene/src/node.hpp"
#include "kestil-types/src/diagnostic.hpp"

namespace kestil_grammar {

struct ResolvedScale {
  double min, max;  // the values at the start and at the end of the axis; may be reversed
  bool log10;

  bool operator==(const ResolvedScale&) const = default;
};

// Of the axis "x" or "y": the limits, else what the last scale of that name says, else the range of the data, which
// contains 0 where bars stand on it. The plot is valid, and `table` is its data.
kestil_types::Result<ResolvedScale> resolve_scale(const PlotSpec& plot, const kestil_data::ColumnTable& table,
                                                  std::string_view aesthetic, const Limits& limits);

// 0 is the start of the axis and 1 its end; values beyond the range lie beyond them.
double position(double value, const ResolvedScale& scale);

// A plot's axes in one panel.
struct Frame {
  ResolvedScale x, y;
  kestil_layout::PanelRect rect;
  bool flip;

  // Of a position on the x axis and one on the y axis.
  kestil_scene::Point2 place(double x_position, double y_position) const;
};

// The rows whose x and y are finite, in row order; fails with fewer than `min_points`, and for a value that a
// logarithmic axis can't have.
kestil_types::Result<std::vector<kestil_scene::Point2>> project_xy_points(const kestil_data::ColumnTable& table,
                                                                          const Mapping& mapping, const Frame& frame,
                                                                          std::size_t min_points);

}  // namespace kestil_grammar
