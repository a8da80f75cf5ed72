// Stands in for what isn't built yet. Whoever writes a function takes it out.
#include <stdexcept>

#include "dialects/zun-dialect-mathematica/src/lower.hpp"
#include "dialects/zun-dialect-mathematica/src/parse.hpp"
#include "dialects/zun-dialect-mathematica/src/plot.hpp"
#include "dialects/zun-dialect-mathematica/src/render.hpp"
#include "dialects/zun-dialect-mathematica/src/surface.hpp"

namespace zun_dialect_mathematica {

using morvex_engine::Session;
using morvex_engine::TermId;
using zun_types::ZunError;

namespace {
constexpr const char* not_built = "mathematica: not built yet";
}

std::expected<WolframForm, ZunError> parse_mathematica(std::string_view) {
  return std::unexpected(ZunError{.message = not_built, .code = {}});
}
morvex_engine::MorvexRequest lower_request(Session&, const WolframForm&) { throw std::logic_error(not_built); }
TermId lower_wexpr(Session&, const WolframForm&) { throw std::logic_error(not_built); }
WolframForm wexpr_from_session(const Session&, TermId) { throw std::logic_error(not_built); }
std::string render(const WolframForm&) { throw std::logic_error(not_built); }
std::expected<std::optional<std::string>, ZunError> try_plot_svg(Session&, TermId) {
  return std::unexpected(ZunError{.message = not_built, .code = {}});
}

}  // namespace zun_dialect_mathematica
