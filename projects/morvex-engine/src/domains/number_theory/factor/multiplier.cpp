/*
 * Raises each sieved prime to its highest power within the bound, multiplies the powers in a
 * balanced tree, and caches the product after the first request that can be paid for.
 */
#include "morvex-engine/src/domains/number_theory/factor/multiplier.hpp"

#include <span>

#include "morvex-engine/src/domains/number_theory/prices.hpp"
#include "morvex-engine/src/domains/number_theory/sieve.hpp"

namespace morvex_engine::number_theory {
namespace {

// By halves, so that long numbers meet long ones.
Integer product(std::span<const uint32_t> factors) {
  if (factors.size() < 2) return factors.empty() ? 1 : factors[0];
  const size_t half = factors.size() / 2;
  return Integer::mul(product(factors.first(half)), product(factors.subspan(half)));
}

Integer lcm_up_to(uint32_t bound) {
  std::vector<uint32_t> powers = sieve_primes(bound);
  // For bound 10, 2 grows to 8, 3 to 9, and 5 and 7 stay, giving 2520. Comparing with the quotient
  // keeps the 32-bit product from wrapping.
  for (uint32_t& power : powers)
    for (const uint32_t prime = power; power <= bound / prime;) power *= prime;
  return product(powers);
}

}  // namespace

const Integer* StageOneMultiplier::paid_for(double steps_per_bit, StepMeter meter) const {
  const double bits = 1 + 1.5 * b1_;  // at most, since ln K < 1.039 · b1
  if (!pay(meter, bits * steps_per_bit)) return nullptr;
  if (!value_) {
    if (!pay(meter, price::sieve(b1_) + price::root(bits / 64))) return nullptr;
    value_ = lcm_up_to(b1_);
  }
  return &*value_;
}

}  // namespace morvex_engine::number_theory
