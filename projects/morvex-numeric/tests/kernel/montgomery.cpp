/*
 * Checks modular powers, with and without precomputed Montgomery data, against repeated squaring
 * with a full division after each product. Odd moduli go through both ways, even ones through the
 * general entry alone.
 */
#include <gtest/gtest.h>

#include "morvex-numeric/src/kernel/power.hpp"
#include "morvex-numeric/tests/kernel/limbs.hpp"

namespace morvex_numeric::kernel {
namespace {

// Reads the exponent from its top bit down, squaring at each bit and multiplying by the base where
// the bit is 1: for 5, binary 101, that gives b, b^2, then b^4 * b. Starting from 1 mod m makes
// the answer 0 for modulus 1.
LimbVector plain_mod_pow(const LimbVector& base, const LimbVector& exponent, const LimbVector& m) {
  LimbVector result = div_rem(LimbVector{1}, m).second;
  for (std::uint64_t bit = bit_length(exponent); bit-- > 0;) {
    result = div_rem(mul(result, result), m).second;
    if (exponent[bit / 64] >> bit % 64 & 1) result = div_rem(mul(result, base), m).second;
  }
  return result;
}

TEST(ModPow, IsWhatProductsAndDivisionsGive) {
  Random random;
  for (int round = 0; round < 600; ++round) {
    const bool long_modulus = round % 100 == 0;  // beyond the length up to which Montgomery's form is used
    LimbVector m = random_limbs(random, long_modulus ? 260 : 1 + random.below(round % 10 == 0 ? 30 : 4));
    if (!random.one_in(3)) m[0] |= 1;
    const LimbVector base = random_limbs(random, 1 + random.below(m.size() + 2)),
                     exponent =
                         long_modulus ? LimbVector{random.below(1000)} : random_limbs(random, 1 + random.below(4));
    const LimbVector expected = plain_mod_pow(base, exponent, m);
    ASSERT_EQ(mod_pow(base, exponent, m), expected) << m.size();
    if (m[0] % 2 == 0) continue;
    const MontgomeryData data = montgomery_precompute(m);
    // m_prime is the negated inverse of the lowest limb modulo 2^64, so the product is -1, all
    // bits set. An even limb has no such inverse.
    ASSERT_EQ(data.m_prime * m[0], ~Limb{0});
    ASSERT_EQ(mod_pow_montgomery_precomputed(base, exponent, m, data.m_prime, data.r_squared), expected) << m.size();
    const LimbVector residue = div_rem(base, m).second;
    const LimbVector product = mul_mod_mont_with(residue, expected, m, data.m_prime);
    // A Montgomery product is x * y / R mod m. Multiplying by R^2 the same way adds R^2 / R = R,
    // which cancels the division and leaves the plain product.
    ASSERT_EQ(mul_mod_mont_with(product, data.r_squared, m, data.m_prime), div_rem(mul(residue, expected), m).second);
  }
}

TEST(ModPow, OfZeroAndOne) {
  const LimbVector two_limbs = {~Limb{0}, ~Limb{0}}, even = {0, 1}, one = {1}, zero = {0};
  for (const LimbVector& m : {LimbVector{7}, LimbVector{8}, two_limbs, even}) {
    EXPECT_EQ(mod_pow(zero, zero, m), one);
    EXPECT_EQ(mod_pow(zero, one, m), zero);
    EXPECT_EQ(mod_pow(m, LimbVector{5}, m), zero);
  }
  // Everything is 0 modulo 1, even a power with exponent 0, which is 1 for the moduli above.
  EXPECT_EQ(mod_pow(two_limbs, zero, one), zero);
}

}  // namespace
}  // namespace morvex_numeric::kernel
