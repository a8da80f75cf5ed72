/*
 * Turns the sizes of long numbers into budget steps by formula, without doing the arithmetic
 * itself. limbs_in measures an operand, and product_steps is the base of the prices of division,
 * roots, factorials and fractions. Whole-number division rounds the price of short operands down
 * to nothing.
 */
#include "morvex-engine/src/prices.hpp"

#include <algorithm>
#include <bit>
#include <cmath>

#include "morvex-numeric/src/value/number.hpp"

namespace morvex_engine {

using morvex_numeric::Integer;
using morvex_numeric::NumericValue;
using morvex_numeric::Rational;

namespace {

// Sizes that are only asked for can be far beyond any memory, and their prices beyond 64 bits.
uint64_t whole(double steps) { return static_cast<uint64_t>(std::min(steps, 1e15)); }

}  // namespace

uint64_t place_steps(uint64_t places) {
  constexpr uint64_t free_places = 1000;
  return places > free_places ? places - free_places : 0;
}

// A number of 64 bits counts as 1 + 64 / 64 = 2 limbs. The result is never 0, which the
// subtractions of 1 in gcd_steps and root_steps rely on.
uint64_t limbs_in(const Integer& number) { return 1 + number.bits() / 64; }
uint64_t limbs_in(const Rational& number) { return 1 + (number.numerator().bits() + number.denominator().bits()) / 64; }
uint64_t limbs_in(const NumericValue& number) {
  if (const auto* integer = number.get_if<Integer>()) return limbs_in(*integer);
  const auto* fraction = number.get_if<Rational>();
  return fraction ? limbs_in(*fraction) : 1;
}

uint64_t pass_steps(uint64_t limbs) { return limbs / 16; }

// Limb by limb while that is faster than by parts.
uint64_t product_steps(uint64_t left, uint64_t right) {
  const auto [shorter, longer] = std::minmax(left, right);
  // Three by three limbs cost 3 * 5 / 50 = 0 steps, ten by ten 10 * 12 / 50 = 2. The bound on the
  // longer one keeps the product within 64 bits.
  if (shorter < 40 && longer < UINT32_MAX) return longer * (shorter + 2) / 50;
  return whole(static_cast<double>(longer) * std::sqrt(static_cast<double>(shorter)) / 8);
}

uint64_t division_steps(uint64_t dividend, uint64_t divisor) {
  // The quotient has about dividend - divisor + 1 limbs. The test before it keeps that unsigned
  // difference from wrapping.
  return pass_steps(dividend) + (dividend < divisor ? 0 : 3 * product_steps(dividend - divisor + 1, divisor));
}

uint64_t gcd_steps(uint64_t left, uint64_t right) {
  const auto [shorter, longer] = std::minmax(left, right);
  return whole(static_cast<double>(shorter) * static_cast<double>(longer) / 25) + 4 * (shorter - 1);
}

uint64_t root_steps(uint64_t limbs) { return 4 * product_steps(limbs, limbs) + 4 * (limbs - 1); }

uint64_t factorial_steps(int64_t n) {
  if (n < 0 || n > 10'000) return 0;
  // The bits of n! are at most n times the bit width of n. For 100 that gives 1 + 700 / 64 = 11
  // limbs, and a price of 50 + 2 / 2 = 51.
  const auto factors = static_cast<uint64_t>(n), limbs = 1 + factors * std::bit_width(factors) / 64;
  return factors / 2 + product_steps(limbs, limbs) / 2;
}

// Fractions are multiplied crosswise.
uint64_t comparison_steps(const NumericValue& left, const NumericValue& right) {
  const uint64_t a = limbs_in(left), b = limbs_in(right);
  // Without a fraction the shorter number sets the price.
  return left.get_if<Rational>() || right.get_if<Rational>() ? 1 + product_steps(a, b) : pass_steps(std::min(a, b));
}

uint64_t fraction_steps(const Rational& left, const Rational& right) {
  const uint64_t product = product_steps(limbs_in(left), limbs_in(right));
  if (left.is_integer() && right.is_integer()) return product;
  return product + gcd_steps(limbs_in(left), limbs_in(right.denominator())) +
         gcd_steps(limbs_in(right), limbs_in(left.denominator()));
}

}  // namespace morvex_engine
