/*
 * Draws a term of the form Plot[f, {x, a, b}]. A term of another form isn't an error but gives an
 * empty optional, so a caller can go on with it in another way.
 */
#include "dialects/zun-dialect-mathematica/src/plot.hpp"

#include "morvex-engine/src/runtime/session.hpp"
#include "morvex-engine/src/runtime/values/arena.hpp"
#include "zun-adapter-kestil/src/plot_call.hpp"

namespace zun_dialect_mathematica {

using morvex_engine::Session;
using morvex_types::TermId;

// Plot[f, {x, a, b}]
std::expected<std::optional<std::string>, zun_types::ZunError> try_plot_svg(Session& session, TermId term) {
  const auto is_call = [&](TermId call, std::string_view name) {
    return morvex_engine::application_display_name(session, call) == name;
  };
  const morvex_ir::Children arguments = session.terms.children(term);
  if (!is_call(term, "Plot") || arguments.size() != 2) return std::nullopt;
  // A list can be a term of its own kind or a call shown as List, and both are accepted.
  const bool is_list =
      session.terms.is_kind(arguments[1], morvex_ir::TermKind::Collection) || is_call(arguments[1], "List");
  const morvex_ir::Children range = session.terms.children(arguments[1]);
  // Exactly three parts, as x, a and b are read by index below.
  if (!is_list || range.size() != 3) return std::nullopt;
  return zun_adapter_kestil::draw_plot_call(session, {arguments[0], range[0], range[1], range[2]});
}

}  // namespace zun_dialect_mathematica
