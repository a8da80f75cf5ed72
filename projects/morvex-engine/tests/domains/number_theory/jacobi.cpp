/*
 * Tests the Jacobi symbol against modular powers for primes, then uses it to check the Kronecker
 * symbol where both are defined, and last pins Kronecker values, among them those for zero,
 * negative and even bottoms.
 */
#include "morvex-engine/src/domains/number_theory/jacobi.hpp"

#include "morvex-engine/tests/domains/number_theory/numbers.hpp"

namespace morvex_engine::number_theory {
namespace {

TEST(Jacobi, IsEulersCriterionForAPrime) {
  Random random;
  const Integer primes[] = {3, 5, 7, 17, 1000003, power(2, 64, -59), power(2, 64, 13), power(2, 127, -1)};
  for (const Integer& p : primes) {
    for (int round = 0; round < 100; ++round) {
      const Integer a = random_integer(random);
      // Dividing an odd p by 2 drops the half and gives (p - 1) / 2. reduce turns -1 into p - 1 to
      // match the power: 3 modulo 7 has 3^3 = 27, which leaves 6.
      ASSERT_TRUE(modulus(p.clone()).reduce(jacobi_symbol(a, p).value()) ==
                  Integer::mod_pow(a, Integer::div(p, 2).value(), p).value())
          << show(a) << " " << show(p);
    }
  }
}

TEST(Jacobi, NeedsAPositiveOddNumberAndIsMultiplicativeInIt) {
  Random random;
  for (int round = 0; round < 1000; ++round) {
    const Integer a = random_integer(random), m = random_integer(random), n = random_integer(random);
    SCOPED_TRACE(show(a) + " " + show(m) + " " + show(n));
    const auto symbol = jacobi_symbol(a, n);
    ASSERT_EQ(symbol.has_value(), n.is_positive() && n.is_odd());
    ASSERT_TRUE(!symbol || symbol == kronecker_symbol(a, n));
    // The product rule can fail at 0: for a = -1, m = -1, n = 0 the left side is 1 and the right
    // is -1 · 1.
    if (m.is_zero() || n.is_zero()) continue;
    ASSERT_EQ(kronecker_symbol(a, Integer::mul(m, n)), kronecker_symbol(a, m) * kronecker_symbol(a, n));
  }
}

TEST(Kronecker, KnowsZeroSignsAndTwos) {
  const std::tuple<int, int, int> rows[] = {
      {5, 0, 0},   {-1, 0, 1}, {0, 0, 0}, {-3, -1, -1}, {3, -1, 1},  {3, 2, -1},   {7, 2, 1}, {-1, 2, 1},
      {-3, 2, -1}, {4, 2, 0},  {2, 4, 0}, {3, 4, 1},    {5, 12, -1}, {-5, -7, -1}, {0, 1, 1}, {3, 9, 0},
  };
  for (const auto& [a, n, expected] : rows) EXPECT_EQ(kronecker_symbol(a, n), expected) << a << " " << n;
}

}  // namespace
}  // namespace morvex_engine::number_theory
