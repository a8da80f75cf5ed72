/*
 * Takes integer square roots and writes integers as powers. The exact root is the rounded one,
 * squared and compared with n. The decomposition works on the limbs of the magnitude, pays for
 * each root before drawing it, and restores the sign at the end.
 */
#include "morvex-engine/src/domains/number_theory/roots.hpp"

#include "morvex-engine/src/domains/number_theory/integers.hpp"
#include "morvex-engine/src/domains/number_theory/prices.hpp"
#include "morvex-engine/src/domains/number_theory/sieve.hpp"

namespace morvex_engine::number_theory {

namespace kernel = morvex_numeric::kernel;

Integer isqrt(const Integer& n) { return n.is_negative() ? Integer() : value_or_exhausted(Integer::int_sqrt(n)); }

std::optional<Integer> isqrt_if_exact(const Integer& n) {
  Integer root = isqrt(n);
  if (Integer::mul(root, root) != n) return std::nullopt;
  return root;
}

// The largest exponent is the product of the prime roots that can be drawn one after the other.
std::optional<PerfectPower> perfect_power_decomposition(const Integer& n, StepMeter meter) {
  LimbVector base = to_limbs(n);
  uint32_t exponent = 1;
  // A negative number has no even root, so its search starts at 3. A root whose index reaches the
  // bit length would be below 2, which ends the loop and skips 0 and ±1 altogether.
  for (uint32_t index = n.is_negative() ? 3 : 2; index < kernel::bit_length(base);) {
    if (!pay(meter, price::root(base.size()))) return std::nullopt;
    LimbVector root = kernel::nth_root(base, index);
    if (kernel::pow(root, index) == base) {
      // The index stays, as the same prime may divide the exponent again. 64 becomes 8 with
      // exponent 2; 8 is no square, but its cube root 2 makes the exponent 6.
      base = std::move(root);
      exponent *= index;
    } else {
      do ++index;
      while (smallest_prime_factor(index) != index);
    }
  }
  if (exponent == 1) return std::nullopt;
  const Integer magnitude = from_limbs(std::move(base));
  return PerfectPower{n.is_negative() ? Integer::neg(magnitude) : magnitude.clone(), exponent};
}

}  // namespace morvex_engine::number_theory
