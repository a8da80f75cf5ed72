// Stands in for what isn't built yet. Whoever writes a function takes it out.
#include <stdexcept>

#include "dialects/zun-dialect-mathematica/src/lower.hpp"

namespace zun_dialect_mathematica {

using morvex_engine::Session;

namespace {
constexpr const char* not_built = "mathematica: not built yet";
}

morvex_engine::MorvexRequest lower_request(Session&, const WolframForm&) { throw std::logic_error(not_built); }
morvex_engine::TermId lower_wexpr(Session&, const WolframForm&) { throw std::logic_error(not_built); }

}  // namespace zun_dialect_mathematica
