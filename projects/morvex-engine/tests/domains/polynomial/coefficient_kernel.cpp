/*
 * Checks coefficient arithmetic at two levels: CoefficientRing, including values and divisors it
 * must refuse, and FpWordKernel, whose results for word-sized primes must match the same operation
 * on long integers followed by a reduction. The size of the prime decides whether a ring gets a
 * word or a big kernel.
 */
#include "morvex-engine/src/domains/polynomial/coefficient_kernel.hpp"

#include <gtest/gtest.h>

#include "morvex-engine/tests/domains/polynomial/polynomials.hpp"

namespace morvex_engine::polynomial {
namespace {

using testing::Polynomials;

TEST(CoefficientRing, ComputesAndRefuses) {
  Polynomials p;
  const auto kernel = [&](std::string_view domain) { return *p.rings.coefficient_kernel(p.ring(domain, "x")); };
  const CoefficientRing *seven = kernel("7"), *big = kernel(testing::long_prime);
  const NumericValue half = *NumericValue::rational_i64(1, 2);
  EXPECT_TRUE(std::holds_alternative<FpWordKernel>(kernel(testing::largest_word_prime)->kernel()));
  EXPECT_TRUE(std::holds_alternative<FpBigKernel>(big->kernel()));

  // Prime field results lie in 0 to p - 1: -4 * 5 = -20 = 1 mod 7. For the big prime p, -1 / 2 is
  // (p - 1) / 2. 2 has no inverse modulo 6, so that division fails as fp_word_inv, not as a
  // division by zero.
  const std::pair<Result<NumericValue>, const char*> cases[] = {
      {seven->add(5, 4), "2"},
      {seven->mul(-4, 5), "1"},
      {seven->inv(3), "5"},
      {seven->neg(7), "0"},
      {seven->neg(3), "4"},
      {seven->div(1, 7), "MORVEX_DIVIDE_BY_ZERO"},
      {seven->add(half, 1), "coeff_integer_required"},
      {kernel("6")->div(1, 2), "fp_word_inv"},
      {big->neg(1), "18446744073709551628"},
      {big->div(-1, 2), "9223372036854775814"},
      {big->div(1, 0), "MORVEX_DIVIDE_BY_ZERO"},
      {kernel("Q")->div(3, 6), "1/2"},
      {kernel("Q")->div(3, 0), "MORVEX_DIVIDE_BY_ZERO"},
      {kernel("Z")->div(4, 2), "integer_field_division"},
  };
  for (const auto& [result, expected] : cases) {
    EXPECT_EQ(result ? result->to_render_string() : p.word(result.error()), expected);
  }
  EXPECT_EQ(big->inv(*Integer::parse(testing::long_prime)).error().code(), DiagnosticCode::ModularInverseMissing);
}

TEST(FpWordKernel, AgreesWithLongNumbers) {
  Random random;
  // The primes sit at the edges of a word: the smallest one, one just under 2^31, one on each side
  // of 2^63, above which a + b can overflow 64 bits, and one just under 2^64.
  for (uint64_t prime : {2ul, 2147483629ul, 9223372036854775783ul, 9223372036854775837ul, 18446744073709551557ul}) {
    const FpWordKernel field(prime);
    const Modulus modulus = *Modulus::make(prime);
    for (int round = 0; round < 500; ++round) {
      const uint64_t word = random.corner(), a = random.one_in(4) ? prime - 1 : random.corner() % prime,
                     b = word % prime;
      ASSERT_EQ(field.add(a, b), modulus.reduce(Integer::add(a, b)));
      ASSERT_EQ(field.sub(a, b), modulus.reduce(Integer::sub(a, b)));
      ASSERT_EQ(field.mul(a, b), modulus.reduce(Integer::mul(a, b)));
      // word goes in unreduced: a prepared multiplier has to accept factors that aren't below the
      // prime.
      ASSERT_EQ(field.mul(field.multiplier(a), word), field.mul(a, b));
      ASSERT_EQ(field.reduce(Integer::neg(Integer::mul(a, word))), field.neg(field.mul(a, b)));
      ASSERT_TRUE(a == 0 || field.mul(a, *field.inverse(a)) == 1);
    }
  }
}

}  // namespace
}  // namespace morvex_engine::polynomial
