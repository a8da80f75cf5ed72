// MATLAB's plot calls as a picture.
#pragma once

#include <expected>
#include <optional>
#include <string>

#include "morvex-types/src/ids.hpp"
#include "zun-types/src/error.hpp"

namespace morvex_engine {
class Session;
}

namespace zun_dialect_matlab {

// The SVG document of a plot call; nothing for any other term.
std::expected<std::optional<std::string>, zun_types::ZunError> try_plot_svg(morvex_engine::Session& session,
                                                                            morvex_types::TermId term);

}  // namespace zun_dialect_matlab
