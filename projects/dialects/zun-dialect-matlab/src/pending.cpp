// The dialect's functions, refusing until they are built.
#include <stdexcept>

#include "dialects/zun-dialect-matlab/src/lower.hpp"
#include "dialects/zun-dialect-matlab/src/plot.hpp"

namespace zun_dialect_matlab {
namespace {

constexpr const char* not_built = "matlab: this dialect is not built yet";

// For functions that can't fail once they are built.
[[noreturn]] void refuse() { throw std::runtime_error(not_built); }

zun_types::ZunError refusal() { return {.message = not_built, .code = {}}; }

}  // namespace

std::expected<std::optional<std::string>, zun_types::ZunError> try_plot_svg(morvex_engine::Session&,
                                                                            morvex_types::TermId) {
  return std::unexpected(refusal());
}

morvex_engine::MorvexRequest lower_request(morvex_engine::Session&, const MatlabForm&) { refuse(); }
morvex_engine::TermId form_to_term(morvex_engine::Session&, const MatlabForm&) { refuse(); }

}  // namespace zun_dialect_matlab
