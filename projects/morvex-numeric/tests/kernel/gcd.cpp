/*
 * Compares the fast gcd with Euclid's algorithm on random operands, then with hand-picked powers
 * of two, zeros and numbers of the form 2^n - 1.
 */
#include <gtest/gtest.h>

#include "morvex-numeric/src/kernel/power.hpp"
#include "morvex-numeric/tests/kernel/limbs.hpp"

namespace morvex_numeric::kernel {
namespace {

// The remainder is computed before exchange replaces b, so a takes the old b and b takes a mod b.
// If a is the smaller one, the first turn just swaps them.
LimbVector gcd_by_divisions(LimbVector a, LimbVector b) {
  while (!is_zero(b)) a = std::exchange(b, div_rem(a, b).second);
  return a;
}

TEST(Gcd, IsWhatDivisionsGive) {
  Random random;
  for (int round = 0; round < 3000; ++round) {
    const std::size_t longest = round % 50 == 0 ? 100 : round % 5 == 0 ? 20 : 4;
    const LimbVector a = random_limbs(random, 1 + random.below(longest)),
                     b = random_limbs(random, 1 + random.below(longest)),
                     factor = random_limbs(random, 1 + random.below(longest));
    const LimbVector expected = gcd_by_divisions(a, b);
    ASSERT_EQ(gcd_limbs_raw(a, b), expected);
    // gcd(a * f, b * f) is gcd(a, b) * f, which gives pairs with a large common factor; random
    // pairs seldom have one.
    ASSERT_EQ(gcd_limbs_raw(mul(a, factor), mul(b, factor)), mul(expected, factor));
  }
}

TEST(Gcd, OfPowersAndZeros) {
  const auto power = [](std::uint64_t n) { return shift_left(LimbVector{1}, n); };
  const auto below = [&](std::uint64_t n) { return sub_n(power(n), LimbVector{1}); };
  // The last rows rest on gcd(2^x - 1, 2^y - 1) = 2^gcd(x, y) - 1: 1500 and 900 have gcd 300.
  const LimbVector zero = {0}, cases[][3] = {
                                   {zero, zero, zero},
                                   {zero, power(200), power(200)},
                                   {power(200), {0, 0}, power(200)},
                                   {power(129), power(128), power(128)},
                                   {mul_1(power(129), 3), power(130), power(129)},
                                   {below(1500), below(900), below(300)},
                                   {below(1500), below(1500), below(1500)},
                               };
  for (const auto& [a, b, expected] : cases) EXPECT_EQ(gcd_limbs_raw(a, b), expected);
}

}  // namespace
}  // namespace morvex_numeric::kernel
