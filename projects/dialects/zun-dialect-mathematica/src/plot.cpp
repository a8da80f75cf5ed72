#include "dialects/zun-dialect-mathematica/src/plot.hpp"

#include "morvex-engine/src/plot/numeric_value.hpp"
#include "morvex-engine/src/runtime/session.hpp"
#include "morvex-engine/src/runtime/values/arena.hpp"
#include "morvex-numeric/src/arithmetic/kernel_number.hpp"
#include "zun-adapter-kestil/src/plot_1d.hpp"

namespace zun_dialect_mathematica {
namespace {

using morvex_engine::Session;
using morvex_types::TermId;

struct Range {
  std::string_view variable;
  double start, end;
};

// What the term evaluates to: 2*Pi has a value, y has none.
std::optional<double> term_as_f64(Session& session, TermId term) {
  if (!session.terms.number(term)) {
    const auto value = session.evaluate(term);
    if (!value) return std::nullopt;
    term = *value;
  }
  // Also when it is infinite, so that the refusal names the range.
  if (const auto* number = session.terms.number(term)) return morvex_numeric::kernel_number::to_f64_lossy(*number);
  return morvex_engine::plot::numeric_value(session, term);
}

bool is_call(const Session& session, TermId term, std::string_view name) {
  return morvex_engine::application_display_name(session, term) == name;
}

// {x, a, b}
std::optional<Range> list_iterator(Session& session, TermId range) {
  const bool is_list = session.terms.is_kind(range, morvex_ir::TermKind::Collection) || is_call(session, range, "List");
  const morvex_ir::Children items = session.terms.children(range);
  if (!is_list || items.size() != 3) return std::nullopt;
  const auto variable = morvex_engine::symbol_name(session, items[0]);
  if (!variable) return std::nullopt;
  const auto start = term_as_f64(session, items[1]);
  if (!start) return std::nullopt;
  const auto end = term_as_f64(session, items[2]);
  if (!end) return std::nullopt;
  return Range{*variable, *start, *end};
}

zun_types::ZunError host_error(zun_adapter_kestil::PlotAdapterError error) {
  if (auto* diagnostic = std::get_if<morvex_types::Diagnostic>(&error.value)) {
    return zun_types::ZunError::from_diagnostic(std::move(*diagnostic));
  }
  return {.message = std::get<std::string>(std::move(error.value)), .code = {}};
}

}  // namespace

std::expected<std::optional<std::string>, zun_types::ZunError> try_plot_svg(Session& session, TermId term) {
  const morvex_ir::Children arguments = session.terms.children(term);
  if (!is_call(session, term, "Plot") || arguments.size() != 2) return std::nullopt;
  const auto range = list_iterator(session, arguments[1]);
  if (!range) return std::nullopt;
  const auto& [variable, start, end] = *range;
  auto picture = zun_adapter_kestil::plot_1d_svg(session, arguments[0], variable, {}, start, end);
  if (!picture) return std::unexpected(host_error(std::move(picture).error()));
  return *std::move(picture);
}

}  // namespace zun_dialect_mathematica
