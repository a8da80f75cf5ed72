/*
 * Finds limits in two ways, depending on where the variable goes. Toward an infinity, Degrees
 * reduces the term to its leading power and coefficient, which alone settle the answer. At a
 * finite point, FiniteLimit tries known limits, then substitution, then one step of L'Hôpital's
 * rule for 0/0, then the sign beside a pole for a one-sided limit. A limit that isn't found is no
 * error of the Result: the answer then holds the Limit form of the question with a diagnostic.
 */
#include "morvex-engine/src/domains/calculus/limit.hpp"

#include <algorithm>
#include <unordered_map>

#include "base/src/stack_guard.hpp"
#include "morvex-engine/src/diagnostics.hpp"
#include "morvex-engine/src/domains/calculus/derivative.hpp"
#include "morvex-engine/src/runtime/limits.hpp"
#include "morvex-engine/src/terms/outcome.hpp"
#include "morvex-numeric/src/arithmetic/kernel_number.hpp"

namespace morvex_engine::calculus {
namespace {

using Answer = CalculusResult<TermId>;
namespace kernel_number = morvex_numeric::kernel_number;

// Derivatives of a denominator that are looked at to tell its sign beside a zero.
constexpr int max_zero_order = 8;

Answer echo(const Workspace& work, const request::Limit& asked, DiagnosticCode code) {
  return {limit_form(work, asked), {}, Diagnostic(code)};
}

// ---- At infinity

// The term is coefficient * x^degree and something of lower degree. The coefficient is a number, and may be 0.
struct Leading {
  // Negative for a term that dies away: x^-2 has -2. If the highest powers cancel, the degree
  // stays and the coefficient becomes 0: (x + 1) + (-1) x gives degree 1 and coefficient 0. The
  // statement above still holds then, but the true degree is lower and not known.
  int64_t degree;
  TermId coefficient;
};

class Degrees {
 public:
  Degrees(Workspace& work, SymbolId variable) : work_(work), variable_(variable) {}

  // Nothing means that the term isn't a sum or product of numbers and integer powers of the
  // variable, as far as the rules here can tell. The results are kept by term, so a shared part is
  // worked out once.
  Maybe<Leading> polynomial_degree_leading(TermId term) {
    if (work_.number_of(term)) return Leading{0, term};
    if (work_.is_var_symbol(term, variable_)) return Leading{1, work_.integer(1)};
    if (const auto known = known_.find(term); known != known_.end()) return known->second;
    if (StackGuard::low()) return budget_exceeded();
    TRY(work_.spend(work_.terms().children(term).size()));
    const auto leading = TRY(of_application(term));
    if (leading) known_.emplace(term, *leading);  // without one the whole term has none
    return leading;
  }

 private:
  Maybe<Leading> of_application(TermId term) {
    if (const auto summands = work_.operands(term, SemanticOperator::Add)) return of_sum(*summands);
    if (const auto factors = work_.operands(term, SemanticOperator::Multiply)) return of_product(*factors);
    const Children parts = work_.terms().children(term);
    // Differences and quotients are turned into sums and products, so that only two rules have to
    // combine degrees.
    if (work_.operands(term, SemanticOperator::Subtract, 2)) return of_sum({parts[0], work_.negative(parts[1])});
    if (work_.operands(term, SemanticOperator::Divide, 2)) return of_product({parts[0], work_.power(parts[1], -1)});
    // The base must be the variable itself: (x + 1)^2 isn't expanded and has no leading power
    // here.
    if (!work_.operands(term, SemanticOperator::Power, 2) || !work_.is_var_symbol(parts[0], variable_))
      return std::nullopt;
    const auto degree = work_.int_exp(parts[1]);
    return degree ? std::optional(Leading{*degree, work_.integer(1)}) : std::nullopt;
  }

  Maybe<Leading> of_sum(Children summands) {
    std::optional<Leading> sum;
    for (TermId summand : summands) {
      const auto next = TRY(polynomial_degree_leading(summand));
      if (!next) return std::nullopt;
      // A higher degree replaces what was found, an equal one adds its coefficient, and a lower
      // one is dropped. For 3 x^2 + x + 2 x^2 this goes from (2, 3) past x to (2, 5).
      if (!sum || next->degree > sum->degree) {
        sum = next;
      } else if (next->degree == sum->degree && !TRY(combine(kernel_number::add, *sum, *next))) {
        return std::nullopt;
      }
    }
    return sum;
  }

  Maybe<Leading> of_product(Children factors) {
    Leading product{0, work_.integer(1)};
    for (TermId factor : factors) {
      const auto next = TRY(polynomial_degree_leading(factor));
      // Degrees add and coefficients multiply: x^3 times 5 x^-1 gives degree 2 and coefficient 5.
      // If the degree would overflow there is no answer, rather than a wrapped one.
      if (!next || __builtin_add_overflow(product.degree, next->degree, &product.degree) ||
          !TRY(combine(kernel_number::mul, product, *next))) {
        return std::nullopt;
      }
    }
    return product;
  }

  // False when the kernel doesn't take the two coefficients.
  Result<bool> combine(decltype(kernel_number::add) kernel, Leading& into, const Leading& other) {
    // Both pointers are used unchecked, which relies on the coefficient of every Leading being a
    // number.
    const NumericValue &left = *work_.number_of(into.coefficient), &right = *work_.number_of(other.coefficient);
    // The cost is charged before the kernel runs, for a sum as for a product, since the numbers
    // can be large.
    if (!spend_on_product(work_.session(), left, right)) return budget_exceeded();
    auto value = unless_refused(kernel(left, right));
    if (value) into.coefficient = work_.number(*std::move(value));
    return value.has_value();
  }

  Workspace& work_;
  const SymbolId variable_;
  std::unordered_map<TermId, Leading> known_;
};

// ---- At a finite point

struct Ratio {
  TermId numerator, denominator;
};

// Finds the two sides of a quotient however it is written: (x^2 - 1) (x - 1)^-1 gives x^2 - 1 over
// x - 1, with the reciprocal on either side.
std::optional<Ratio> split_quotient(const Workspace& work, TermId term) {
  const Children parts = work.terms().children(term);
  if (work.operands(term, SemanticOperator::Divide, 2)) return {{parts[0], parts[1]}};
  if (!work.operands(term, SemanticOperator::Multiply, 2)) return std::nullopt;
  if (const auto base = work.reciprocal_base(parts[1])) return {{parts[0], *base}};
  if (const auto base = work.reciprocal_base(parts[0])) return {{parts[1], *base}};
  return std::nullopt;
}

// An exponent that isn't an integer counts as 0 here, and so doesn't match.
bool is_negative_power_of_zero(const Workspace& work, TermId term) {
  const auto parts = work.operands(term, SemanticOperator::Power, 2);
  return parts && work.is_zero_term((*parts)[0]) && work.int_exp((*parts)[1]).value_or(0) < 0;
}

// At its top: a number divided by 0, or what comes of 0/0.
bool is_singular_or_indeterminate(const Workspace& work, TermId value) {
  const Children parts = work.terms().children(value);
  if (work.operands(value, SemanticOperator::Divide, 2)) return work.number_of(parts[0]) && work.is_zero_term(parts[1]);
  if (work.operands(value, SemanticOperator::Multiply)) {
    return std::ranges::any_of(parts, [&](TermId factor) { return work.is_zero_term(factor); }) &&
           std::ranges::any_of(parts, [&](TermId factor) { return is_negative_power_of_zero(work, factor); });
  }
  return work.operands(value, SemanticOperator::Indeterminate) || is_negative_power_of_zero(work, value);
}

class FiniteLimit {
 public:
  FiniteLimit(Workspace& work, const request::Limit& asked, TermId point)
      : work_(work), asked_(asked), variable_(asked.variable), point_(point) {}

  // The order matters. Known limits come first because substitution would only find 0/0 in them,
  // and substitution needs a continuous term, since a value at the point says nothing about the
  // limit otherwise.
  Result<Answer> find() {
    const TermId term = asked_.term;
    if (const auto known = known_limit(term)) return Answer{*known};
    if (TRY(is_regular(term, Regularity::Continuous))) {
      const TermId found = TRY(value(term));
      if (is_answer(found)) return Answer{found};
    }
    const auto quotient = split_quotient(work_, term);
    // L'Hôpital's rule holds only for 0/0 with sides that can be differentiated, so both must be
    // smooth at the point and 0 there.
    if (quotient && TRY(vanishes_smoothly(quotient->numerator)) && TRY(vanishes_smoothly(quotient->denominator))) {
      const auto found = TRY(lhopital_step(quotient->numerator, quotient->denominator));
      return found ? Answer{*found} : echo(work_, asked_, DiagnosticCode::LimitDoesNotExist);
    }
    if (const auto infinite = TRY(try_onesided_simple_pole(term))) return Answer{*infinite};
    // Chooses the diagnostic: a term that substitution turns into a division by 0, such as 1/x at
    // 0 from both sides, has no limit, while anything else is merely not supported.
    const bool is_singular = !work_.is_open(term) && is_singular_or_indeterminate(work_, TRY(value(term)));
    return echo(work_, asked_, is_singular ? DiagnosticCode::LimitDoesNotExist : DiagnosticCode::UnsupportedOperation);
  }

 private:
  bool is_variable(TermId term) const { return work_.is_var_symbol(term, variable_); }
  bool is_exact_one(TermId term) const { return work_.int_exp(term) == 1; }
  bool is_sin_of_var(TermId term) const { return work_.is_function_of(term, ElementaryFunction::Sin, variable_); }
  bool is_reciprocal_var(TermId term) const {
    if (const auto base = work_.reciprocal_base(term)) return is_variable(*base);
    const auto parts = work_.operands(term, SemanticOperator::Divide, 2);
    return parts && is_exact_one((*parts)[0]) && is_variable((*parts)[1]);
  }
  // The variable must be gone from an answer. It could come back in through a point that names it.
  bool is_answer(TermId found) const { return is_finite(work_, found) && !contains_symbol(work_, found, variable_); }

  TermId at_point(TermId term) const { return replace_symbol(work_, term, variable_, point_); }
  Result<TermId> value(TermId term) { return value_at(work_, term, variable_, point_); }
  Result<bool> is_regular(TermId term, Regularity need) {
    return is_regular_at(work_, term, {{variable_, point_}}, need);
  }
  Result<bool> vanishes_smoothly(TermId term) {
    return TRY(is_regular(term, Regularity::Smooth)) && work_.is_zero_term(TRY(value(term)));
  }

  // Sin[x]/x and (1 + x)^(1/x) at 0.
  std::optional<TermId> known_limit(TermId term) const {
    // All the patterns have two operands, and the size test also covers the indexing of parts
    // below.
    const Children parts = work_.terms().children(term);
    if (!work_.is_zero_term(point_) || parts.size() != 2) return std::nullopt;
    if (work_.operands(term, SemanticOperator::Divide) && is_sin_of_var(parts[0]) && is_variable(parts[1]))
      return work_.integer(1);
    const auto sum = work_.operands(term, SemanticOperator::Power) ? work_.operands(parts[0], SemanticOperator::Add, 2)
                                                                   : std::nullopt;
    // Both orders of the operands are tried, so x^-1 Sin[x] and (x + 1)^(1/x) are found too.
    for (size_t first : {0, 1}) {
      if (work_.operands(term, SemanticOperator::Multiply) && is_sin_of_var(parts[first]) &&
          is_reciprocal_var(parts[1 - first])) {
        return work_.integer(1);
      }
      if (sum && is_exact_one((*sum)[first]) && is_variable((*sum)[1 - first]) && is_reciprocal_var(parts[1])) {
        return work_.constant(Constant::E);
      }
    }
    return std::nullopt;
  }

  // One step only. For (x^2 - 1) / (x - 1) at 1 the derivatives are 2 x and 1, and the answer is
  // 2.
  Maybe<TermId> lhopital_step(TermId numerator, TermId denominator) {
    const TermId above = TRY(differentiate_symbol(work_, numerator, variable_));
    const TermId below = TRY(differentiate_symbol(work_, denominator, variable_));
    // The derivative below must have a known sign other than 0 at the point, or the new quotient
    // would have no value there either.
    if (work_.is_open(above) || work_.is_open(below) || TRY(sign_of(work_, at_point(below))).value_or(0) == 0)
      return std::nullopt;
    const TermId found = TRY(value(work_.times({above, work_.power(below, -1)})));
    return is_answer(found) ? std::optional(found) : std::nullopt;
  }

  // For Divide[1, x] at 0 from below, the numerator has the sign 1 and the denominator -1 on that
  // side, so the answer is minus infinity.
  Maybe<TermId> try_onesided_simple_pole(TermId term) {
    // From both sides there is no single sign to give, as the two sides may differ.
    if (asked_.direction == LimitDirection::TwoSided) return std::nullopt;
    const auto base = work_.reciprocal_base(term);
    if (!base && !work_.operands(term, SemanticOperator::Divide, 2)) return std::nullopt;
    const TermId numerator = base ? work_.integer(1) : work_.terms().children(term)[0];
    const TermId denominator = base ? *base : work_.terms().children(term)[1];
    // The numerator must come to a number and the denominator to 0. If the numerator is 0 as well,
    // its sign of 0 makes the product below 0, and nothing is claimed.
    if (!TRY(is_regular(numerator, Regularity::Continuous)) || !work_.number_of(TRY(value(numerator))) ||
        !TRY(vanishes_smoothly(denominator))) {
      return std::nullopt;
    }
    const int above = TRY(sign_of(work_, at_point(numerator))).value_or(0);
    const int sign = above * TRY(sign_beside_zero(denominator));
    if (sign == 0) return std::nullopt;
    return infinity_term(work_, sign > 0 ? Infinite::Positive : Infinite::Negative);
  }

  // On the side that is asked for; 0 when it can't be told.
  Result<int> sign_beside_zero(TermId term) {
    for (int order = 1; order <= max_zero_order; ++order) {
      // The first derivative that isn't 0 at the point decides. For x^2 at 0 the first is 2 x,
      // which is 0 there, and the second is 2, so the sign is positive. From the second round on
      // the term is collected before it is differentiated again.
      term = TRY(differentiate_symbol(work_, order == 1 ? term : TRY(collected(work_, term)), variable_));
      if (work_.is_open(term)) return 0;
      // With a parameter in it, it may have either sign.
      if (work_.any_part(TRY(value(term)), [&](TermId part) { return work_.terms().symbol(part).has_value(); }))
        return 0;
      const auto sign = TRY(sign_of(work_, at_point(term)));
      // An unknown sign ends the search: later derivatives count only if this one is known to be
      // 0.
      if (!sign) return 0;
      // Below the point the distance is negative, so an odd order turns the sign and an even one
      // keeps it: x is negative there, x^2 positive.
      if (*sign != 0) return asked_.direction == LimitDirection::FromBelow && order % 2 == 1 ? -*sign : *sign;
    }
    return 0;
  }

  Workspace& work_;
  // Held by reference, so the request must outlive this object.
  const request::Limit& asked_;
  const SymbolId variable_;
  const TermId point_;
};

// Not for a finite point, which would come out as negative; callers rule it out first.
Infinite side_of(const LimitPoint& point) {
  return std::holds_alternative<PositiveInfinity>(point) ? Infinite::Positive : Infinite::Negative;
}

}  // namespace

Result<CalculusResult<TermId>> limit_checked(Workspace& work, const request::Limit& asked) {
  const auto* point = std::get_if<FinitePoint>(&asked.point);
  // A point given as a term may still be an infinity, and is then treated like the other two
  // forms.
  const auto infinite = point ? TRY(infinity_of(work, point->term)) : side_of(asked.point);
  if (infinite) return limit_infinity(work, asked.term, asked.variable, *infinite);
  return FiniteLimit(work, asked, point->term).find();
}

// Degree 0 leaves the coefficient and a negative degree leaves 0. A positive degree needs the sign
// of the coefficient; if that is 0 or unknown, the question is echoed as unsupported.
Result<CalculusResult<TermId>> limit_infinity(Workspace& work, TermId term, SymbolId variable, Infinite toward) {
  const auto leading = TRY(Degrees(work, variable).polynomial_degree_leading(term));
  if (leading && is_finite(work, leading->coefficient)) {
    if (leading->degree <= 0) return Answer{leading->degree == 0 ? leading->coefficient : work.integer(0)};
    if (const int sign = TRY(sign_of(work, leading->coefficient)).value_or(0)) {
      // Odd powers are negative toward minus infinity. For -2 x^3 the sign is negative and turns,
      // so the limit there is plus infinity.
      const bool turns = toward == Infinite::Negative && leading->degree % 2 == 1;
      return Answer{infinity_term(work, (sign > 0) != turns ? Infinite::Positive : Infinite::Negative)};
    }
  }
  const LimitPoint point = toward == Infinite::Positive ? LimitPoint(PositiveInfinity{}) : NegativeInfinity{};
  return echo(work, {term, variable, point}, DiagnosticCode::UnsupportedOperation);
}

TermId limit_form(const Workspace& work, const request::Limit& asked) {
  const auto* finite = std::get_if<FinitePoint>(&asked.point);
  const TermId point = finite ? finite->term : infinity_term(work, side_of(asked.point));
  const TermId where = work.list({work.symbol(asked.variable), point});
  // An infinity can be approached from one side only, so a direction is written out for a finite
  // point alone.
  if (!finite || asked.direction == LimitDirection::TwoSided)
    return work.apply(SemanticOperator::Limit, {asked.term, where});
  const TermId side = work.symbol(asked.direction == LimitDirection::FromBelow ? "FromBelow" : "FromAbove");
  return work.apply(SemanticOperator::Limit, {asked.term, where, side});
}

}  // namespace morvex_engine::calculus
