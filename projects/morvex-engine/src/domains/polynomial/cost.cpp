/*
 * Measures numbers that may hold an integer or a fraction, by looking up which it is and passing
 * that on to the overload for it.
 */
#include "morvex-engine/src/domains/polynomial/cost.hpp"

#include "morvex-engine/src/domains/polynomial/refusal.hpp"

namespace morvex_engine::polynomial {

Diagnostic polynomial_too_large() { return refusal(DiagnosticCode::PolynomialTooLarge, "polynomial_too_large"); }

uint64_t length(const NumericValue& number) {
  if (const auto* integer = number.get_if<Integer>()) return length(*integer);
  if (const auto* fraction = number.get_if<Rational>()) return length(*fraction);
  return 1;
}

uint64_t sum_cost(const NumericValue& a, const NumericValue& b) {
  const auto denominator_length = [](const NumericValue& number) -> uint64_t {
    const auto* fraction = number.get_if<Rational>();
    return fraction ? length(fraction->denominator()) : 1;
  };
  // A fraction is added crosswise, and an integer has a denominator of one limb. Three limbs plus
  // a fraction of 2 over 4 limbs cost 3 · 4 + 6 · 1 = 18.
  return length(a) * denominator_length(b) + length(b) * denominator_length(a);
}

}  // namespace morvex_engine::polynomial
