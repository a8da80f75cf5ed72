#include "dialects/zun-dialect-matlab/src/plot.hpp"

#include "dialects/zun-dialect-matlab/src/surface.hpp"
#include "morvex-engine/src/runtime/session.hpp"
#include "zun-adapter-kestil/src/plot_call.hpp"

namespace zun_dialect_matlab {

// plot(f, x, a, b)
std::expected<std::optional<std::string>, zun_types::ZunError> try_plot_svg(morvex_engine::Session& session,
                                                                            morvex_types::TermId term) {
  const morvex_ir::Children arguments = session.terms.children(term);
  if (application_surface_name(session, term) != "plot" || arguments.size() != 4) return std::nullopt;
  return zun_adapter_kestil::draw_plot_call(session, {arguments[0], arguments[1], arguments[2], arguments[3]});
}

}  // namespace zun_dialect_matlab
