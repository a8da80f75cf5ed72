/*
 * Prices arithmetic on long numbers from the limbs of its operands and pays through `spend` before
 * the work begins. Fractions in a product are charged like a quotient, and a power with a fraction
 * as exponent pays for the root first and then for its result.
 */
#include "morvex-engine/src/step_meter.hpp"

#include "morvex-engine/src/prices.hpp"
#include "morvex-numeric/src/value/number.hpp"

namespace morvex_engine {

using morvex_numeric::Integer;
using morvex_numeric::NumericValue;
using morvex_numeric::Rational;

bool StepMeter::spend_on_product(const NumericValue& left, const NumericValue& right) const {
  if (left.get_if<Rational>() || right.get_if<Rational>()) return spend_on_quotient(left, right);
  return spend(product_steps(limbs_in(left), limbs_in(right)));
}

// Most of the time goes into the common factors of numerator and denominator.
bool StepMeter::spend_on_quotient(const NumericValue& left, const NumericValue& right) const {
  const uint64_t a = limbs_in(left), b = limbs_in(right);
  return spend(gcd_steps(a, b) + pass_steps(a + b));
}

// For a fraction as exponent the root comes first.
bool StepMeter::spend_on_power(const NumericValue& base, const NumericValue& exponent) const {
  uint64_t bits = 0;
  if (const auto* integer = base.get_if<Integer>()) bits = integer->bits();
  if (const auto* fraction = base.get_if<Rational>())
    bits = fraction->numerator().bits() + fraction->denominator().bits();
  int64_t power = exponent.as_exact_integer().value_or(0);
  if (const auto* fraction = exponent.get_if<Rational>(); fraction && !fraction->is_integer()) {
    const uint64_t limbs = limbs_in(base);
    if (!spend(root_steps(limbs) + (base.get_if<Rational>() ? gcd_steps(limbs, limbs) / 16 : 0))) return false;
    // The q-th root has a q-th of the bits. A base of 3000 bits to the power 2/3 goes on with 1000
    // bits and the power 2, so `result` is 1 + 2000 / 64 = 32 limbs.
    bits /= fraction->denominator().to_u64().value_or(UINT64_MAX);
    power = fraction->numerator().to_i64().value_or(0);
  }
  // Past this test `power` can't be the smallest int64_t, whose negation below would overflow.
  if (power < -int64_t{Integer::max_exponent} || power > int64_t{Integer::max_exponent}) return true;  // refused anyway
  const uint64_t result = 1 + bits * static_cast<uint64_t>(power < 0 ? -power : power) / 64;
  return spend(product_steps(result, result));
}

}  // namespace morvex_engine
