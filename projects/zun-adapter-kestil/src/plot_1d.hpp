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
  using Plot = std::string;                 // it can't be drawn

  std::variant<Engine, Plot> value;
};

// An SVG document of 640 by 480: the term's values over `variable` from start to end.
std::expected<std::string, PlotAdapterError> plot_1d_svg(morvex_engine::Session& session, morvex_types::TermId term,
                                                         std::string_view variable,
                                                         morvex_engine::plot::SampleOptions options, double start,
                                                         double end);

}  // namespace zun_adapter_kestil
