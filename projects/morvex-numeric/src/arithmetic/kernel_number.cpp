/*
 * Computes with numbers of mixed kinds: integers, fractions, doubles, decimals and complex
 * numbers. `add` and `mul` try short exact operands first, then long integers under a numeric
 * context, then complex numbers, and leave the other pairs to `combine`, which chooses between
 * machine and exact arithmetic. Exact fractions leave through `unlift_exact_rat`. Operations that
 * can fail pass a diagnostic up through TRY, while `neg` and `abs` return a plain value and
 * `compare` an empty optional where there is no order.
 */
#include "morvex-numeric/src/arithmetic/kernel_number.hpp"

#include <cmath>
#include <functional>

#include "morvex-numeric/src/arithmetic/operand.hpp"
#include "morvex-numeric/src/policy/context.hpp"
#include "morvex-numeric/src/value/complex.hpp"

namespace morvex_numeric::kernel_number {

using morvex_types::DiagnosticCode;

namespace {

// Neither of them, nor their sum or product, needs a heap.
bool both_short(const Integer* a, const Integer* b) { return a && b && a->one_limb() && b->one_limb(); }
// A null pointer, which get_if gives for another kind, counts as not short, so callers needn't
// check the kinds first.
bool both_short(const Rational* a, const Rational* b) { return a && b && a->is_short() && b->is_short(); }

// A pair of operands that aren't both integers. `plain` computes short fractions, `fallible` all others.
template <class Plain, class Fallible, class Machine>
Result<NumericValue> combine(const Operand& a, const Operand& b, Plain plain, Fallible fallible, Machine machine) {
  // One machine operand makes the whole calculation a machine one. If the other can't be turned
  // into a double, its diagnostic ends the call.
  if (a.is_machine() || b.is_machine()) {
    const double left = TRY(a.to_f64()), right = TRY(b.to_f64());
    return machine(left, right);
  }
  if (a.is_short() && b.is_short()) {
    // An integer becomes a fraction so that `plain` sees one type. The operands are only pointed
    // to, hence the clones.
    const auto copy = [](const Operand& x) { return x.integer ? Rational(x.integer->clone()) : x.rational->clone(); };
    return unlift_exact_rat(plain(copy(a), copy(b)));
  }
  // Long operands can exceed limits, so one context accompanies both conversions and the operation
  // itself.
  NumericContext context = NumericContext::portable_default();
  const Rational left = TRY(a.to_rational(context)), right = TRY(b.to_rational(context));
  return unlift_exact_rat(TRY(fallible(left, right, context)));
}

}  // namespace

// Gives a double, an integer or a fraction of its own. The operand holds exact numbers by pointer,
// so these are copied, and the copy can fail.
Result<Lifted> lift(const NumericValue& value) {
  const Operand operand = TRY(look(value));
  if (operand.is_machine()) return Lifted(operand.machine);
  NumericContext context = NumericContext::portable_default();
  if (operand.integer) return Lifted(TRY(operand.integer->try_clone_in(context)));
  return Lifted(TRY(operand.rational->try_clone_in(context)));
}

NumericValue unlift_exact_rat(Rational&& value) { return NumericValue::from_rational_normalized(std::move(value)); }

Result<double> to_f64(const Lifted& value) {
  // At most one of the two pointers is set. The double is fetched only when it is the one held,
  // because std::get throws otherwise; the 0 merely fills the field.
  return Operand{std::get_if<Integer>(&value), std::get_if<Rational>(&value),
                 std::holds_alternative<double>(value) ? std::get<double>(value) : 0}
      .to_f64();
}

namespace {

// Without an imaginary part it is the real number.
NumericValue real_if_it_is(Complex value) {
  // Only a double counts here, and -0.0 equals 0 as well; a decimal part keeps the number complex.
  // (1 + 2i) + (3 - 2i) thus comes out as the real number 4.
  const auto* im = std::get_if<double>(&value.im());
  return im && *im == 0 ? NumericValue::from_real(clone(value.re())) : NumericValue(std::move(value));
}

// A fraction beside a complex number is refused: 1/2 + I would lose its exactness.
Result<NumericValue> add_to_complex(const Complex& value, const NumericValue& other) {
  if (const auto* complex = other.get_if<Complex>()) return real_if_it_is(TRY(Complex::add(value, *complex)));
  const double real = TRY(TRY(look(other)).to_f64());
  // The real number is given the branch of `value`, so both sides of the sum agree on it.
  return real_if_it_is(TRY(Complex::add(value, TRY(Complex::try_new(real, 0.0, value.branch())))));
}

Result<NumericValue> mul_by_complex(const Complex& value, const NumericValue& other) {
  if (const auto* complex = other.get_if<Complex>()) return real_if_it_is(TRY(Complex::mul(value, *complex)));
  // Scaling runs before the test for zero, so a factor or a part that it refuses is still an error
  // when multiplied by zero. A double zero isn't cut short: 0.0 * (1 + 2i) gets the imaginary part
  // 0.0 and becomes the real 0.0.
  Complex scaled = TRY(scale_complex(value, other));
  if (other.is_zero() && !other.get_if<double>()) return 0;
  return real_if_it_is(std::move(scaled));
}

}  // namespace

Result<NumericValue> add(const NumericValue& a, const NumericValue& b) {
  const auto *x = a.get_if<Integer>(), *y = b.get_if<Integer>();
  // Short operands skip the context altogether, which makes this the cheapest way through.
  if (both_short(x, y)) return Integer::add(*x, *y);
  const auto *p = a.get_if<Rational>(), *q = b.get_if<Rational>();
  if (both_short(p, q)) return unlift_exact_rat(Rational::add(*p, *q));
  // Both are integers and at least one is long, so the sum is made under a context and may be
  // refused.
  if (x && y) {
    NumericContext context = NumericContext::portable_default();
    return TRY(Integer::try_add(*x, *y, context));
  }
  const auto *a_complex = a.get_if<Complex>(), *b_complex = b.get_if<Complex>();
  // Beside a fraction neither of these two lines applies, and the pair goes on to `look`. Since
  // the order of a sum doesn't matter, one helper serves both sides.
  if (a_complex && !q) return add_to_complex(*a_complex, b);
  if (b_complex && !p) return add_to_complex(*b_complex, a);
  const Operand left = TRY(look(a)), right = TRY(look(b));
  return combine(left, right, Rational::add, Rational::try_add, std::plus<double>());
}

Result<NumericValue> mul(const NumericValue& a, const NumericValue& b) {
  const auto *x = a.get_if<Integer>(), *y = b.get_if<Integer>();
  if (both_short(x, y)) return Integer::mul(*x, *y);
  const auto *p = a.get_if<Rational>(), *q = b.get_if<Rational>();
  if (both_short(p, q)) return unlift_exact_rat(Rational::mul(*p, *q));
  if (x && y) {
    NumericContext context = NumericContext::portable_default();
    return TRY(Integer::try_mul(*x, *y, context));
  }
  const auto *a_complex = a.get_if<Complex>(), *b_complex = b.get_if<Complex>();
  // Unlike in `add`, a fraction takes this way too, so its refusal comes from `scale_complex` with
  // the details set there.
  if (a_complex) return mul_by_complex(*a_complex, b);
  if (b_complex) return mul_by_complex(*b_complex, a);
  const Operand left = TRY(look(a)), right = TRY(look(b));
  return combine(left, right, Rational::mul, Rational::try_mul, std::multiplies<double>());
}

Result<NumericValue> div(const NumericValue& a, const NumericValue& b) {
  // Tested before the kinds are told apart, so everything below, including the unchecked short
  // quotient, can rely on a divisor that isn't zero.
  if (b.is_zero()) return Diagnostic(DiagnosticCode::DivideByZero);
  const Operand left = TRY(look(a)), right = TRY(look(b));
  // Two integers give an exact quotient, not a truncated one: 7 / 2 stays 7/2.
  if (left.integer && right.integer) {
    if (both_short(left.integer, right.integer)) {
      return unlift_exact_rat(TRY(Rational::normalize_pair(left.integer->clone(), right.integer->clone())));
    }
    NumericContext context = NumericContext::portable_default();
    Integer numerator = TRY(left.integer->try_clone_in(context));
    Integer denominator = TRY(right.integer->try_clone_in(context));
    return unlift_exact_rat(TRY(Rational::normalize_pair(std::move(numerator), std::move(denominator))));
  }
  // The result is taken without a check: the divisor isn't zero, and `combine` calls this for
  // short operands only.
  const auto short_quotient = [](const Rational& x, const Rational& y) { return *Rational::try_div(x, y); };
  return combine(left, right, short_quotient, Rational::try_div_ctx, std::divides<double>());
}

namespace {

// The double near a part, with its sign turned. A decimal that has none turns its own.
Real negated(const Real& part) {
  const auto* decimal = std::get_if<Decimal>(&part);
  if (!decimal) return -std::get<double>(part);
  if (const auto rounded = decimal->to_f64_round_nearest_even()) return -*rounded;
  return Decimal::neg(*decimal);
}

// std::hypot needs doubles, so a decimal outside their range becomes infinity or 0 here instead of
// an error.
double magnitude(const Real& part) {
  const auto* decimal = std::get_if<Decimal>(&part);
  if (!decimal) return std::fabs(std::get<double>(part));
  // Without a double near it: too large, or below the normal ones.
  return std::fabs(decimal->to_f64_round_nearest_even().value_or(decimal->exponent() > 0 ? HUGE_VAL : 0.0));
}

}  // namespace

NumericValue neg(const NumericValue& value) {
  if (const auto* integer = value.get_if<Integer>()) return Integer::neg(*integer);
  if (const auto* rational = value.get_if<Rational>()) return unlift_exact_rat(Rational::neg(*rational));
  if (const auto* machine = value.get_if<double>()) return -*machine;
  if (const auto* decimal = value.get_if<Decimal>()) return NumericValue::from_real(negated(decimal->clone()));
  if (const auto* complex = value.get_if<Complex>()) {
    return value_or_exhausted(Complex::try_new(negated(complex->re()), negated(complex->im()), complex->branch()));
  }
  // Any kind not handled above comes back unchanged.
  return value.clone();
}

NumericValue abs(const NumericValue& value) {
  if (const auto* integer = value.get_if<Integer>()) return Integer::abs(*integer);
  if (const auto* rational = value.get_if<Rational>()) return unlift_exact_rat(Rational::abs(*rational));
  if (const auto* machine = value.get_if<double>()) return std::fabs(*machine);
  // A decimal that isn't negative is negated twice rather than cloned. Negation turns it into a
  // double where there is one near, so both signs give the same kind of result.
  if (const auto* decimal = value.get_if<Decimal>())
    return decimal->sign() == Sign::Negative ? neg(value) : neg(neg(value));
  // The result is a double: 3 + 4i gives 5.0.
  if (const auto* complex = value.get_if<Complex>())
    return std::hypot(magnitude(complex->re()), magnitude(complex->im()));
  return value.clone();
}

// Two exact numbers are compared exactly; with any other pair both sides are rounded to doubles.
// Two different long integers may therefore both equal the same double, so equality doesn't carry
// over from one pair to the next among mixed kinds. Empty means that there is no order.
std::optional<std::strong_ordering> compare(const NumericValue& a, const NumericValue& b) {
  const auto left = look(a), right = look(b);
  if (!left || !right) return {};
  if (left->integer && right->integer) return *left->integer <=> *right->integer;
  if (left->rational && right->rational) return *left->rational <=> *right->rational;
  // The integer is lifted to a fraction, since rounding could make two close numbers equal.
  if (left->integer && right->rational) return Rational(left->integer->clone()) <=> *right->rational;
  if (left->rational && right->integer) return *left->rational <=> Rational(right->integer->clone());
  const auto x = left->to_f64_rounded(), y = right->to_f64_rounded();
  // NaN has to be caught here: it is neither less nor greater, so the last line would call it
  // equal.
  if (!x || !y || std::isnan(*x) || std::isnan(*y)) return {};
  return *x < *y ? std::strong_ordering::less : *x > *y ? std::strong_ordering::greater : std::strong_ordering::equal;
}

// Rounds an exact number instead of insisting on an exact double; empty if `look` refuses the
// value or no rounded double exists.
std::optional<double> to_f64_lossy(const NumericValue& value) {
  const auto operand = look(value);
  return operand ? operand->to_f64_rounded() : std::nullopt;
}

// Multiplies both parts by a real factor and keeps the branch: 2 * (1.5 - 2i) is 3 - 4i. The
// scalar is checked first, then the parts, which must both be doubles. Each refusal made here
// names the domain and the operation.
Result<Complex> scale_complex(const Complex& value, const NumericValue& scalar) {
  const auto refused = [](DiagnosticCode code) {
    return Diagnostic(code).detail("domain", "numeric").detail("operation", "complex_scale");
  };
  const auto operand = look(scalar);
  // Only the code of the inner diagnostic is kept; its own details are replaced by the ones above.
  if (!operand) return refused(operand.error().code());
  const auto factor = operand->to_f64();
  if (!factor) return refused(DiagnosticCode::PromotionFailed);
  const auto *re = std::get_if<double>(&value.re()), *im = std::get_if<double>(&value.im());
  if (!re || !im) return refused(DiagnosticCode::UnsupportedOperation);
  return Complex::try_new(*re * *factor, *factor * *im, value.branch());
}

}  // namespace morvex_numeric::kernel_number
