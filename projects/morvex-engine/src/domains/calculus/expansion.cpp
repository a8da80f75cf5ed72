/*
 * Expands a term in powers around a point or at infinity. The three expansions build on each
 * other: asymptotic puts 1/t for the variable and calls laurent at 0, laurent multiplies a pole
 * away and calls taylor, and taylor differentiates and reads the coefficients. On the way back
 * each layer corrects the powers and restates the series for its own question. An expansion that
 * isn't found is an answer with a diagnostic, whereas an exhausted budget leaves as an error
 * through TRY. to_term turns a finished series into an ordinary term.
 */
#include "morvex-engine/src/domains/calculus/expansion.hpp"

#include <algorithm>
#include <unordered_map>
#include <vector>

#include "base/src/stack_guard.hpp"
#include "morvex-engine/src/diagnostics.hpp"
#include "morvex-engine/src/domains/calculus/derivative.hpp"
#include "morvex-engine/src/domains/calculus/point.hpp"
#include "morvex-engine/src/runtime/limits.hpp"
#include "morvex-engine/src/terms/outcome.hpp"
#include "morvex-numeric/src/arithmetic/kernel_number.hpp"

namespace morvex_engine::calculus {
namespace {

using SeriesAnswer = CalculusResult<Series>;
using Remainder = SeriesRemainder::Kind;

// No terms and the whole question as the remainder, so that the two together still stand for the
// term.
SeriesAnswer remainder_unknown(TermId term, SymbolId variable, TermId point, uint32_t order) {
  return {
      {{}, {Remainder::BigO, term}, variable, point, order}, {}, Diagnostic(DiagnosticCode::SeriesRemainderUnknown)};
}

// What the series is in powers of.
Result<TermId> base_of(Workspace& work, SymbolId variable, TermId point) {
  // At infinity there is no distance to subtract, so the powers are those of the variable itself,
  // as they are at 0. Around 2 the base is x - 2.
  const TermId x = work.symbol(variable);
  if (work.is_zero_term(point) || work.context().is_positive_infinity_term(point)) return x;
  return work.fold(work.difference(x, point));
}

// The first power that the series leaves out.
Result<SeriesRemainder> big_o(Workspace& work, const Series& series) {
  // Widened before the addition, since the largest order plus 1 would wrap to 0 in 32 bits. Order
  // 3 leaves out x^4 at 0 and x^-4 at infinity.
  const int64_t next = int64_t{series.order} + 1;
  const bool descends = work.context().is_positive_infinity_term(series.point);
  const TermId base = TRY(base_of(work, series.variable, series.point));
  return SeriesRemainder{Remainder::BigO, work.power(base, descends ? -next : next)};
}

// Terms that were found in another form of the question, as the series of the question itself.
Result<SeriesAnswer> restated(Workspace& work, Series found, SymbolId variable, TermId point, uint32_t order) {
  Series series{std::move(found.terms), found.remainder, variable, point, order};
  // The remainder found belongs to another order or variable, so it is made anew. An exact series
  // has none and stays exact.
  if (series.remainder.kind != Remainder::None) series.remainder = TRY(big_o(work, series));
  return SeriesAnswer{std::move(series)};
}

Result<NumericValue> next_factorial(Workspace& work, const NumericValue& factorial, int64_t k) {
  // The product is charged to the budget before it is computed. The factorial passed in has to be
  // that of k - 1.
  if (!spend_on_product(work.session(), factorial, k)) return budget_exceeded();
  return *unless_refused(morvex_numeric::kernel_number::mul(factorial, k));
}

int64_t saturated_sum(int64_t a, int64_t b) {
  int64_t sum;
  // A sum can overflow only when both have the same sign, so the sign of a tells which end was
  // passed.
  return __builtin_add_overflow(a, b, &sum) ? (a < 0 ? INT64_MIN : INT64_MAX) : sum;
}

int64_t saturated_product(int64_t a, int64_t b) {
  int64_t product;
  return __builtin_mul_overflow(a, b, &product) ? ((a < 0) != (b < 0) ? INT64_MIN : INT64_MAX) : product;
}

// Rewrites 1/(1 + 1/t) as t/(t + 1), which can be differentiated at 0.
class NegativePowers {
 public:
  NegativePowers(Workspace& work, SymbolId variable) : work_(work), variable_(variable) {}

  // Each term is rewritten once and remembered, which matters when subterms are shared. clear
  // comes back here for the parts, so the depth of the term is the depth of the recursion, and the
  // stack is checked first.
  Result<TermId> cleared(TermId term) {
    if (const auto known = cleared_.find(term); known != cleared_.end()) return known->second;
    if (StackGuard::low()) return budget_exceeded();
    const TermId result = TRY(clear(term));
    cleared_.emplace(term, result);
    return result;
  }

 private:
  Result<TermId> clear(TermId term) {
    const Children parts = work_.terms().children(term);
    if (work_.operands(term, SemanticOperator::Power, 2)) {
      const NumericValue* exponent = work_.number_of(parts[1]);
      const int64_t lowest = exponent && exponent->is_neg_one() ? TRY(valuation(parts[0])).value_or(0) : 0;
      // Nothing to clear unless the base has a negative lowest power, but its inside may still
      // need it. INT64_MIN is excluded because it can't be negated below.
      if (lowest >= 0 || lowest == INT64_MIN) return work_.power(TRY(cleared(parts[0])), parts[1]);
      // For 1/(1 + 1/t) the lowest power is -1 and the factor t. Multiplying the divisor by it and
      // putting it in front as well leaves the value unchanged.
      const TermId factor = work_.power(work_.symbol(variable_), -lowest);
      const TermId divisor = TRY(work_.fold(work_.times({parts[0], factor})));
      return work_.fold(work_.times({factor, work_.power(divisor, -1)}));
    }
    // Only sums, products and powers are entered; a function such as Sin comes back as it is.
    if (!work_.operands(term, SemanticOperator::Add) && !work_.operands(term, SemanticOperator::Multiply)) return term;
    std::vector<TermId> operands;
    for (TermId part : parts) operands.push_back(TRY(cleared(part)));
    return work_.fold(work_.terms().push_like(term, operands));
  }

  // The lowest power of the variable; nothing when it stands inside a function.
  Maybe<int64_t> valuation(TermId term) {
    // Read from the shape alone, so cancellation isn't seen: (1 + t) - 1 counts as 0, not 1.
    if (work_.terms().children(term).empty()) return work_.is_var_symbol(term, variable_) ? 1 : 0;
    if (const auto known = valuations_.find(term); known != valuations_.end()) return known->second;
    if (StackGuard::low()) return budget_exceeded();
    const auto lowest = TRY(valuation_by_parts(term));
    valuations_.emplace(term, lowest);
    return lowest;
  }

  Maybe<int64_t> valuation_by_parts(TermId term) {
    const Children parts = work_.terms().children(term);
    if (work_.operands(term, SemanticOperator::Power, 2)) {
      // (t^2)^-3 gives 2 * -3 = -6. An exponent that isn't a whole number gives nothing.
      const auto base = TRY(valuation(parts[0])), exponent = work_.int_exp(parts[1]);
      return base && exponent ? std::optional(saturated_product(*base, *exponent)) : std::nullopt;
    }
    const bool multiplies = work_.operands(term, SemanticOperator::Multiply).has_value();
    if (!multiplies && work_.terms().head(term) && !work_.operands(term, SemanticOperator::Add)) {
      return contains_symbol(work_, term, variable_) ? std::nullopt : std::optional<int64_t>(0);
    }
    // Each start is neutral for its operation: powers add up in a product, and the least one
    // counts in a sum. t^2*t^-5 gives -3, t^2 + t^-5 gives -5.
    int64_t lowest = multiplies ? 0 : INT64_MAX;
    for (TermId part : parts) {
      const auto next = TRY(valuation(part));
      if (!next) return std::nullopt;
      lowest = multiplies ? saturated_sum(lowest, *next) : std::min(lowest, *next);
    }
    return lowest;
  }

  Workspace& work_;
  const SymbolId variable_;
  std::unordered_map<TermId, TermId> cleared_;
  // Holds the terms without a lowest power too, so that they aren't searched again.
  std::unordered_map<TermId, std::optional<int64_t>> valuations_;
};

}  // namespace

Result<CalculusResult<Series>> taylor(Workspace& work, TermId term, SymbolId variable, TermId point, uint32_t order) {
  const auto unknown = [&] { return remainder_unknown(term, variable, point, order); };
  // The point has to be fixed before regularity is asked there. Smoothness is needed because
  // derivatives of every order up to the last are read at the point.
  if (contains_symbol(work, point, variable) ||
      !TRY(is_regular_at(work, term, {{variable, point}}, Regularity::Smooth))) {
    return unknown();
  }
  SymbolId step = variable;  // the distance from the point
  TermId derivative = term;
  if (!work.is_zero_term(point)) {
    step = work.terms().symbols.intern("__morvex_taylor_t");
    // Moves the point to 0. For x^2 around 3 this is (t + 3)^2, with the values 9, 6 and 2, and
    // after division by k! the coefficients 9, 6 and 1.
    derivative = replace_symbol(work, term, variable, TRY(work.fold(work.add({work.symbol(step), point}))));
  }

  Series series{{}, {}, variable, point, order};
  NumericValue factorial = 1;
  // k is wider than order, so the loop ends even for the largest order.
  for (int64_t k = 0; k <= order; ++k) {
    // An open derivative names the step as its bound variable, so 0 can't be put in for it.
    if (k > 0 && work.is_open(derivative)) return unknown();
    TermId coefficient = TRY(value_at(work, derivative, step, work.integer(0)));
    if (!is_finite(work, coefficient) || contains_symbol(work, coefficient, step)) return unknown();
    // 0! and 1! are both 1. The factorial advances even when the coefficient is 0, because the
    // next one is built on it.
    if (k > 1) factorial = TRY(next_factorial(work, factorial, k));
    if (k > 1 && !work.is_zero_term(coefficient)) {
      coefficient = TRY(work.fold(work.divide(coefficient, work.number(factorial.clone()))));
    }
    if (!work.is_zero_term(coefficient)) series.terms.emplace_back(coefficient, k);

    if (k > 0) derivative = TRY(collected(work, derivative));
    derivative = TRY(work.fold(TRY(differentiate_symbol(work, derivative, step))));
    // All later derivatives are 0 as well, so the series is exact and gets no remainder. One
    // derivative beyond the order is taken for this: x^2 to order 2 is found to be exact.
    if (work.is_zero_term(derivative)) return SeriesAnswer{std::move(series)};
  }
  series.remainder = TRY(big_o(work, series));
  return SeriesAnswer{std::move(series)};
}

Result<CalculusResult<Series>> laurent(Workspace& work, TermId term, SymbolId variable, TermId point, uint32_t order) {
  const TermId base = TRY(base_of(work, variable, point));
  // Tries the smallest pole first, so that one that suffices isn't exceeded. A failure here just
  // means that the next power is tried.
  for (uint32_t pole = 0; pole <= max_pole_order; ++pole) {
    const TermId regular = pole == 0 ? term : TRY(work.fold(work.times({term, work.power(base, pole)})));
    // The division by the pole lowers every power again, so as many more terms are needed.
    // Exp[x]/x to order 2 asks for order 3 of Exp[x], and the powers 0 to 3 become -1 to 2. The
    // sum stops at the largest order instead of wrapping.
    SeriesAnswer found = TRY(taylor(work, regular, variable, point, order + std::min(pole, UINT32_MAX - order)));
    if (found.failure) continue;
    for (auto& [coefficient, power] : found.value.terms) power -= pole;
    return restated(work, std::move(found.value), variable, point, order);
  }
  return remainder_unknown(term, variable, point, order);
}

Result<CalculusResult<Series>> asymptotic(Workspace& work, TermId term, SymbolId variable, uint32_t order) {
  const TermId infinity = work.constant(Constant::Infinity);
  const SymbolId inverse = work.terms().symbols.intern("__morvex_asymp_t");
  // The variable is bound in an open question, and no term can take its place there.
  if (work.is_open(term)) return remainder_unknown(term, variable, infinity, order);
  const TermId near_zero = TRY(value_at(work, term, variable, work.power(work.symbol(inverse), -1)));
  // 1/(1 + x) has become 1/(1 + 1/t), which can't be expanded at t = 0 as it stands; cleared, it
  // is t/(t + 1).
  const TermId cleared = TRY(NegativePowers(work, inverse).cleared(near_zero));
  SeriesAnswer found = TRY(laurent(work, cleared, inverse, work.integer(0), order));
  // Built from the original term, since the failed answer speaks of t.
  if (found.failure) return remainder_unknown(term, variable, infinity, order);
  // t^k is x^-k. To order 2, t - t^2 becomes x^-1 - x^-2, and restated makes the remainder x^-3.
  for (auto& [coefficient, power] : found.value.terms) power = -power;
  return restated(work, std::move(found.value), variable, infinity, order);
}

// The remainder isn't carried over, so a series that isn't exact becomes its known part alone. No
// terms give 0, and a single one is returned without a sum around it.
Result<TermId> to_term(Workspace& work, const Series& series) {
  if (series.terms.empty()) return work.integer(0);
  const TermId base = TRY(base_of(work, series.variable, series.point));
  std::vector<TermId> summands;
  for (const auto& [coefficient, power] : series.terms) {
    const TermId factor = power == 1 ? base : work.power(base, power);
    summands.push_back(power == 0 ? coefficient : TRY(work.fold(work.times({coefficient, factor}))));
  }
  return summands.size() == 1 ? summands[0] : work.fold(work.add(summands));
}

}  // namespace morvex_engine::calculus
