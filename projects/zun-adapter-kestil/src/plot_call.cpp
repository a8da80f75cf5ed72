/*
 * Turns a plot call, given as terms, into an SVG document. The variable is resolved to its name
 * and both bounds to doubles, and then `plot_1d_svg` samples and draws. A call that can't be read
 * this way gives an empty optional, while a failure in sampling or drawing gives an error, so
 * callers can tell the two apart.
 */
#include "zun-adapter-kestil/src/plot_call.hpp"

#include "morvex-engine/src/plot/numeric_value.hpp"
#include "morvex-engine/src/runtime/session.hpp"
#include "morvex-engine/src/runtime/values/arena.hpp"
#include "morvex-numeric/src/arithmetic/kernel_number.hpp"
#include "zun-adapter-kestil/src/plot_1d.hpp"

namespace zun_adapter_kestil {
namespace {

using morvex_engine::Session;
using morvex_types::TermId;

// What the term evaluates to: 2*Pi has a value, y has none.
std::optional<double> term_as_f64(Session& session, TermId term) {
  // A term that is a number already needs no evaluation.
  if (!session.terms.number(term)) {
    const auto value = session.evaluate(term);
    // A failed evaluation counts as having no value; its diagnostic is dropped.
    if (!value) return std::nullopt;
    term = *value;
  }
  // Also when it is infinite, so that the refusal names the range.
  if (const auto* number = session.terms.number(term)) return morvex_numeric::kernel_number::to_f64_lossy(*number);
  return morvex_engine::plot::numeric_value(session, term);
}

// The engine's diagnostic brings its own code. A drawing failure has only its text, which becomes
// the message, and the code stays empty.
zun_types::ZunError host_error(PlotAdapterError error) {
  if (auto* diagnostic = std::get_if<morvex_types::Diagnostic>(&error.value)) {
    return zun_types::ZunError::from_diagnostic(std::move(*diagnostic));
  }
  return {.message = std::get<std::string>(std::move(error.value)), .code = {}};
}

}  // namespace

std::expected<std::optional<std::string>, zun_types::ZunError> draw_plot_call(Session& session, const PlotCall& call) {
  // Each step runs only if the one before gave a value, so `end` alone tells whether all three are
  // there. Without a variable name, neither bound is evaluated.
  const auto variable = morvex_engine::symbol_name(session, call.variable);
  const auto start = variable ? term_as_f64(session, call.start) : std::nullopt;
  const auto end = start ? term_as_f64(session, call.end) : std::nullopt;
  if (!end) return std::nullopt;
  auto picture = plot_1d_svg(session, call.term, *variable, {}, *start, *end);
  if (!picture) return std::unexpected(host_error(std::move(picture).error()));
  return *std::move(picture);
}

}  // namespace zun_adapter_kestil
