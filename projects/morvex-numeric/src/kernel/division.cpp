// Every quotient limb is found from the top three limbs of what is left and the top two of the divisor, which are
// multiplied by a reciprocal computed once (N. Möller, T. Granlund, "Improved division by invariant integers"); it is
// then right but for a very rare correction by 1.
//
// Long divisors are worked off in halves: the upper half of the quotient from the upper halves of both operands, then
// a fast product with the divisor's lower half is subtracted, and the same again for the lower half. The first
// estimate may be too large by a few units, and reach past its top limb.
#include "morvex-numeric/src/kernel/division.hpp"

#include <algorithm>
#include <bit>
#include <cassert>
#include <cstring>

#include "morvex-numeric/src/kernel/product.hpp"

namespace morvex_numeric::limb_ops {

namespace {

constexpr std::size_t recursive_threshold = 60;

constexpr DoubleLimb pair(Limb high, Limb low) { return static_cast<DoubleLimb>(high) << 64 | low; }

// floor((2^128 - 1) / d) - 2^64 for d >= 2^63.
Limb reciprocal_of(Limb d) { return static_cast<Limb>(pair(~d, ~Limb{0}) / d); }

// floor((2^192 - 1) / (d1 * 2^64 + d0)) - 2^64 for d1 >= 2^63.
Limb reciprocal_of(Limb d1, Limb d0) {
  Limb v = reciprocal_of(d1);
  Limb p = d1 * v + d0;
  if (p < d0) {
    --v;
    if (p >= d1) --v, p -= d1;
    p -= d1;
  }
  const DoubleLimb t = static_cast<DoubleLimb>(v) * d0;
  p += static_cast<Limb>(t >> 64);
  if (p < static_cast<Limb>(t >> 64)) {
    --v;
    if (pair(p, static_cast<Limb>(t)) >= pair(d1, d0)) --v;
  }
  return v;
}

// (high, low) / d for high < d; d has its top bit set and the reciprocal v.
inline Limb divide_2_by_1(Limb high, Limb low, Limb d, Limb v, Limb& remainder) {
  const DoubleLimb estimate = static_cast<DoubleLimb>(v) * high + pair(high, low);
  Limb quotient = static_cast<Limb>(estimate >> 64) + 1;
  Limb rest = low - quotient * d;
  if (rest > static_cast<Limb>(estimate)) --quotient, rest += d;
  if (rest >= d) [[unlikely]]
    ++quotient, rest -= d;
  remainder = rest;
  return quotient;
}

// (u2, u1, u0) / (d1, d0) for (u2, u1) < (d1, d0), with the reciprocal v of both.
inline Limb divide_3_by_2(Limb u2, Limb u1, Limb u0, Limb d1, Limb d0, Limb v, DoubleLimb& remainder) {
  const DoubleLimb estimate = static_cast<DoubleLimb>(v) * u2 + pair(u2, u1);
  Limb quotient = static_cast<Limb>(estimate >> 64);
  const DoubleLimb d = pair(d1, d0);
  DoubleLimb rest = pair(u1 - quotient * d1, u0) - static_cast<DoubleLimb>(d0) * quotient - d;
  ++quotient;
  if (static_cast<Limb>(rest >> 64) >= static_cast<Limb>(estimate)) --quotient, rest += d;
  if (rest >= d) [[unlikely]]
    ++quotient, rest -= d;
  remainder = rest;
  return quotient;
}

// Divides the m + n limbs at `a` by the n limbs of `d`, whose top bit is set. The quotient's m limbs go to `q`, its
// overflow (0 or 1) is returned; the remainder stays in the lower n limbs of `a`.
Limb divide_schoolbook(Limb* q, Limb* a, std::size_t m, const Limb* d, std::size_t n, Limb reciprocal) {
  Limb overflow = 0;
  if (compare(a + m, d, n) >= 0) {
    sub(a + m, a + m, d, n);
    overflow = 1;
  }
  const Limb d1 = d[n - 1], d0 = d[n - 2];
  for (std::size_t j = m; j-- > 0;) {
    Limb* u = a + j;  // n + 1 limbs, below d * 2^64
    if (pair(u[n], u[n - 1]) == pair(d1, d0)) [[unlikely]] {
      q[j] = ~Limb{0};  // no estimate fits into a limb, and this digit is always right
      sub_mul_limb(u, d, n, ~Limb{0});
      continue;
    }
    DoubleLimb rest;
    Limb digit = divide_3_by_2(u[n], u[n - 1], u[n - 2], d1, d0, reciprocal, rest);
    const Limb borrow = sub_mul_limb(u, d, n - 2, digit);
    const bool too_large = rest < borrow;
    rest -= borrow;
    u[n - 2] = static_cast<Limb>(rest);
    u[n - 1] = static_cast<Limb>(rest >> 64);
    if (too_large) [[unlikely]] {
      --digit;
      add(u, u, d, n);
    }
    q[j] = digit;
  }
  return overflow;
}

// The same for m <= n. `scratch` has scratch_limbs(n).
Limb divide_recursively(Limb* q, Limb* a, std::size_t m, const Limb* d, std::size_t n, Limb reciprocal, Limb* scratch) {
  if (m < recursive_threshold) return divide_schoolbook(q, a, m, d, n, reciprocal);
  if (m == n) {
    const std::size_t low = n / 2;
    const Limb overflow = divide_recursively(q + low, a + low, n - low, d, n, reciprocal, scratch);
    [[maybe_unused]] const Limb none = divide_recursively(q, a, low, d, n, reciprocal, scratch);
    assert(none == 0);
    return overflow;
  }
  const std::size_t rest = n - m;  // limbs of the divisor that the estimate leaves out
  Limb overflow = divide_recursively(q, a + rest, m, d + rest, m, reciprocal, scratch);
  multiply(scratch, q, m, d, rest, scratch + n);
  Limb borrow = sub(a, a, scratch, n);
  if (overflow) borrow += sub(a + m, a + m, d, rest);
  while (borrow) {
    overflow -= sub_limb(q, q, m, 1);
    borrow -= add(a, a, d, n);
  }
  return overflow;
}

}  // namespace

LimbDivisor::LimbDivisor(Limb divisor) : shift_(static_cast<unsigned>(std::countl_zero(divisor))) {
  assert(divisor != 0);
  divisor_ = divisor << shift_;
  reciprocal_ = reciprocal_of(divisor_);
}

Limb LimbDivisor::divide(Limb* quotient, const Limb* a, std::size_t n) const {
  if (n == 0) return 0;
  Limb remainder = shift_ == 0 ? 0 : a[n - 1] >> (64 - shift_);
  for (std::size_t i = n; i-- > 0;) {
    const Limb below = i == 0 || shift_ == 0 ? 0 : a[i - 1] >> (64 - shift_);
    quotient[i] = divide_2_by_1(remainder, a[i] << shift_ | below, divisor_, reciprocal_, remainder);
  }
  return remainder >> shift_;
}

Limb LimbDivisor::remainder(const Limb* a, std::size_t n) const {
  if (n == 0) return 0;
  Limb remainder = shift_ == 0 ? 0 : a[n - 1] >> (64 - shift_);
  for (std::size_t i = n; i-- > 0;) {
    const Limb below = i == 0 || shift_ == 0 ? 0 : a[i - 1] >> (64 - shift_);
    divide_2_by_1(remainder, a[i] << shift_ | below, divisor_, reciprocal_, remainder);
  }
  return remainder >> shift_;
}

LongDivisor::LongDivisor(const Limb* divisor, std::size_t n, Limb* storage)
    : divisor_(storage), n_(n), shift_(static_cast<unsigned>(std::countl_zero(divisor[n - 1]))) {
  assert(n >= 2 && divisor[n - 1] != 0);
  shift_left(storage, divisor, n, shift_);
  reciprocal_ = reciprocal_of(storage[n - 1], storage[n - 2]);
}

std::size_t LongDivisor::scratch_limbs(std::size_t n) {
  return n < recursive_threshold ? 0 : n + product_scratch(n / 2, ProductAlgorithm::Toom3);
}

void LongDivisor::divide_shifted(Limb* quotient, Limb* a, std::size_t m, Limb* scratch) const {
  [[maybe_unused]] Limb overflow = 0;
  if (n_ < recursive_threshold) {
    overflow = divide_schoolbook(quotient, a, m, divisor_, n_, reciprocal_);
  } else {
    std::size_t block = m % n_;  // the topmost one; then whole ones
    if (block > 0)
      overflow |= divide_recursively(quotient + m - block, a + m - block, block, divisor_, n_, reciprocal_, scratch);
    for (m -= block; m > 0; m -= n_)
      overflow |= divide_recursively(quotient + m - n_, a + m - n_, n_, divisor_, n_, reciprocal_, scratch);
  }
  assert(overflow == 0);
}

std::size_t division_scratch(std::size_t a_length, std::size_t n) {
  return 2 * a_length + 2 + n + LongDivisor::scratch_limbs(n);
}

void divide(Limb* quotient, Limb* remainder, const Limb* a, std::size_t a_length, const Limb* divisor, std::size_t n,
            Limb* scratch) {
  assert(a_length >= n);
  std::size_t m = a_length - n + 1;
  Limb* rest = scratch;
  Limb* shifted_divisor = rest + a_length + 1;
  if (!quotient) quotient = shifted_divisor + n;
  const LongDivisor prepared(divisor, n, shifted_divisor);
  rest[a_length] = shift_left(rest, a, a_length, prepared.shift());
  if (rest[a_length] == 0 && compare(rest + a_length - n, shifted_divisor, n) < 0) quotient[--m] = 0;
  prepared.divide_shifted(quotient, rest, m, scratch + 2 * a_length + 2 + n);
  if (remainder) shift_right(remainder, rest, n, prepared.shift());
}

}  // namespace morvex_numeric::limb_ops
