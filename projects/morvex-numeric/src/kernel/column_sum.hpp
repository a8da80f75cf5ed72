// Sums of 128-bit products, for algorithms that finish one limb of their result at a time.
#pragma once

#include <cstddef>

#include "morvex-numeric/src/kernel/limb_ops.hpp"

namespace morvex_numeric::limb_ops {

// 192 bits wide: enough for 2^64 products.
struct ColumnSum {
  DoubleLimb low = 0;
  Limb high = 0;

  void add(DoubleLimb value) { high += __builtin_add_overflow(low, value, &low); }
  void add(const ColumnSum& other) {
    add(other.low);
    high += other.high;
  }
  Limb take_limb() {
    const Limb limb = static_cast<Limb>(low);
    low = low >> 64 | static_cast<DoubleLimb>(high) << 64;
    high = 0;
    return limb;
  }
};

// a[0] * b[0] + a[1] * b[-1] + ..., in two sums that the processor can work on side by side.
inline ColumnSum column(const Limb* a, const Limb* b, std::ptrdiff_t count) {
  ColumnSum even, odd;
  std::ptrdiff_t i = 0;
  for (; i + 2 <= count; i += 2) {
    even.add(static_cast<DoubleLimb>(a[i]) * b[-i]);
    odd.add(static_cast<DoubleLimb>(a[i + 1]) * b[-i - 1]);
  }
  if (i < count) even.add(static_cast<DoubleLimb>(a[i]) * b[-i]);
  even.add(odd);
  return even;
}

}  // namespace morvex_numeric::limb_ops
