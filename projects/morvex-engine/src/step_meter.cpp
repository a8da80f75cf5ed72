#include "morvex-engine/src/step_meter.hpp"

#include <algorithm>
#include <cmath>

#include "morvex-numeric/src/value/number.hpp"

namespace morvex_engine {

using morvex_numeric::Integer;
using morvex_numeric::NumericValue;
using morvex_numeric::Rational;

namespace {

// The length of an exact number; others have a fixed size.
double limbs(const NumericValue& number) {
  uint64_t bits = 0;
  if (const auto* integer = number.get_if<Integer>()) bits = integer->bits();
  if (const auto* fraction = number.get_if<Rational>()) {
    bits = fraction->numerator().bits() + fraction->denominator().bits();
  }
  return static_cast<double>(bits) / 64;
}

constexpr double short_number = 100;

// Multiplying numbers of so many limbs takes about as long as this many instructions.
bool spend_on_limbs(StepMeter meter, double longer, double shorter) {
  return longer <= short_number || meter.spend(static_cast<uint64_t>(longer * std::sqrt(shorter) / 8));
}

}  // namespace

bool StepMeter::spend_on_product(const NumericValue& left, const NumericValue& right) const {
  if (left.get_if<Rational>() || right.get_if<Rational>()) return spend_on_quotient(left, right);
  const auto [shorter, longer] = std::minmax({limbs(left), limbs(right)});
  return spend_on_limbs(*this, longer, shorter);
}

// Most of the time goes into the common factors of numerator and denominator.
bool StepMeter::spend_on_quotient(const NumericValue& left, const NumericValue& right) const {
  const auto [shorter, longer] = std::minmax({limbs(left), limbs(right)});
  return longer <= short_number || spend(static_cast<uint64_t>(longer * std::max(shorter, 1.0) / 25));
}

bool StepMeter::spend_on_power(const NumericValue& base, const NumericValue& exponent) const {
  const int64_t power = exponent.as_exact_integer().value_or(0);
  if (power < -int64_t{Integer::max_exponent} || power > int64_t{Integer::max_exponent}) return true;  // refused anyway
  const double result = limbs(base) * std::fabs(static_cast<double>(power));
  return spend_on_limbs(*this, result, result);
}

}  // namespace morvex_engine
