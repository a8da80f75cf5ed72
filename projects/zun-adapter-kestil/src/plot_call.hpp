// What the plot calls of all dialects have in common.
#pragma once

#include <expected>
#include <optional>
#include <string>

#include "morvex-types/src/ids.hpp"
#include "zun-types/src/error.hpp"

namespace morvex_engine {
class Session;
}

namespace zun_adapter_kestil {

struct PlotCall {
  morvex_types::TermId term, variable, start, end;
};

// The SVG document. Nothing when the variable is no name, or a bound doesn't evaluate to a real number.
std::expected<std::optional<std::string>, zun_types::ZunError> draw_plot_call(morvex_engine::Session& session,
                                                                              const PlotCall& call);

}  // namespace zun_adapter_kestil
