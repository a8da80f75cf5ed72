/*
 * Takes numbers apart and rounds them, with none for kinds that an operation doesn't cover. The
 * three rounding functions share one routine that differs only by direction, and fractions are
 * rounded in integer arithmetic, so size costs them no digits. Whole doubles that come out of
 * rounding or out of a complex number become integers where they fit.
 */
#include "morvex-engine/src/terms/number_parts.hpp"

#include <cmath>

#include "morvex-engine/src/runtime/limits.hpp"
#include "morvex-numeric/src/value/complex.hpp"

namespace morvex_engine {

using morvex_numeric::Complex;
using morvex_numeric::Decimal;
using morvex_numeric::Integer;
using morvex_numeric::Rational;
using morvex_numeric::Real;

namespace {

// A whole double of 64 bits becomes an integer.
NumericValue from_machine(double value) {
  // The upper limit is excluded because 2^63 is one more than the largest int64_t, while -2^63
  // still fits. Larger values and infinities fail the range test and NaN fails the comparison with
  // itself, so they stay doubles and the cast is always defined.
  constexpr double limit = 0x1p63;
  if (value == std::trunc(value) && value >= -limit && value < limit) return static_cast<int64_t>(value);
  return value;
}

enum class Direction { Down, Up, Nearest };

// Division cuts towards zero, so the only question is whether to go one further away from it. For
// -7/2 the quotient is -3 with remainder -1: Down gives -4 and Up stays at -3.
Integer rounded(const Rational& fraction, Direction direction) {
  auto [quotient, remainder] =
      morvex_numeric::value_or_exhausted(Integer::div_rem_trunc(fraction.numerator(), fraction.denominator()));
  const bool negative = fraction.is_negative();
  bool away_from_zero = direction == Direction::Down ? negative : !negative;
  if (direction == Direction::Nearest) {
    // Twice the remainder against the denominator tells which side of the half it is on, and a tie
    // goes to the even neighbour: 5/2 stays at 2, 7/2 becomes 4.
    const auto half = Integer::mul(2, Integer::abs(remainder)) <=> fraction.denominator();
    away_from_zero = half > 0 || (half == 0 && quotient.is_odd());
  }
  if (remainder.is_zero() || !away_from_zero) return std::move(quotient);
  return Integer::add(quotient, negative ? -1 : 1);
}

std::optional<NumericValue> round(const NumericValue& number, Direction direction) {
  if (const Integer* integer = number.get_if<Integer>()) return integer->clone();
  if (const Rational* fraction = number.get_if<Rational>()) return rounded(*fraction, direction);
  const double* machine = number.get_if<double>();
  // Infinities and NaN have no rounded value, and neither have decimals and complex numbers, which
  // hold no double here.
  if (!machine || !std::isfinite(*machine)) return std::nullopt;
  switch (direction) {
    case Direction::Down:
      return from_machine(std::floor(*machine));
    case Direction::Up:
      return from_machine(std::ceil(*machine));
    case Direction::Nearest:
      // Follows the rounding mode of the process; in the default one ties go to even, as for
      // fractions, so 2.5 gives 2.
      return from_machine(std::nearbyint(*machine));
  }
  return std::nullopt;
}

bool is_real(const NumericValue& number) {
  return number.get_if<Integer>() || number.get_if<Rational>() || number.get_if<double>() || number.get_if<Decimal>();
}

// A part that is the double 3.0 becomes the integer 3. A number that is real from the start
// doesn't come through here and stays 3.0.
NumericValue part(const Real& real) {
  if (const double* machine = std::get_if<double>(&real)) return from_machine(*machine);
  return NumericValue::from_real(morvex_numeric::clone(real));
}

}  // namespace

std::optional<NumericValue> exact_floor(const NumericValue& number) { return round(number, Direction::Down); }
std::optional<NumericValue> exact_ceiling(const NumericValue& number) { return round(number, Direction::Up); }
std::optional<NumericValue> exact_round(const NumericValue& number) { return round(number, Direction::Nearest); }

std::optional<NumericValue> exact_numerator(const NumericValue& number) {
  if (const Integer* integer = number.get_if<Integer>()) return integer->clone();
  if (const Rational* fraction = number.get_if<Rational>()) return fraction->numerator().clone();
  return std::nullopt;
}

// Integers count as fractions over 1; doubles have neither numerator nor denominator here.
std::optional<NumericValue> exact_denominator(const NumericValue& number) {
  if (number.get_if<Integer>()) return 1;
  if (const Rational* fraction = number.get_if<Rational>()) return fraction->denominator().clone();
  return std::nullopt;
}

std::optional<NumericValue> exact_unit_step(const NumericValue& number) {
  // The step is 1 at zero itself, whatever kind the zero has, so the comparisons below can be
  // strict.
  if (number.is_zero()) return 1;
  if (const auto integer = number.as_exact_integer()) return *integer > 0 ? 1 : 0;
  if (const double* machine = number.get_if<double>()) return *machine > 0 ? 1 : 0;
  return std::nullopt;
}

std::optional<NumericValue> exact_real_part(const NumericValue& number) {
  if (is_real(number)) return number.clone();
  if (const Complex* complex = number.get_if<Complex>()) return part(complex->re());
  return std::nullopt;
}

std::optional<NumericValue> exact_imaginary_part(const NumericValue& number) {
  // An exact 0, even if the number is a double.
  if (is_real(number)) return 0;
  if (const Complex* complex = number.get_if<Complex>()) return part(complex->im());
  return std::nullopt;
}

std::optional<NumericValue> exact_conjugate(const NumericValue& number) {
  if (is_real(number)) return number.clone();
  if (const Complex* complex = number.get_if<Complex>()) return unless_refused(Complex::conjugate(*complex));
  return std::nullopt;
}

}  // namespace morvex_engine
