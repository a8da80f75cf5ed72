#include "morvex-numeric/src/kernel/division.hpp"

#include <bit>
#include <cassert>
#include <cstring>

namespace morvex_numeric::limb_ops {

Limb divide_by_limb(Limb* quotient, const Limb* a, std::size_t n, Limb divisor) {
  assert(divisor != 0);
  Limb remainder = 0;
  while (n-- > 0) {
    DoubleLimb value = static_cast<DoubleLimb>(remainder) << 64 | a[n];
    quotient[n] = static_cast<Limb>(value / divisor);
    remainder = static_cast<Limb>(value % divisor);
  }
  return remainder;
}

std::size_t division_scratch(std::size_t a_length, std::size_t n) { return a_length + 1 + n; }

void divide(Limb* quotient, Limb* remainder, const Limb* a, std::size_t a_length, const Limb* divisor, std::size_t n,
            Limb* scratch) {
  assert(n >= 2 && a_length >= n && divisor[n - 1] != 0);
  const unsigned shift = static_cast<unsigned>(std::countl_zero(divisor[n - 1]));
  Limb* u = scratch;  // the dividend, shifted so that the divisor's top bit is set; then the running remainder
  Limb* v = scratch + a_length + 1;
  shift_left(v, divisor, n, shift);
  u[a_length] = shift_left(u, a, a_length, shift);

  for (std::size_t j = a_length - n + 1; j-- > 0;) {
    const Limb top = u[j + n];
    DoubleLimb estimate, rest;
    if (top >= v[n - 1]) {
      estimate = ~Limb{0};
      rest = static_cast<DoubleLimb>(u[j + n - 1]) + v[n - 1];
    } else {
      DoubleLimb value = static_cast<DoubleLimb>(top) << 64 | u[j + n - 1];
      estimate = value / v[n - 1];
      rest = value % v[n - 1];
    }
    while (rest >> 64 == 0 && estimate * v[n - 2] > (rest << 64 | u[j + n - 2])) {
      --estimate;
      rest += v[n - 1];
    }
    Limb digit = static_cast<Limb>(estimate);
    const Limb borrow = sub_mul_limb(u + j, v, n, digit);
    if (top < borrow) {
      --digit;
      add(u + j, u + j, v, n);
    }
    quotient[j] = digit;
  }
  shift_right(remainder, u, n, shift);
}

}  // namespace morvex_numeric::limb_ops
