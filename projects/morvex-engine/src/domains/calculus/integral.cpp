/*
 * Finds antiderivatives by matching the top of a term against fixed rules and recursing into its
 * parts, and gets definite integrals from their values at the bounds. One IntegralRules object
 * serves one call and one variable, and remembers the integral of each term it has finished. A
 * part that no rule covers becomes an Integrate term and travels back up like a result, so it is
 * the callers that decide whether an open answer is a failure. The definite path tries the
 * Gaussian first, then rules out a singular point at 0 before it takes any value at a bound.
 */
#include "morvex-engine/src/domains/calculus/integral.hpp"

#include <algorithm>
#include <unordered_map>
#include <vector>

#include "base/src/stack_guard.hpp"
#include "morvex-engine/src/diagnostics.hpp"
#include "morvex-engine/src/domains/calculus/derivative.hpp"
#include "morvex-engine/src/domains/calculus/limit.hpp"
#include "morvex-engine/src/terms/outcome.hpp"

namespace morvex_engine::calculus {
namespace {

using Answer = CalculusResult<TermId>;

// The open integral is still handed back as the value, with the diagnostic beside it. Errors such
// as an exhausted budget go another way, through the Result.
Answer not_elementary(TermId echo) { return {echo, {}, Diagnostic(DiagnosticCode::IntegralNotElementary)}; }

class IntegralRules {
 public:
  IntegralRules(Workspace& work, SymbolId variable) : work_(work), variable_(variable), x_(work.symbol(variable)) {}

  // Every recursion comes through here, so this is where the stack is checked and shared parts are
  // found again. Only a finished integral is stored; an error leaves no entry.
  Result<TermId> of(TermId term) {
    if (const auto known = known_.find(term); known != known_.end()) return known->second;
    if (StackGuard::low()) return budget_exceeded();
    const TermId integral = TRY(by_shape(term));
    known_.emplace(term, integral);
    return integral;
  }

 private:
  Result<TermId> by_shape(TermId term) {
    const TermStore& terms = work_.terms();
    // This must come before the test for symbols: x is a symbol too, and would be taken for a
    // constant there, giving x * x instead of x^2 / 2.
    if (term == x_) return of_power(1);
    if (work_.number_of(term) || terms.symbol(term)) return work_.times({term, x_});
    const Children parts = terms.children(term);
    if (terms.is_kind(term, morvex_ir::TermKind::Collection)) return work_.list(TRY(of_each(parts)));
    if (work_.operands(term, SemanticOperator::Add)) {
      return work_.fold(work_.add(TRY(of_each(TRY(summands_of(term))))));
    }
    // 3 Cos[x] splits into 3 and Cos[x] and gives 3 Sin[x]. With the number gone, the product rule
    // below can see two bare factors.
    if (const auto scaled = work_.split_numeric_factor(term)) {
      return work_.fold(work_.times({scaled->number, TRY(of(scaled->rest))}));
    }
    if (work_.operands(term, SemanticOperator::Multiply, 2)) {
      if (const auto integral = TRY(try_integrate_by_parts(parts[0], parts[1]))) return *integral;
    }
    // As a product with a power of -1, the quotient comes under the rules for products and powers.
    if (work_.operands(term, SemanticOperator::Divide, 2))
      return of(work_.times({parts[0], work_.power(parts[1], -1)}));
    // of_power adds 1 to the exponent, which would overflow for INT64_MAX; such a power stays
    // open.
    if (const auto exponent = work_.exponent_of(term, variable_); exponent && *exponent != INT64_MAX) {
      return of_power(*exponent);
    }
    if (is_of_x(term, ElementaryFunction::Exp)) return term;
    if (is_of_x(term, ElementaryFunction::Cos)) return work_.apply(ElementaryFunction::Sin, {x_});
    if (is_of_x(term, ElementaryFunction::Sin)) {
      return work_.fold(work_.negative(work_.apply(ElementaryFunction::Cos, {x_})));
    }
    return residual_integrate(work_, term, variable_);
  }

  // A typed sum is a chain of sums of two, each the left operand of the next. A long one is taken as one sum, since
  // link by link all that stands to the left would be folded again each time.
  Result<std::vector<TermId>> summands_of(TermId sum) const {
    std::vector<TermId> summands;
    TermId left = sum;
    // From ((a + b) + c) + d this takes d, c and b and leaves a, and the reversal below restores
    // the written order. It stops early at a left part whose integral is known, which then counts
    // as a single summand.
    while (work_.operands(left, SemanticOperator::Add, 2) && !known_.contains(left)) {
      const Children parts = work_.terms().children(left);
      summands.push_back(parts[1]);
      left = parts[0];
    }
    TRY(work_.spend(summands.size()));
    summands.push_back(left);
    std::ranges::reverse(summands);
    // A short chain goes back as its own operands and is integrated link by link. So does a sum
    // that isn't of two operands: the loop leaves it whole, and returning it as its own summand
    // would recurse without end.
    if (summands.size() > max_uncollected_summands) return summands;
    const Children own = work_.terms().children(sum);
    return std::vector<TermId>(own.begin(), own.end());
  }

  Result<std::vector<TermId>> of_each(Children parts) {
    TRY(work_.spend(parts.size()));
    std::vector<TermId> integrals;
    integrals.reserve(parts.size());
    for (TermId part : parts) integrals.push_back(TRY(of(part)));
    return integrals;
  }

  // x^3 gives x^4 / 4. The exponent -1 needs its own case, since it would divide by 0.
  Result<TermId> of_power(int64_t exponent) {
    if (exponent == -1) return work_.apply(ElementaryFunction::Log, {x_});
    return work_.fold(work_.divide(work_.power(x_, exponent + 1), work_.integer(exponent + 1)));
  }

  // The integral of u dv is u v less the integral of v du. For x Cos[x], du is 1 and v is Sin[x],
  // the rest is the integral of Sin[x], which is -Cos[x], and the answer is x Sin[x] + Cos[x]. A
  // higher power comes back here through the rest, one degree lower each time.
  Maybe<TermId> try_integrate_by_parts(TermId u, TermId dv) {
    if (!is_poly_power_of_var(u)) std::swap(u, dv);
    if (!is_poly_power_of_var(u) || !is_sin_or_cos_of_var(dv)) return std::nullopt;
    const TermId du = TRY(differentiate_symbol(work_, u, variable_));
    const TermId v = TRY(of(dv));
    const TermId uv = TRY(work_.fold(work_.times({u, v})));
    const TermId rest = TRY(of(TRY(work_.fold(work_.times({v, du})))));
    // If the rest stays open, the attempt is dropped, so that the caller goes on with the product
    // as it was.
    if (is_integrate_residual(work_, rest)) return std::nullopt;
    return TRY(work_.fold(work_.difference(uv, rest)));
  }

  bool is_of_x(TermId term, ElementaryFunction function) const {
    return work_.is_function_of(term, function, variable_);
  }
  // Only positive powers qualify: differentiating brings them down to a constant, while a negative
  // power would move further away with each round.
  bool is_poly_power_of_var(TermId term) const {
    return term == x_ || work_.exponent_of(term, variable_).value_or(0) > 0;
  }
  bool is_sin_or_cos_of_var(TermId term) const {
    return is_of_x(term, ElementaryFunction::Sin) || is_of_x(term, ElementaryFunction::Cos);
  }

  Workspace& work_;
  const SymbolId variable_;
  const TermId x_;
  // The entries hold for variable_ alone.
  std::unordered_map<TermId, TermId> known_;
};

// The u of -u, as it is written.
std::optional<TermId> negated(const Workspace& work, TermId term) {
  // A minus sign has two spellings, Negate[u] and -1 as a numeric factor; both count.
  if (const auto parts = work.operands(term, SemanticOperator::Negate, 1)) return (*parts)[0];
  const auto scaled = work.split_numeric_factor(term);
  return scaled && work.int_exp(scaled->number) == -1 ? std::optional(scaled->rest) : std::nullopt;
}

// Exp[-x^2] over the whole real line.
bool is_gaussian(const Workspace& work, const request::DefiniteIntegral& asked) {
  // Terms are compared by id. Only the factor -1 before the square matches, so Exp[-2 x^2] isn't
  // taken for this case.
  const TermId infinity = work.constant(Constant::Infinity);
  const auto exponent = work.operands(asked.term, ElementaryFunction::Exp, 1);
  const auto square = exponent ? negated(work, (*exponent)[0]) : std::nullopt;
  return square && work.exponent_of(*square, asked.variable) == 2 && negated(work, asked.lower) == infinity &&
         asked.upper == infinity;
}

// 0 when it can't be told. A name may have either sign.
Result<int> side_of_zero(Workspace& work, TermId bound) {
  if (const auto infinite = TRY(infinity_of(work, bound))) return *infinite == Infinite::Positive ? 1 : -1;
  if (work.any_part(bound, [&](TermId part) { return work.terms().symbol(part).has_value(); })) return 0;
  return TRY(sign_of(work, bound)).value_or(0);
}

// Nothing when it isn't finite.
Maybe<TermId> value_at_bound(Workspace& work, TermId antiderivative, SymbolId variable, TermId bound) {
  // Nothing can be put in for x at an infinite bound, so the limit stands in for the value. Only a
  // number is accepted, since the limit may itself be an infinity.
  if (const auto infinite = TRY(infinity_of(work, bound))) {
    const Answer limit = TRY(limit_infinity(work, TRY(work.fold(antiderivative)), variable, *infinite));
    return !limit.failure && work.number_of(limit.value) ? std::optional(limit.value) : std::nullopt;
  }
  // The bound is tested both as written and folded, since either form may be the one that shows it
  // isn't finite.
  if (!is_finite(work, bound) || !is_finite(work, TRY(work.fold(bound)))) return std::nullopt;
  const TermId value = TRY(value_at(work, antiderivative, variable, bound));
  return is_finite(work, value) ? std::optional(value) : std::nullopt;
}

Maybe<TermId> from_antiderivative(Workspace& work, const request::DefiniteIntegral& asked) {
  const auto& [term, variable, lower, upper] = asked;
  const TermId antiderivative = TRY(integrate_symbol(work, term, variable));
  if (work.is_open(antiderivative)) return std::nullopt;
  // The rules make no singular point but 0.
  const bool avoids_zero = TRY(side_of_zero(work, lower)) * TRY(side_of_zero(work, upper)) == 1;
  // Bounds 1 and 2 give 1 * 1, and -2 and -1 give -1 * -1, so 0 lies outside. Bounds -1 and 1 give
  // -1 and an unknown side gives 0; then the antiderivative must be smooth at 0. That stops 1/x
  // from -1 to 1, whose Log[x] has a singular point there.
  if (!avoids_zero && !TRY(is_regular_at(work, antiderivative, {{variable, work.integer(0)}}, Regularity::Smooth))) {
    return std::nullopt;
  }
  const auto above = TRY(value_at_bound(work, antiderivative, variable, upper));
  const auto below = above ? TRY(value_at_bound(work, antiderivative, variable, lower)) : std::nullopt;
  if (!below) return std::nullopt;
  const TermId difference = TRY(work.fold(work.difference(*above, *below)));
  // A bound that names the variable itself would leave it in the difference, where it no longer
  // has a meaning. Two finite values may still fold into something that isn't finite.
  if (contains_symbol(work, difference, variable) || !is_finite(work, difference)) return std::nullopt;
  return difference;
}

}  // namespace

Result<TermId> integrate_symbol(Workspace& work, TermId term, SymbolId variable) {
  return IntegralRules(work, variable).of(term);
}

Result<CalculusResult<TermId>> integrate_checked(Workspace& work, const request::Integral& asked) {
  const TermId integral = TRY(integrate_symbol(work, asked.term, asked.variable));
  return is_integrate_residual(work, integral) ? not_elementary(integral) : Answer{integral};
}

// The Gaussian comes first because its antiderivative isn't elementary, so the rules can't reach
// it.
Result<CalculusResult<TermId>> definite_integrate_checked(Workspace& work, const request::DefiniteIntegral& asked) {
  if (is_gaussian(work, asked)) return Answer{work.apply(SemanticOperator::Sqrt, {work.constant(Constant::Pi)})};
  const auto value = TRY(from_antiderivative(work, asked));
  return value ? Answer{*value} : not_elementary(residual_definite(work, asked));
}

TermId residual_integrate(const Workspace& work, TermId term, SymbolId variable) {
  return work.apply(SemanticOperator::Integrate, {term, work.symbol(variable)});
}

TermId residual_definite(const Workspace& work, const request::DefiniteIntegral& asked) {
  return work.apply(SemanticOperator::Integrate,
                    {asked.term, work.list({work.symbol(asked.variable), asked.lower, asked.upper})});
}

bool is_integrate_residual(const Workspace& work, TermId term) {
  return work.operands(term, SemanticOperator::Integrate).has_value();
}

}  // namespace morvex_engine::calculus
