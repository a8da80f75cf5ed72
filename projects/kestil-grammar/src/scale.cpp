/*
 * Finds the range of values along each axis and carries table rows to points in a panel.
 * resolve_scale settles a range, position turns a value into a fraction of it, and Frame::place
 * turns two fractions into a point of the rect. project_xy_points runs the last two over all rows.
 * A range may run backwards when a domain or limits say so.
 */
#include "kestil-grammar/src/scale.hpp"

#include <algorithm>
#include <cmath>
#include <limits>
#include <ranges>

namespace kestil_grammar {

using kestil_data::ColumnTable;
using kestil_scene::Point2;
using kestil_types::Diagnostic;
using kestil_types::ErrorCode;
using kestil_types::Result;

namespace {

using Range = std::pair<double, double>;

// Absolute, because a range may run from high to low.
double width(const Range& range) { return std::fabs(range.second - range.first); }

// No wider than the rounding of its ends.
bool is_flat(const Range& range) {
  // The tolerance grows with the ends: near 1e6, ends within about 3.6e-9 count as equal. 0 to 0
  // is flat too.
  const double size = std::max(std::fabs(range.first), std::fabs(range.second));
  return width(range) <= 16 * std::numeric_limits<double>::epsilon() * size;
}

// A flat range becomes 1 wide, or wider where its rounding would still show.
Range opened(const Range& range) {
  if (!is_flat(range)) return range;
  // 5 to 5 becomes 5 to 6, and a width of 1e-7 near 1e8 becomes 100. The cap below keeps the end
  // finite for huge values.
  const double end = range.first + std::max(1.0, 1e9 * width(range));
  return {range.first, std::min(end, std::numeric_limits<double>::max())};
}

bool is_bar(const LayerSpec& layer) { return std::holds_alternative<GeomBar>(layer.geom); }

// Of the finite values that all layers have for the channel.
Result<Range> data_range(const PlotSpec& plot, const ColumnTable& table, std::string_view aesthetic) {
  // Inverted at first, so that any finite value replaces both; if none comes they stay infinite
  // and the range is refused below.
  double low = INFINITY, high = -INFINITY;
  for (const LayerSpec& layer : plot.layers) {
    const Mapping merged = Mapping::merge(plot.mapping, layer.mapping);
    for (const double value : TRY(table.float_column((aesthetic == "x" ? merged.x : merged.y).value()))->values) {
      if (std::isfinite(value)) low = std::min(low, value), high = std::max(high, value);
    }
    // Makes room for the outermost bars, which reach past their x: 1 to 3 with width 1 becomes 0.5
    // to 3.5.
    if (const auto* bars = std::get_if<GeomBar>(&layer.geom); bars && aesthetic == "x") {
      low -= bars->width / 2;
      high += bars->width / 2;
    }
  }
  if (!std::isfinite(low) || !std::isfinite(high)) {
    const std::string name(aesthetic);
    return std::unexpected(Diagnostic(ErrorCode::EmptyData, name + " 域为空").with_param("aesthetic", name));
  }
  return opened({low, high});
}

}  // namespace

Result<ResolvedScale> resolve_scale(const PlotSpec& plot, const ColumnTable& table, std::string_view aesthetic,
                                    const Limits& limits) {
  // Searched from the back, so the last scale of that name is found. Without one the axis is
  // linear and follows the data.
  const auto found = std::ranges::find(plot.scales | std::views::reverse, aesthetic, &ScaleSpec::aesthetic);
  const bool has_scale = found != plot.scales.rend();
  const bool log10 = has_scale && found->kind == ScaleKind::Log10;
  Range range = has_scale && found->domain ? *found->domain : TRY(data_range(plot, table, aesthetic));
  // Bars stand on 0, so the range must include it: 3 to 8 becomes 0 to 8, -4 to -1 becomes -4 to
  // 0. This also puts a backward domain in rising order.
  if (aesthetic == "y" && std::ranges::any_of(plot.layers, is_bar)) {
    range = {std::fmin(std::fmin(range.first, range.second), 0), std::fmax(std::fmax(range.first, range.second), 0)};
    if (is_flat(range)) range = {0, 1};
  }
  // Limits win over everything above, even over the 0 that bars bring in.
  if (limits) range = *limits;
  // Tested on the final ends: a log10 y axis with bars has 0 in its range and is refused unless
  // positive limits replace it.
  if (log10 && (range.first <= 0 || range.second <= 0)) {
    const std::string name(aesthetic);
    return std::unexpected(
        Diagnostic(ErrorCode::ValidationFailed, name + " log10 domain 必须为正").with_param("aesthetic", name));
  }
  // Domains and limits may be flat as well, and position divides by the width.
  range = opened(range);
  return ResolvedScale{range.first, range.second, log10};
}

// 0 at the start of the scale and 1 at its end, beyond that for values outside. On log10 from 1 to
// 100, the value 10 gives 0.5; a log10 scale needs a positive value.
double position(double value, const ResolvedScale& scale) {
  double start = scale.min, end = scale.max;
  if (scale.log10) value = std::log10(value), start = std::log10(start), end = std::log10(end);
  if (start == end) return 0;  // so large that the next number is more than 1 away
  // From -1.5e308 to 1.5e308 the difference overflows; halving all three numbers keeps the ratio,
  // so 0 still gives 0.5.
  if (std::isinf(end - start)) value /= 2, start /= 2, end /= 2;
  return (value - start) / (end - start);
}

// Swapping the fractions and not the rect sends x upward when flipped. Unflipped, 0.25 in a rect
// from 10 to 110 gives 35.
Point2 Frame::place(double x_position, double y_position) const {
  if (flip) std::swap(x_position, y_position);
  return {rect.x0 + x_position * (rect.x1 - rect.x0), rect.y0 + y_position * (rect.y1 - rect.y0)};
}

Result<std::vector<Point2>> project_xy_points(const ColumnTable& table, const Mapping& mapping, const Frame& frame,
                                              std::size_t min_points) {
  const std::vector<double>& xs = TRY(table.float_column(mapping.x.value()))->values;
  const std::vector<double>& ys = TRY(table.float_column(mapping.y.value()))->values;
  std::vector<Point2> points;
  points.reserve(xs.size());
  for (std::size_t row = 0; row < xs.size(); ++row) {
    const double x = xs[row], y = ys[row];
    if (!std::isfinite(x) || !std::isfinite(y)) continue;
    // A finite value that has no logarithm fails the whole call, unlike the gaps skipped above.
    if ((frame.x.log10 && x <= 0) || (frame.y.log10 && y <= 0)) {
      return std::unexpected(Diagnostic(ErrorCode::ValidationFailed, "log10 scale 不能映射非正值"));
    }
    points.push_back(frame.place(position(x, frame.x), position(y, frame.y)));
  }
  if (points.size() < min_points) {
    return std::unexpected(Diagnostic(ErrorCode::EmptyData, "至少需要 " + std::to_string(min_points) + " 个有限点"));
  }
  return points;
}

}  // namespace kestil_grammar
