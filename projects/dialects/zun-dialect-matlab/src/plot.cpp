#include "dialects/zun-dialect-matlab/src/plot.hpp"

#include "base/src/try.hpp"
#include "dialects/zun-dialect-matlab/src/surface.hpp"
#include "morvex-engine/src/runtime/session.hpp"
#include "morvex-engine/src/terms/patterns.hpp"
#include "zun-adapter-kestil/src/plot_call.hpp"

namespace zun_dialect_matlab {

using morvex_engine::Session;
using morvex_types::TermId;

namespace {

// The variable is a number in each sample, and nothing can be differentiated by a number. So such a question is
// answered before. Any other curve stays as typed, since its value could have lost a gap.
morvex_engine::Result<TermId> curve_to_sample(Session& session, TermId curve) {
  const auto is_question = [&](TermId part) {
    const morvex_engine::EmbeddedRequest* request = session.embedded_request(part);
    return request && request->is_question();
  };
  return TRY(search_parts(session, curve, is_question)) ? session.evaluate(curve) : curve;
}

}  // namespace

// plot(f, x, a, b)
std::expected<std::optional<std::string>, zun_types::ZunError> try_plot_svg(Session& session, TermId term) {
  const morvex_ir::Children arguments = session.terms.children(term);
  if (application_surface_name(session, term) != "plot" || arguments.size() != 4) return std::nullopt;
  auto curve = curve_to_sample(session, arguments[0]);
  if (!curve) return std::unexpected(zun_types::ZunError::from_diagnostic(std::move(curve).error()));
  return zun_adapter_kestil::draw_plot_call(session, {*curve, arguments[1], arguments[2], arguments[3]});
}

}  // namespace zun_dialect_matlab
