/*
 * Computes powers, roots and factorials, exactly for integers and fractions and with the standard
 * library's functions for doubles. `pow` settles the exponents 0, 1 and -1 first, then looks at
 * both operands and branches on their kinds. A fractional exponent takes its root and comes back
 * to `pow` with an integer one; a negative integer exponent comes back with its sign dropped. The
 * exact roots all rest on `Integer::int_nth_root`, whose flag tells whether the root came out
 * even.
 */
#include <cmath>
#include <limits>

#include "morvex-numeric/src/arithmetic/kernel_number.hpp"
#include "morvex-numeric/src/arithmetic/operand.hpp"
#include "morvex-numeric/src/policy/context.hpp"

namespace morvex_numeric::kernel_number {

using morvex_types::DiagnosticCode;

namespace {

// Called with a positive exponent only, since `pow` has dealt with zero and negative ones. A zero
// base is answered before the limit is tested, so 0 to the 20000th is 0, while 1 to the 20000th is
// refused.
Result<NumericValue> integer_power(const Integer& base, const Integer& exponent) {
  if (base.is_zero()) return NumericValue(0);
  if (exponent > Integer::max_exponent) return Diagnostic(DiagnosticCode::ExponentOutOfRange);
  NumericContext context = NumericContext::portable_default();
  return NumericValue(*TRY(Integer::try_pow_u32(base, static_cast<uint32_t>(*exponent.to_u64()), context)));
}

// The limit test also keeps the narrowing to 32 bits lossless.
Result<NumericValue> rational_power(const Rational& base, const Integer& exponent) {
  if (exponent > Integer::max_exponent) return Diagnostic(DiagnosticCode::ExponentOutOfRange);
  return unlift_exact_rat(TRY(Rational::pow_u32(base, static_cast<uint32_t>(*exponent.to_u64()))));
}

// An exact base to the power p/q: the exact q-th root, raised to p.
Result<NumericValue> fractional_power(const NumericValue& base, const Rational& exponent) {
  // An exponent such as 6/1 returns to `pow` as the integer 6.
  if (exponent.is_integer() && exponent.numerator().to_i64()) return pow(base, *exponent.numerator().to_i64());
  const auto index = exponent.denominator().to_u64();
  if (!index) return Diagnostic(DiagnosticCode::UnsupportedOperation);
  if (*index > std::numeric_limits<uint32_t>::max()) return Diagnostic(DiagnosticCode::DomainError);
  const auto power = exponent.numerator().to_i64();
  if (!power) return Diagnostic(DiagnosticCode::UnsupportedOperation);
  const auto q = static_cast<uint32_t>(*index);
  NumericValue root;
  // For (8/27)^(2/3), q is 3, the roots of the parts are 2 and 3, and `pow` squares 2/3 to 4/9.
  // The sign of the power is left to `pow` too: 4^(-1/2) takes the root 2, then 2^-1 gives 1/2.
  if (const auto* integer = base.get_if<Integer>()) {
    root = TRY(integer_rational_root(*integer, q));
  } else {
    // Not an integer means a fraction here, because `pow` refuses doubles before it calls this.
    const auto& rational = *base.get_if<Rational>();
    NumericValue numerator = TRY(integer_rational_root(rational.numerator(), q));
    root = TRY(div(numerator, TRY(integer_rational_root(rational.denominator(), q))));
  }
  return *power == 1 ? Result<NumericValue>(std::move(root)) : pow(root, *power);
}

// The root of a perfect square, or nothing.
Result<std::optional<Integer>> exact_sqrt(const Integer& value) {
  // Nothing instead of a diagnostic, so that `sqrt` can report None.
  if (value.is_negative()) return std::optional<Integer>();
  auto [root, exact] = TRY(Integer::int_nth_root(value, 2));
  return exact ? std::optional<Integer>(std::move(root)) : std::nullopt;
}

// from · (from + 1) · … · to, halves against halves, so that long numbers meet numbers of their own length.
Result<Integer> range_product(uint64_t from, uint64_t to, NumericContext& context) {
  if (to - from < 4) {  // four factors up to 10000 fit into one limb
    uint64_t product = from;
    while (from < to) product *= ++from;
    return Integer(product);
  }
  // For 1 to 10 the halves are 1 to 5 and 6 to 10, each split once more: (6 · 20) · (336 · 90) =
  // 120 · 30240 = 3628800.
  const uint64_t middle = (from + to) / 2;
  const Integer low = TRY(range_product(from, middle, context)), high = TRY(range_product(middle + 1, to, context));
  return Integer::try_mul(low, high, context);
}

Result<NumericValue> integer_factorial(const Integer& value) {
  constexpr int64_t largest = 10000;
  const auto n = value.to_i64();
  if (!n || *n < 0 || *n > largest) return Diagnostic(DiagnosticCode::DomainError);
  NumericContext context = NumericContext::portable_default();
  // 0! runs over 1 to 1. A range of 1 to 0 would wrap in the unsigned `to - from`.
  return NumericValue(TRY(range_product(1, *n == 0 ? 1 : static_cast<uint64_t>(*n), context)));
}

}  // namespace

Result<NumericValue> pow(const NumericValue& base, const NumericValue& exponent) {
  // The exponents 0 and 1 are answered before `look`, so they also work for bases that it refuses,
  // such as complex ones. 0^0 is a domain error.
  if (exponent.is_zero()) {
    if (base.is_zero()) return Diagnostic(DiagnosticCode::DomainError);
    return NumericValue(1);
  }
  if (exponent.is_one()) {
    NumericContext context = NumericContext::portable_default();
    return base.try_clone_in(context);
  }
  if (exponent.is_neg_one()) return div(1, base);

  const Operand x = TRY(look(base)), e = TRY(look(exponent));
  // An exact number and a double are not mixed when the exponent is a double or a fraction: 2 to
  // the 0.5 with an integer base is refused.
  if (e.is_machine()) {
    if (!x.is_machine()) return Diagnostic(DiagnosticCode::UnsupportedOperation);
    return std::pow(x.machine, e.machine);
  }
  if (e.rational) {
    if (x.is_machine()) return Diagnostic(DiagnosticCode::UnsupportedOperation);
    return fractional_power(base, *e.rational);
  }
  if (x.is_machine()) {
    // The exponent must convert without error: 2^53 + 1 has no double of its own and is refused.
    const auto power = e.integer->try_to_f64_exact();
    if (!power) return Diagnostic(DiagnosticCode::ExponentOutOfRange);
    return std::pow(x.machine, *power);
  }
  // 2^-3 becomes 1 / 2^3 = 1/8. The positive power goes through `pow` again and meets the exponent
  // limit there.
  if (e.integer->is_negative()) {
    if (!e.integer->to_i64()) return Diagnostic(DiagnosticCode::UnsupportedOperation);
    return div(1, TRY(pow(base, Integer::neg(*e.integer))));
  }
  return x.integer ? integer_power(*x.integer, *e.integer) : rational_power(*x.rational, *e.integer);
}

// Takes the root of the magnitude and puts the sign back: the third root of -27 is found as 3 and
// returned as -3. A negative value has no real root for an even index.
Result<NumericValue> integer_rational_root(const Integer& value, uint32_t index) {
  if (value.is_negative() && index % 2 == 0) return Diagnostic(DiagnosticCode::UnsupportedOperation);
  NumericContext context = NumericContext::portable_default();
  auto [root, exact] = TRY(Integer::int_nth_root(TRY(Integer::try_abs(value, context)), index));
  if (!exact) return Diagnostic(DiagnosticCode::UnsupportedOperation);
  return NumericValue(Integer::from_mag_sign(Natural(std::move(root).pair()), value.is_negative()));
}

Result<std::optional<NumericValue>> sqrt(const NumericValue& value) {
  using Root = std::optional<NumericValue>;
  const Operand x = TRY(look(value));
  // The comparison is false for NaN, which therefore gives None like a negative number.
  if (x.is_machine()) return x.machine >= 0 ? Root(std::sqrt(x.machine)) : Root();
  // The sign of a fraction sits in its numerator, so a negative one ends here. 9/4 gives the roots
  // 3 and 2, hence 3/2.
  auto numerator = TRY(exact_sqrt(x.integer ? *x.integer : x.rational->numerator()));
  if (!numerator) return Root();
  if (x.integer) return Root(std::move(*numerator));
  auto denominator = TRY(exact_sqrt(x.rational->denominator()));
  if (!denominator) return Root();
  return Root(unlift_exact_rat(TRY(Rational::normalize_pair(std::move(*numerator), std::move(*denominator)))));
}

Result<NumericValue> factorial(const NumericValue& value) {
  const Operand x = TRY(look(value));
  if (x.integer) return integer_factorial(*x.integer);
  // A fraction such as 5/1 counts as the integer 5. A negative fraction is a type mismatch,
  // whereas a negative integer is a domain error.
  if (x.rational && x.rational->is_integer() && !x.rational->is_negative()) {
    return integer_factorial(x.rational->numerator());
  }
  return Diagnostic(DiagnosticCode::TypeMismatch);
}

}  // namespace morvex_numeric::kernel_number
