// Draws a curve of the engine with the plotting library.
#pragma once

#include <expected>
#include <string>
#include <string_view>
#include <variant>

#include "morvex-engine/src/plot/sample.hpp"
#include "morvex-types/src/diagnostic.hpp"
#include "morvex-types/src/ids.hpp"

namespace morvex_engine {
class Session;
}

namespace zun_adapter_kestil {

struct PlotAdapterError {
  using Engine = morvex_types::Diagnostic;  // the curve can't be sampled
  using Plot = std::string;                 // it can't be drawn: "KESTIL_EMPTY_DATA", or the library's code

  std::variant<Engine, Plot> value;
};

// An SVG document of 640 by 480: the term's values over `variable` from start to end.
std::expected<std::string, PlotAdapterError> plot_1d_svg(morvex_engine::Session& session, morvex_types::TermId term,
                                                         std::string_view variable,
                                                         const morvex_engine::plot::SampleOptions& options,
                                                         double start, double end);

// One line through all valid points, also across breaks; two are the least. Two undecided neighbours refuse the plot,
// for a piece of the curve would be missing; a single one is a pole inside a condition.
std::expected<std::string, PlotAdapterError> render_line_svg(const morvex_engine::plot::SampledCurve& curve);

}  // namespace zun_adapter_kestil
