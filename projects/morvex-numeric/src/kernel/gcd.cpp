// Lehmer's way: Euclid's steps depend on the top digits alone for a long while. They are simulated on the top 128 bits
// of both numbers, and the product of the steps, a matrix of four 63-bit cofactors, is then applied to the full numbers
// in one pass. The simulation itself works the same way on the top 64 bits of those 128, twice.
//
// A simulated step is right for the full numbers when its remainder isn't below its cofactors, and lies below the
// remainder before it by at least the sum of the cofactors of both (G. E. Collins' condition). Where no step can be
// taken, which is rare, one division goes on.
#include <algorithm>
#include <bit>
#include <utility>

#include "morvex-numeric/src/kernel/division.hpp"
#include "morvex-numeric/src/kernel/kernels.hpp"
#include "morvex-numeric/src/kernel/limb_ops.hpp"
#include "morvex-numeric/src/kernel/thread_scratch.hpp"

namespace morvex_numeric::kernel {

namespace {

using limb_ops::DoubleLimb;

// Two remainders that follow one another are |a*x - b*y| and |c*x - d*y|. `odd` tells their signs: an even number of
// steps leaves a*x - b*y and d*y - c*x, an odd number b*y - a*x and c*x - d*y.
struct Steps {
  Limb a = 1, b = 0, c = 0, d = 1;
  bool odd = false;

  bool none() const { return b == 0 && c == 0; }
};

// Euclid's steps on x >= y as long as they are right for all numbers that begin with x and y, and every remainder and
// every distance between two of them stays at or above `bound` even then.
Steps simulate(Limb x, Limb y, Limb bound) {
  Steps steps;
  if (y < bound) return steps;
  for (;;) {
    const Limb quotient = x / y, rest = x - quotient * y;
    const Limb c = steps.a + quotient * steps.c, d = steps.b + quotient * steps.d;
    if (rest < bound + d || y - rest < bound + d + steps.d) return steps;
    x = std::exchange(y, rest);
    steps.a = std::exchange(steps.c, c);
    steps.b = std::exchange(steps.d, d);
    steps.odd = !steps.odd;
  }
}

template <class T>
void apply(const Steps& steps, T& x, T& y) {
  const T next_x = steps.a * x - steps.b * y, next_y = steps.d * y - steps.c * x;
  x = steps.odd ? 0 - next_x : next_x;
  y = steps.odd ? 0 - next_y : next_y;
}

unsigned leading_zeros(DoubleLimb x) {
  const Limb high = static_cast<Limb>(x >> 64);
  return static_cast<unsigned>(high ? std::countl_zero(high) : 64 + std::countl_zero(static_cast<Limb>(x)));
}

// The same for the top 128 bits, with remainders of 65 bits and more, so that cofactors have at most 63.
Steps simulate(DoubleLimb x, DoubleLimb y) {
  const Steps first = simulate(static_cast<Limb>(x >> 64), static_cast<Limb>(y >> 64), Limb{1} << 32);
  if (first.none()) return first;
  apply(first, x, y);
  const unsigned shift = 64 - leading_zeros(x);
  const Steps second =
      simulate(static_cast<Limb>(x >> shift), static_cast<Limb>(y >> shift), (Limb{4} << (64 - shift)));
  if (second.none()) return first;
  return {second.a * first.a + second.b * first.c, second.a * first.b + second.b * first.d,
          second.c * first.a + second.d * first.c, second.c * first.b + second.d * first.d, first.odd != second.odd};
}

// out = p*x - q*y for p, q < 2^63 and a result that isn't negative.
void combine(Limb* out, Limb p, const Limb* x, Limb q, const Limb* y, std::size_t n) {
  __int128 sum = 0;
  for (std::size_t i = 0; i < n; ++i) {
    sum += static_cast<__int128>(static_cast<DoubleLimb>(p) * x[i]) -
           static_cast<__int128>(static_cast<DoubleLimb>(q) * y[i]);
    out[i] = static_cast<Limb>(sum);
    sum >>= 64;
  }
}

}  // namespace

Limb gcd_limb(Limb a, Limb b) {
  if (a == 0 || b == 0) return a | b;
  const int common = std::countr_zero(a | b);
  a >>= std::countr_zero(a);
  b >>= std::countr_zero(b);
  while (a != b) {
    const Limb difference = a - b;
    const int zeros = std::countr_zero(difference);  // the same for b - a
    b = std::min(a, b);
    a = (a > b ? difference : 0 - difference) >> zeros;
  }
  return a << common;
}

unsigned __int128 gcd_two_limbs(unsigned __int128 a, unsigned __int128 b) {
  const auto trailing_zeros = [](DoubleLimb x) {
    const Limb low = static_cast<Limb>(x);
    return low ? std::countr_zero(low) : 64 + std::countr_zero(static_cast<Limb>(x >> 64));
  };
  if (a == 0 || b == 0) return a | b;
  const int common = trailing_zeros(a | b);
  a >>= trailing_zeros(a);
  while (b != 0) {
    b >>= trailing_zeros(b);
    if ((a | b) >> 64 == 0)
      return static_cast<DoubleLimb>(gcd_limb(static_cast<Limb>(a), static_cast<Limb>(b))) << common;
    if (a > b) std::swap(a, b);
    b -= a;
  }
  return a << common;
}

LimbVector gcd_limbs_raw(Limbs a, Limbs b) {
  if (cmp_slice(a, b) < 0) std::swap(a, b);
  std::size_t n = limb_ops::significant(a.data(), a.size()), m = limb_ops::significant(b.data(), b.size());
  ThreadScratch scratch;
  Limb* x = scratch.take(4 * n + limb_ops::division_scratch(n, std::max<std::size_t>(m, 2)) + 1);
  Limb *y = x + n, *next_x = y + n, *next_y = next_x + n, *free_scratch = next_y + n;
  std::copy_n(a.data(), n, x);
  std::copy_n(b.data(), m, y);

  while (n > 2 && m > 0) {  // x >= y
    Steps steps;
    if (m + 1 >= n) {
      const int shift = std::countl_zero(x[n - 1]);
      const auto top = [n, shift](const Limb* limbs, std::size_t length) {
        const DoubleLimb high = static_cast<DoubleLimb>(length == n ? limbs[n - 1] : 0) << 64 | limbs[n - 2];
        return shift == 0 ? high : high << shift | limbs[n - 3] >> (64 - shift);
      };
      steps = simulate(top(x, n), top(y, m));
    }
    if (!steps.none()) {
      std::fill(y + m, y + n, 0);
      if (steps.odd) {
        combine(next_x, steps.b, y, steps.a, x, n);
        combine(next_y, steps.c, x, steps.d, y, n);
      } else {
        combine(next_x, steps.a, x, steps.b, y, n);
        combine(next_y, steps.d, y, steps.c, x, n);
      }
      std::swap(x, next_x);
      std::swap(y, next_y);
    } else if (m == 1) {
      y[0] = gcd_limb(y[0], limb_ops::LimbDivisor(y[0]).remainder(x, n));
      return {y[0]};
    } else {
      limb_ops::divide(nullptr, next_y, x, n, y, m, free_scratch);
      std::swap(x, y);
      std::swap(y, next_y);
      n = m;
    }
    m = limb_ops::significant(y, std::min(n, m));
    n = limb_ops::significant(x, n);
  }
  if (m == 0) return n == 0 ? LimbVector{0} : LimbVector(x, x + n);
  const auto whole = [](const Limb* limbs, std::size_t length) {
    return length == 2 ? static_cast<DoubleLimb>(limbs[1]) << 64 | limbs[0] : limbs[0];
  };
  const DoubleLimb result = gcd_two_limbs(whole(x, n), whole(y, m));
  if (result >> 64 == 0) return {static_cast<Limb>(result)};
  return {static_cast<Limb>(result), static_cast<Limb>(result >> 64)};
}

}  // namespace morvex_numeric::kernel
