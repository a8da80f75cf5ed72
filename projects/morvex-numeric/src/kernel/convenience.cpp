/*
 * Chooses algorithms by operand length and wraps the limb kernels in functions that return their
 * results as vectors. The arithmetic on slices follows one pattern: measure the operands without
 * their high zero limbs, allocate for the longest possible result, run the kernel and trim.
 * Products and long divisions borrow their working memory from a ThreadScratch.
 */
#include <algorithm>

#include "morvex-numeric/src/kernel/division.hpp"
#include "morvex-numeric/src/kernel/kernels.hpp"
#include "morvex-numeric/src/kernel/limb_ops.hpp"
#include "morvex-numeric/src/kernel/precondition.hpp"
#include "morvex-numeric/src/kernel/product.hpp"
#include "morvex-numeric/src/kernel/thread_scratch.hpp"

namespace morvex_numeric {

ProductAlgorithm choose_product(std::size_t longer_limbs, bool allow_karatsuba, bool allow_toom3) {
  // Toom3 is asked first; where it isn't allowed, the product can still fall back to Karatsuba.
  if (longer_limbs >= toom3_threshold && allow_toom3) return ProductAlgorithm::Toom3;
  if (longer_limbs >= karatsuba_threshold && allow_karatsuba) return ProductAlgorithm::Karatsuba;
  return ProductAlgorithm::Schoolbook;
}

DivisionAlgorithm choose_division(std::size_t dividend_limbs, std::size_t divisor_limbs, bool allow_blocks) {
  // The dividend must be at least twice as long as the divisor: 100 limbs by 50 go by blocks, 100
  // by 51 by Knuth.
  const bool blocks = dividend_limbs >= 64 && dividend_limbs >= 2 * divisor_limbs && allow_blocks;
  return blocks ? DivisionAlgorithm::Blocks : DivisionAlgorithm::Knuth;
}

}  // namespace morvex_numeric

namespace morvex_numeric::kernel {

namespace {

LimbVector trimmed(LimbVector x) {
  // At least one limb stays, so a zero result becomes {0} and not an empty vector.
  x.resize(std::max<std::size_t>(limb_ops::significant(x.data(), x.size()), 1));
  return x;
}

LimbVector canonical(Limbs x) {
  x = LimbBuffer::as_canonical(x);
  return x.empty() ? LimbVector{0} : LimbVector(x.begin(), x.end());
}

}  // namespace

std::size_t normalized_length(Limbs x) { return LimbBuffer::as_canonical(x).size(); }

// An empty slice doesn't count as zero here, which is why mul and div_rem test for it separately.
bool is_zero(Limbs x) { return !x.empty() && limb_ops::significant(x.data(), x.size()) == 0; }

std::strong_ordering cmp_slice(Limbs a, Limbs b) {
  const std::size_t n = normalized_length(a), m = normalized_length(b);
  // Without high zero limbs the longer magnitude is the larger one, so limbs are compared only at
  // equal length. An empty slice has length 0 and orders before {0}.
  if (n != m) return n <=> m;
  return limb_ops::compare(a.data(), b.data(), n) <=> 0;
}

ShortProduct mul_2(Limb a0, Limb a1, Limb b0, Limb b1) {
  const Limb a[2] = {a0, a1}, b[2] = {b0, b1};
  ShortProduct product;
  limb_ops::multiply_schoolbook(product.limbs, a, 2, b, 2);
  product.length = static_cast<std::uint8_t>(limb_ops::significant(product.limbs, 4));
  return product;
}

ShortProduct mul_2x1(Limb a0, Limb a1, Limb b) {
  const Limb a[2] = {a0, a1};
  // The initializer clears the fourth limb, which nothing below writes: the kernel fills two and
  // its carry is the third.
  ShortProduct product = {};
  product.limbs[2] = limb_ops::mul_limb(product.limbs, a, 2, b);
  product.length = static_cast<std::uint8_t>(limb_ops::significant(product.limbs, 3));
  return product;
}

LimbVector mul(Limbs a, Limbs b) {
  if (a.empty() || b.empty() || is_zero(a) || is_zero(b)) return {0};
  const std::size_t n = normalized_length(a), m = normalized_length(b);
  ThreadScratch scratch;
  // n + m limbs hold any product, but the highest may be 0: 3 * 4 leaves {12, 0}, which is trimmed
  // to {12}.
  LimbVector product(n + m);
  limb_ops::multiply(product.data(), a.data(), n, b.data(), m,
                     scratch.take(limb_ops::product_scratch(std::min(n, m), ProductAlgorithm::Toom3)));
  return trimmed(std::move(product));
}

LimbVector add_n(Limbs a, Limbs b) {
  std::size_t n = normalized_length(a), m = normalized_length(b);
  // Puts the longer operand first, so that n sizes the sum. The extra limb takes the carry: 2^64 -
  // 1 plus 1 gives {0, 1}.
  if (n < m) std::swap(a, b), std::swap(n, m);
  LimbVector sum(n + 1);
  sum[n] = limb_ops::add(sum.data(), a.data(), n, b.data(), m);
  return trimmed(std::move(sum));
}

LimbVector mul_1(Limbs a, Limb scalar) {
  const std::size_t n = normalized_length(a);
  LimbVector product(n + 1);
  product[n] = limb_ops::mul_limb(product.data(), a.data(), n, scalar);
  return trimmed(std::move(product));
}

LimbVector sub_n(Limbs a, Limbs b) {
  const std::size_t n = normalized_length(a), m = normalized_length(b);
  // A shorter a is caught here, before the kernel runs and n sizes the result; a smaller one of
  // equal length shows only in the borrow afterwards.
  require(n >= m, "unlimited");
  LimbVector difference(n);
  const Limb borrow = limb_ops::sub(difference.data(), a.data(), n, b.data(), m);
  require(borrow == 0, "unlimited");
  return trimmed(std::move(difference));
}

std::pair<LimbVector, LimbVector> div_rem(Limbs a, Limbs b) {
  require(!b.empty() && !is_zero(b), "unlimited");
  // Beyond this line a is at least b, so n >= m and the quotient length n - m + 1 can't wrap
  // around. With 5 limbs by 2 the quotient gets 4 and the remainder 2.
  if (cmp_slice(a, b) < 0) return {LimbVector{0}, canonical(a)};
  const std::size_t n = normalized_length(a), m = normalized_length(b);
  LimbVector quotient(n - m + 1), remainder(m);
  if (m == 1) {
    remainder[0] = limb_ops::LimbDivisor(b[0]).divide(quotient.data(), a.data(), n);
  } else {
    ThreadScratch scratch;
    limb_ops::divide(quotient.data(), remainder.data(), a.data(), n, b.data(), m,
                     scratch.take(limb_ops::division_scratch(n, m)));
  }
  return {trimmed(std::move(quotient)), trimmed(std::move(remainder))};
}

std::uint64_t karatsuba_scratch_limbs(std::uint64_t n) {
  std::uint64_t total = 0;
  while (n >= karatsuba_threshold) {
    // Rounds up without computing n + 1, which would overflow for the largest n.
    const std::uint64_t half = n / 2 + n % 2;
    std::uint64_t level;
    // Each level adds 8 * half + 4 limbs: n = 100 adds 404 and goes on with 51. On overflow the
    // result is the largest 64-bit value, which exceeds every budget a limb request can carry.
    if (__builtin_mul_overflow(half, 8, &level) || __builtin_add_overflow(total, level, &total) ||
        __builtin_add_overflow(total, 4, &total))
      return ~std::uint64_t{0};
    // Since 3 leads back to 3, the loop relies on karatsuba_threshold being above 3.
    n = half + 1;
  }
  return total;
}

}  // namespace morvex_numeric::kernel
