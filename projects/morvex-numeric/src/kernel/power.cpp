// Roots by Newton's iteration from above, y = ((k - 1) x + v / x^(k - 1)) / k, which falls until it reaches the root
// rounded down. The start is the root of v's upper half, found the same way: it has half the root's digits, so one or
// two steps remain at each length.
#include "morvex-numeric/src/kernel/power.hpp"

#include <algorithm>
#include <bit>
#include <cassert>
#include <cmath>

#include "morvex-numeric/src/kernel/limb_ops.hpp"
#include "morvex-numeric/src/kernel/product.hpp"
#include "morvex-numeric/src/kernel/thread_scratch.hpp"

namespace morvex_numeric::kernel {

namespace {

constexpr std::uint64_t start_bits = 40;  // of a root that floating-point numbers give to within 1

// Keeps one limb at least, so zero is {0} and not an empty vector.
void trim(LimbVector& x) { x.resize(std::max<std::size_t>(limb_ops::significant(x.data(), x.size()), 1)); }

// 2^(log2(x) / index), and 1 more to be above the root.
Limb start_root(Limbs x, std::uint32_t index) {
  // Only the top 64 bits enter the logarithm; the dropped ones count as a power of two. For 2^100
  // and index 5, dropped is 37 and top 2^63, so the logarithm is 100 and the start 2^20 + 1.
  const std::uint64_t bits = bit_length(x), dropped = bits > 64 ? bits - 64 : 0;
  const Limb top = dropped > 0 ? shift_right(x, dropped)[0] : x[0];
  const double logarithm = std::log2(static_cast<double>(top)) + static_cast<double>(dropped);
  return static_cast<Limb>(std::exp2(logarithm / index)) + 1;
}

// As x is at least 2, the power overflows after 64 steps at the latest, however large the exponent
// is.
bool power_exceeds(Limb x, std::uint32_t exponent, Limb limit) {  // x >= 2
  Limb power = 1;
  for (; exponent > 0; --exponent)
    if (__builtin_mul_overflow(power, x, &power) || power > limit) return true;
  return false;
}

}  // namespace

std::uint64_t bit_length(Limbs x) {
  const std::size_t n = limb_ops::significant(x.data(), x.size());
  return n == 0 ? 0 : 64 * n - static_cast<std::uint64_t>(std::countl_zero(x[n - 1]));
}

LimbVector shift_left(Limbs x, std::uint64_t bits) {
  // A shift by 70 moves everything up one whole limb and 6 bits; the extra limb takes the bits
  // that leave the top.
  LimbVector result(x.size() + bits / 64 + 1);
  result.back() = limb_ops::shift_left(result.data() + bits / 64, x.data(), x.size(), bits % 64);
  trim(result);
  return result;
}

LimbVector shift_right(Limbs x, std::uint64_t bits) {
  // Nothing is left of x, and subspan would have no limb to start from.
  if (bits / 64 >= x.size()) return {0};
  x = x.subspan(bits / 64);
  LimbVector result(x.size());
  limb_ops::shift_right(result.data(), x.data(), x.size(), bits % 64);
  trim(result);
  return result;
}

LimbVector pow(Limbs base, std::uint32_t exponent) {
  if (exponent == 0) return {1};
  const std::uint64_t bits = bit_length(base);
  if (bits == 0) return {0};
  // The product of bit lengths bounds the result. The 2 spare limbs are needed because square and
  // multiply write their full length, even where the top limb comes out as 0.
  const std::size_t base_length = (bits + 63) / 64, room = bits * exponent / 64 + 2;
  LimbVector result(room), next(room);
  std::copy_n(base.data(), base_length, result.data());
  std::size_t n = base_length;
  ThreadScratch scratch;
  Limb* memory = scratch.take(limb_ops::product_scratch(room / 2 + 1, ProductAlgorithm::Toom3));
  // The top bit of the exponent is already in result, which starts as the base. For 13 = 1101 in
  // binary the powers are 1, 3, 6 and 13.
  for (int bit = std::bit_width(exponent) - 2; bit >= 0; --bit) {
    limb_ops::square(next.data(), result.data(), n, memory);
    n = limb_ops::significant(next.data(), 2 * n);
    result.swap(next);
    if (exponent >> bit & 1) {
      limb_ops::multiply(next.data(), result.data(), n, base.data(), base_length, memory);
      n = limb_ops::significant(next.data(), n + base_length);
      result.swap(next);
    }
  }
  result.resize(n);
  return result;
}

LimbVector nth_root(Limbs x, std::uint32_t index) {
  assert(index >= 2);
  const std::uint64_t bits = bit_length(x);
  if (bits == 0) return {0};
  // x is below 2^bits, so its root is below 2.
  if (index >= bits) return {1};
  if (bits <= 64) {
    Limb root = start_root(x, index);
    while (root > 1 && power_exceeds(root, index, x[0])) --root;
    return {root};
  }
  // The root's length in bits, rounded up: 300 bits and index 3 give 100, so 50 are dropped from
  // the root and 150 from x.
  const std::uint64_t root_bits = (bits - 1) / index + 1, dropped = root_bits / 2;
  // Adding 1 before shifting back makes up for all dropped bits and keeps the start above the
  // root.
  LimbVector root = root_bits <= start_bits
                        ? LimbVector{start_root(x, index)}
                        : shift_left(add_n(nth_root(shift_right(x, dropped * index), index), LimbVector{1}), dropped);
  for (;;) {
    const LimbVector quotient = div_rem(x, pow(root, index - 1)).first;
    LimbVector next = div_rem(add_n(mul_1(root, index - 1), quotient), LimbVector{index}).first;
    // The first step that doesn't fall ends the search; this holds only for a start that isn't
    // below the root.
    if (cmp_slice(next, root) >= 0) return root;
    root = std::move(next);
  }
}

}  // namespace morvex_numeric::kernel
