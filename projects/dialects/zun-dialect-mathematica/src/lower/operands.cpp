/*
 * Reads the notations of calculus, index and pattern arguments into small values that requests are
 * built from. The readers of lists that begin with a variable share items_behind_variable: an
 * empty result means a misfit, and any other guarantees that the first item is a symbol, which is
 * why they dereference in.symbol without a test. Points, bounds and list items become terms
 * through in.term, while positions and orders have to be literal integers and are read without the
 * session. Patterns are read recursively.
 */
#include "dialects/zun-dialect-mathematica/src/lower/operands.hpp"

#include <new>

#include "base/src/stack_guard.hpp"
#include "dialects/zun-dialect-mathematica/src/lower.hpp"
#include "dialects/zun-dialect-mathematica/src/lower/literal.hpp"
#include "dialects/zun-dialect-mathematica/src/lower/matrix.hpp"
#include "morvex-engine/src/runtime/session.hpp"
#include "morvex-engine/src/terms/containers.hpp"

namespace zun_dialect_mathematica {

using morvex_engine::Session;
using morvex_engine::calculus::FinitePoint;
using morvex_engine::calculus::LimitPoint;
using morvex_engine::calculus::NegativeInfinity;
using morvex_engine::calculus::PositiveInfinity;
using morvex_rewriter::AtomKind;
using morvex_rewriter::TermPattern;

namespace {

// The items of a list of this length that begins with a variable; none for any other form.
std::span<const WolframForm> items_behind_variable(Lowering& in, const WolframForm& form, size_t length) {
  // The length is compared before items[0] is touched, so an empty list does no harm. An empty
  // span can stand for failure because the callers ask for two or three items.
  const auto items = form.items();
  return is_list_form(form) && items.size() == length && in.symbol(items[0]) ? items : std::span<const WolframForm>();
}

// What the request can hold.
std::optional<uint32_t> order_of(const WolframForm& form) {
  // An order of 4294967296 would be cut to 0 by the cast, so what doesn't fit is declined instead.
  const auto order = literal_integer(form);
  if (!order || *order < 0 || *order > UINT32_MAX) return std::nullopt;
  return static_cast<uint32_t>(*order);
}

LimitPoint limit_point(Lowering& in, const WolframForm& form) {
  const auto items = form.items();
  if (form.is_symbol("Infinity")) return PositiveInfinity();
  // A direction that is no literal integer compares unequal to both 1 and -1, without a separate
  // test for it.
  if (form.is_call("DirectedInfinity", 1)) {
    const auto direction = literal_integer(items[0]);
    if (direction == 1) return PositiveInfinity();
    if (direction == -1) return NegativeInfinity();
  }
  // Minus infinity has several spellings. In Times[-1, Infinity] the first item is the -1 and the
  // last one Infinity; with one operand, first and last are the same item.
  const bool negated = form.is_call("Negate", 1) || form.is_call("Minus", 1) ||
                       (form.is_call("Times", 2) && literal_integer(items[0]) == -1);
  if (negated && items.back().is_symbol("Infinity")) return NegativeInfinity();
  return FinitePoint{in.term(form)};
}

}  // namespace

std::optional<DerivativeSpec> derivative_spec(Lowering& in, const WolframForm& form) {
  const auto items = items_behind_variable(in, form, 2);
  if (items.empty()) return std::nullopt;
  const auto order = order_of(items[1]);
  // {x, 0} is declined, {x, 1} leaves the order empty, and {x, 3} keeps 3.
  if (!order || *order == 0) return std::nullopt;
  return DerivativeSpec{*in.symbol(items[0]), *order == 1 ? std::nullopt : order};
}

std::optional<LimitRule> limit_rule(Lowering& in, const WolframForm& form) {
  if (!form.is_call("Rule", 2) && !form.is_call("RuleDelayed", 2)) return std::nullopt;
  const auto variable = in.symbol(form.items()[0]);
  if (!variable) return std::nullopt;
  return LimitRule{*variable, limit_point(in, form.items()[1])};
}

std::optional<SeriesSpec> series_spec(Lowering& in, const WolframForm& form) {
  const auto items = items_behind_variable(in, form, 3);
  if (items.empty()) return std::nullopt;
  const auto order = order_of(items[2]);
  // Order 0 is accepted here, unlike in derivative_spec. The check comes before the point is
  // lowered, so a misfit leaves no term behind.
  if (!order) return std::nullopt;
  return SeriesSpec{*in.symbol(items[0]), in.term(items[1]), *order};
}

std::optional<ResidueSpec> residue_spec(Lowering& in, const WolframForm& form) {
  const auto items = items_behind_variable(in, form, 2);
  if (items.empty()) return std::nullopt;
  return ResidueSpec{*in.symbol(items[0]), in.term(items[1])};
}

std::optional<DefiniteIntegralSpec> definite_integral_spec(Lowering& in, const WolframForm& form) {
  const auto items = items_behind_variable(in, form, 3);
  if (items.empty()) return std::nullopt;
  const TermId lower = in.term(items[1]);
  const TermId upper = in.term(items[2]);
  return DefiniteIntegralSpec{*in.symbol(items[0]), lower, upper};
}

std::optional<std::vector<SymbolId>> symbol_list(Lowering& in, const WolframForm& form) {
  if (!is_list_form(form)) return std::nullopt;
  std::vector<SymbolId> symbols;
  for (const WolframForm& item : form.items()) {
    const auto symbol = in.symbol(item);
    // One item that isn't a name spoils the whole list. An empty list is no misfit: it gives an
    // empty vector, not nothing.
    if (!symbol) return std::nullopt;
    symbols.push_back(*symbol);
  }
  return symbols;
}

std::optional<std::vector<TermId>> term_list(Lowering& in, const WolframForm& form) {
  if (!is_list_form(form)) return std::nullopt;
  std::vector<TermId> terms;
  for (const WolframForm& item : form.items()) terms.push_back(in.term(item));
  return terms;
}

std::optional<IndexSpec> index_spec_of(const WolframForm& form) {
  if (const auto position = literal_integer(form)) return IndexSpec{IndexSpec::Position{*position}};
  if (form.is_symbol("All")) return IndexSpec{IndexSpec::All()};
  if (form.is_symbol("end")) return IndexSpec{IndexSpec::FromEnd{0}};
  const auto items = form.items();
  // Plus[end, -1] gives FromEnd{-1}. The order counts: Plus[-1, end] isn't read.
  if (form.is_call("Plus", 2) && items[0].is_symbol("end")) {
    const auto offset = literal_integer(items[1]);
    return offset ? std::optional(IndexSpec{IndexSpec::FromEnd{*offset}}) : std::nullopt;
  }
  if ((form.is_call("Span") || form.is_call("Range")) && (items.size() == 2 || items.size() == 3)) {
    // Both bounds and a given step must be literal integers; without a step it is 1. Range[2, 5]
    // becomes Span{2, 5, 1}, while a bound such as a name or All gives nothing.
    const auto start = literal_integer(items[0]), end = literal_integer(items[1]);
    const auto step = items.size() == 3 ? literal_integer(items[2]) : 1;
    // Span[2, -1] runs to the last item; Range[2, -1] is empty.
    if (start && end && step && (form.is_call("Span") || (*start < 0) == (*end < 0))) {
      return IndexSpec{IndexSpec::Span{*start, *end, *step}};
    }
  }
  return std::nullopt;
}

std::optional<std::vector<IndexSpec>> index_specs_of(std::span<const WolframForm> forms) {
  std::vector<IndexSpec> specs;
  for (const WolframForm& form : forms) {
    auto spec = index_spec_of(form);
    if (!spec) return std::nullopt;
    specs.push_back(*std::move(spec));
  }
  return specs;
}

std::optional<TermPattern> wexpr_to_term_pattern(Lowering& in, const WolframForm& form) {
  if (StackGuard::low()) throw std::bad_alloc();
  const auto items = form.items();
  // x_Integer arrives as Pattern[x, Blank[Integer]]: the inner call gives the typed pattern, and
  // the name is put around it.
  if (form.is_call("Pattern", 2)) {
    const auto name = in.symbol(items[0]);
    if (!name) return std::nullopt;
    auto inner = wexpr_to_term_pattern(in, items[1]);
    if (!inner) return std::nullopt;
    return TermPattern::named(*name, *std::move(inner));
  }
  if (form.is_call("Blank")) {
    if (items.empty()) return TermPattern::blank();
    // Integer is the one type that is read here. A blank with any other head gives nothing rather
    // than a pattern that would match too much.
    if (items.size() == 1 && items[0].is_symbol("Integer")) return TermPattern::typed(AtomKind::Integer);
    return std::nullopt;
  }
  // The form has to be lowered first, because has_pattern searches the finished term. A blank deep
  // inside, as in g[x_], is found there and declines the whole.
  const TermId literal = in.term(form);
  if (has_pattern(in.session, literal)) return std::nullopt;
  return TermPattern::literal(literal);
}

}  // namespace zun_dialect_mathematica
