// Limbs for tests, random or given.
#pragma once

#include "base/src/random.hpp"
#include "morvex-numeric/src/kernel/kernels.hpp"

namespace morvex_numeric {

// n limbs where carries and estimates go wrong, the top one not 0.
inline kernel::LimbVector random_limbs(Random& random, std::size_t n) {
  kernel::LimbVector limbs(n);
  for (Limb& limb : limbs) limb = random.one_in(2) ? random.corner() : random();
  if (limbs.back() == 0) limbs.back() = 1;
  return limbs;
}

}  // namespace morvex_numeric
