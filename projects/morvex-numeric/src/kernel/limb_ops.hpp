// The loops below every kernel: sums, differences, shifts and products by one limb on bare arrays of n limbs, the
// lowest first. They return the carry (or borrow) out of the top. A result may be one of its operands, but must not
// overlap one in any other way. n may be 0 unless a line says otherwise.
#pragma once

#include <cassert>
#include <cstddef>
#include <cstdint>

namespace morvex_numeric::limb_ops {

using Limb = std::uint64_t;
using DoubleLimb = unsigned __int128;

Limb add(Limb* out, const Limb* a, const Limb* b, std::size_t n);
Limb sub(Limb* out, const Limb* a, const Limb* b, std::size_t n);
// Operands of different length, the first one not shorter; `out` has its length.
Limb add(Limb* out, const Limb* a, std::size_t a_length, const Limb* b, std::size_t b_length);
Limb sub(Limb* out, const Limb* a, std::size_t a_length, const Limb* b, std::size_t b_length);
Limb add_limb(Limb* out, const Limb* a, std::size_t n, Limb value);
Limb sub_limb(Limb* out, const Limb* a, std::size_t n, Limb value);

Limb mul_limb(Limb* out, const Limb* a, std::size_t n, Limb factor, Limb carry = 0);  // a * factor + carry
Limb add_mul_limb(Limb* out, const Limb* a, std::size_t n, Limb factor);              // out += a * factor
Limb sub_mul_limb(Limb* out, const Limb* a, std::size_t n, Limb factor);              // out -= a * factor

// Shifts by 0 to 63 bits. They return the bits that fell out: on the left as the low bits of a limb, on the right
// as the high bits of one.
Limb shift_left(Limb* out, const Limb* a, std::size_t n, unsigned bits);
Limb shift_right(Limb* out, const Limb* a, std::size_t n, unsigned bits);

int compare(const Limb* a, const Limb* b, std::size_t n);  // -1, 0 or 1

inline std::size_t significant(const Limb* a, std::size_t n) {  // length without high zero limbs; 0 for zero
  while (n > 0 && a[n - 1] == 0) --n;
  return n;
}

}  // namespace morvex_numeric::limb_ops
