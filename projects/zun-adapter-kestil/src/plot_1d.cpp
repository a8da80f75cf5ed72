// The only source that sees both sides: failures of the library leave it as texts.
#include "zun-adapter-kestil/src/plot_1d.hpp"

#include <algorithm>

#include "kestil-backend-svg/src/renderer.hpp"
#include "kestil-grammar/src/compile.hpp"

namespace zun_adapter_kestil {

using morvex_engine::plot::SampledCurve;

namespace {

// Both columns must be equally long, point by point; `render_line_svg` fills them in pairs. Each
// `TRY` leaves with the library's failure, which the caller turns into text.
kestil_types::Result<std::string> draw(std::vector<double> x, std::vector<double> y) {
  kestil_data::ColumnTable table;
  TRY(table.insert(kestil_data::FloatColumn{"x", std::move(x)}));
  TRY(table.insert(kestil_data::FloatColumn{"y", std::move(y)}));
  // The mapping finds the columns by the names given above, so these must change together.
  const auto plot = kestil_grammar::PlotSpec(std::move(table))
                        .with_mapping({.x = "x", .y = "y"})
                        .with_layer({.geom = kestil_grammar::GeomLine{1}});
  return kestil_backend_svg::render_svg(TRY(kestil_grammar::compile_plot(plot, {.width = 640, .height = 480})));
}

}  // namespace

std::expected<std::string, PlotAdapterError> plot_1d_svg(morvex_engine::Session& session, morvex_types::TermId term,
                                                         std::string_view variable,
                                                         const morvex_engine::plot::SampleOptions& options,
                                                         double start, double end) {
  // A failed sampling keeps its full diagnostic. Failures after this point are plain texts.
  auto curve = morvex_engine::plot::sample_1d(session, term, variable, options, start, end);
  if (!curve) return std::unexpected(PlotAdapterError{std::move(curve).error()});
  return render_line_svg(*curve);
}

// Filters the points, decides whether enough is left, and only then calls the library.
std::expected<std::string, PlotAdapterError> render_line_svg(const SampledCurve& curve) {
  std::vector<double> x, y;
  for (const auto& point : curve.points) {
    // The comma keeps both pushes under the one condition, so x and y stay equally long.
    if (point.valid) x.push_back(point.x), y.push_back(point.y);
  }
  const auto both_undecided = [](const auto& left, const auto& right) { return left.undecided && right.undecided; };
  // Searches the curve as sampled, not the filtered points, where neighbours could have been far
  // apart. Undecided points 4 and 5 refuse the plot; 4 and 6 with a decided one between them
  // don't.
  const bool lacks_piece = std::ranges::adjacent_find(curve.points, both_undecided) != curve.points.end();
  if (x.size() < 2 || lacks_piece) return std::unexpected(PlotAdapterError{"KESTIL_EMPTY_DATA"});
  auto picture = draw(std::move(x), std::move(y));
  // Only the code of the library's error is passed on.
  if (!picture) return std::unexpected(PlotAdapterError{std::string(as_str(picture.error().code))});
  return *std::move(picture);
}

}  // namespace zun_adapter_kestil
