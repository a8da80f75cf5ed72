/*
 * Raises a seeded base to the shared multiplier modulo n, then looks for a factor in the gcd of
 * that power less one with n.
 */
#include "morvex-engine/src/domains/number_theory/factor/p_minus_1.hpp"

#include "morvex-engine/src/domains/number_theory/factor/divisors.hpp"

namespace morvex_engine::number_theory {

std::optional<Integer> pollard_p1(const Integer& n, uint64_t seed, const StageOneMultiplier& b1, StepMeter meter) {
  if (n.is_one() || !n.is_odd()) return std::nullopt;
  if (!pay(meter, price::gcd(length(n), length(n)))) return std::nullopt;
  const Integer* multiplier = b1.paid_for(price::modular_product(length(n)), meter);
  if (!multiplier) return std::nullopt;
  Integer base = residue_of(seed % 10'000 + 2, n);
  // Powers of 0 and 1 never change, so they could show no factor.
  if (base < 2) base = 2;
  const Integer power = value_or_exhausted(Integer::mod_pow(base, *multiplier, n));
  // For 161 = 7 · 23, K = 6 and base 2, gcd(63, 161) is 7.
  return proper(Integer::gcd(Integer::sub(power, 1), n), n);
}

}  // namespace morvex_engine::number_theory
