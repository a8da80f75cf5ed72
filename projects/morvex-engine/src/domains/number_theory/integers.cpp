/*
 * Splits the magnitude of a nonzero integer at its lowest set bit.
 */
#include "morvex-engine/src/domains/number_theory/integers.hpp"

#include <bit>
#include <cassert>

namespace morvex_engine::number_theory {

OddPart odd_part(const Integer& n) {
  assert(!n.is_zero());
  const auto limbs = n.limbs();
  size_t lowest = 0;
  while (limbs[lowest] == 0) ++lowest;
  const uint64_t twos = 64 * lowest + static_cast<uint64_t>(std::countr_zero(limbs[lowest]));
  // With one limb `twos` is below 64, so a plain shift is defined: 40 gives 5 and 3.
  if (n.one_limb()) return {limbs[0] >> twos, twos};
  return {from_limbs(morvex_numeric::kernel::shift_right(limbs, twos)), twos};
}

}  // namespace morvex_engine::number_theory
