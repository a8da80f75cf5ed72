/*
 * Runs Euclid's algorithm on magnitudes for one cofactor and solves the identity for the other;
 * the lcm builds on the plain gcd.
 */
#include "morvex-engine/src/domains/number_theory/gcd.hpp"

#include "morvex-engine/src/domains/number_theory/euclid.hpp"
#include "morvex-engine/src/domains/number_theory/integers.hpp"

namespace morvex_engine::number_theory {

ExtendedGcd extended_gcd(const Integer& a, const Integer& b) {
  auto [gcd, y] = gcd_with_cofactor(Integer::abs(a), Integer::abs(b));
  if (b.is_negative()) y = Integer::neg(y);
  // The division is exact, since b·y ≡ gcd modulo a. A zero a can't divide, so x is chosen
  // directly.
  Integer x = a.is_zero() ? Integer(b.is_zero() ? 1 : 0) : quotient(Integer::sub(gcd, Integer::mul(b, y)), a);
  return {std::move(gcd), std::move(x), std::move(y)};
}

Integer lcm(const Integer& a, const Integer& b) {
  if (a.is_zero() || b.is_zero()) return 0;
  return Integer::abs(Integer::mul(quotient(a, Integer::gcd(a, b)), b));
}

}  // namespace morvex_engine::number_theory
