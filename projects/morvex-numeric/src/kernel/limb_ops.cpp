/*
 * Walks arrays of limbs from the lowest to the highest, passing a carry or borrow from one limb to
 * the next and returning what leaves the top; left shifts and comparisons start at the top
 * instead. Sums and differences of unequal length run the equal-length loop over the shorter
 * operand, then let the one-limb version carry the rest upwards. Nothing is allocated or kept
 * between calls, so callers must supply room for the result and deal with the returned limb.
 */
#include "morvex-numeric/src/kernel/limb_ops.hpp"

#include <cstring>

#ifdef __x86_64__
#include <immintrin.h>
#endif

namespace morvex_numeric::limb_ops {

namespace {

// The compiler turns a carry that travels through 128-bit sums into several instructions per limb; these two keep it
// in the processor's carry flag where there is one.
inline Limb add_with_carry(unsigned char& carry, Limb a, Limb b) {
#ifdef __x86_64__
  unsigned long long sum;
  carry = _addcarry_u64(carry, a, b, &sum);
  return sum;
#else
  DoubleLimb sum = static_cast<DoubleLimb>(a) + b + carry;
  carry = static_cast<unsigned char>(sum >> 64);
  return static_cast<Limb>(sum);
#endif
}

inline Limb sub_with_borrow(unsigned char& borrow, Limb a, Limb b) {
#ifdef __x86_64__
  unsigned long long difference;
  borrow = _subborrow_u64(borrow, a, b, &difference);
  return difference;
#else
  DoubleLimb difference = static_cast<DoubleLimb>(a) - b - borrow;
  // A negative difference wraps modulo 2^128 and sets the top bit: 0 - 1 gives 2^128 - 1, hence
  // borrow 1 and limb 2^64 - 1.
  borrow = static_cast<unsigned char>(difference >> 127);
  return static_cast<Limb>(difference);
#endif
}

}  // namespace

Limb add(Limb* out, const Limb* a, const Limb* b, std::size_t n) {
  unsigned char carry = 0;
  std::size_t i = 0;
  for (; i + 4 <= n; i += 4) {
    Limb s0 = add_with_carry(carry, a[i], b[i]);
    Limb s1 = add_with_carry(carry, a[i + 1], b[i + 1]);
    Limb s2 = add_with_carry(carry, a[i + 2], b[i + 2]);
    Limb s3 = add_with_carry(carry, a[i + 3], b[i + 3]);
    out[i] = s0, out[i + 1] = s1, out[i + 2] = s2, out[i + 3] = s3;
  }
  // Up to three limbs are left; they go on with the carry of the blocks above.
  for (; i < n; ++i) out[i] = add_with_carry(carry, a[i], b[i]);
  return carry;
}

Limb sub(Limb* out, const Limb* a, const Limb* b, std::size_t n) {
  unsigned char borrow = 0;
  std::size_t i = 0;
  for (; i + 4 <= n; i += 4) {
    Limb d0 = sub_with_borrow(borrow, a[i], b[i]);
    Limb d1 = sub_with_borrow(borrow, a[i + 1], b[i + 1]);
    Limb d2 = sub_with_borrow(borrow, a[i + 2], b[i + 2]);
    Limb d3 = sub_with_borrow(borrow, a[i + 3], b[i + 3]);
    out[i] = d0, out[i + 1] = d1, out[i + 2] = d2, out[i + 3] = d3;
  }
  for (; i < n; ++i) out[i] = sub_with_borrow(borrow, a[i], b[i]);
  return borrow;
}

Limb add_limb(Limb* out, const Limb* a, std::size_t n, Limb value) {
  std::size_t i = 0;
  // `value` may be any limb at first, but is 0 or 1 after one step. The loop ends as soon as
  // nothing is carried: {2^64 - 1, 5} plus 1 becomes {0, 6} and returns 0. With n = 0, `value`
  // comes back unchanged.
  for (; i < n && value != 0; ++i) value = __builtin_add_overflow(a[i], value, &out[i]);
  // Limbs above the last carry are unchanged, so they need copying only when the result lies
  // elsewhere.
  if (out != a && i < n) std::memmove(out + i, a + i, (n - i) * sizeof(Limb));
  return value;
}

Limb sub_limb(Limb* out, const Limb* a, std::size_t n, Limb value) {
  std::size_t i = 0;
  for (; i < n && value != 0; ++i) value = __builtin_sub_overflow(a[i], value, &out[i]);
  if (out != a && i < n) std::memmove(out + i, a + i, (n - i) * sizeof(Limb));
  return value;
}

Limb add(Limb* out, const Limb* a, std::size_t a_length, const Limb* b, std::size_t b_length) {
  assert(a_length >= b_length);
  Limb carry = add(out, a, b, b_length);
  return add_limb(out + b_length, a + b_length, a_length - b_length, carry);
}

Limb sub(Limb* out, const Limb* a, std::size_t a_length, const Limb* b, std::size_t b_length) {
  assert(a_length >= b_length);
  Limb borrow = sub(out, a, b, b_length);
  return sub_limb(out + b_length, a + b_length, a_length - b_length, borrow);
}

Limb mul_limb(Limb* out, const Limb* a, std::size_t n, Limb factor, Limb carry) {
  for (std::size_t i = 0; i < n; ++i) {
    // Cannot overflow: (2^64 - 1)^2 + (2^64 - 1) = (2^64 - 1) * 2^64, so any incoming carry is
    // allowed.
    DoubleLimb t = static_cast<DoubleLimb>(a[i]) * factor + carry;
    out[i] = static_cast<Limb>(t);
    carry = static_cast<Limb>(t >> 64);
  }
  return carry;
}

Limb add_mul_limb(Limb* out, const Limb* a, std::size_t n, Limb factor) {
  Limb carry = 0;
  for (std::size_t i = 0; i < n; ++i) {
    // Even the largest values just fit: (2^64 - 1)^2 + 2 * (2^64 - 1) = 2^128 - 1.
    DoubleLimb t = static_cast<DoubleLimb>(a[i]) * factor + out[i] + carry;
    out[i] = static_cast<Limb>(t);
    carry = static_cast<Limb>(t >> 64);
  }
  return carry;
}

Limb sub_mul_limb(Limb* out, const Limb* a, std::size_t n, Limb factor) {
  Limb borrow = 0;
  for (std::size_t i = 0; i < n; ++i) {
    DoubleLimb t = static_cast<DoubleLimb>(a[i]) * factor + borrow;
    Limb low = static_cast<Limb>(t);
    // Must compare before out[i] changes. The sum cannot wrap: the upper half reaches 2^64 - 1
    // only when `low` is 0, and then nothing is borrowed.
    borrow = static_cast<Limb>(t >> 64) + (out[i] < low);
    out[i] -= low;
  }
  return borrow;
}

Limb shift_left(Limb* out, const Limb* a, std::size_t n, unsigned bits) {
  assert(bits < 64);
  // Handled apart because the loop would shift a limb by 64 bits, which is undefined.
  if (bits == 0) {
    if (out != a && n > 0) std::memmove(out, a, n * sizeof(Limb));
    return 0;
  }
  if (n == 0) return 0;
  Limb high = a[n - 1];
  Limb fallen = high >> (64 - bits);
  // Goes downwards so that it works in place: each limb is read into `high` before its position is
  // overwritten.
  for (std::size_t i = n - 1; i > 0; --i) {
    Limb low = a[i - 1];
    out[i] = high << bits | low >> (64 - bits);
    high = low;
  }
  out[0] = high << bits;
  return fallen;
}

Limb shift_right(Limb* out, const Limb* a, std::size_t n, unsigned bits) {
  assert(bits < 64);
  if (bits == 0) {
    if (out != a && n > 0) std::memmove(out, a, n * sizeof(Limb));
    return 0;
  }
  if (n == 0) return 0;
  Limb low = a[0];
  // Shifting a single limb 5 right by 1 stores 2 and returns 2^63, the lost bit at the top.
  Limb fallen = low << (64 - bits);
  for (std::size_t i = 0; i + 1 < n; ++i) {
    Limb high = a[i + 1];
    out[i] = low >> bits | high << (64 - bits);
    low = high;
  }
  out[n - 1] = low >> bits;
  return fallen;
}

int compare(const Limb* a, const Limb* b, std::size_t n) {
  // The highest differing limb decides; with n = 0 the arrays count as equal.
  while (n-- > 0)
    if (a[n] != b[n]) return a[n] < b[n] ? -1 : 1;
  return 0;
}

}  // namespace morvex_numeric::limb_ops
