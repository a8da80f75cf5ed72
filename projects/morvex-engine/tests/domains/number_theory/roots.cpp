/*
 * Holds integer square roots to their defining inequality on 1000 random integers, and
 * perfect-power decomposition to a table of exact answers. Results are compared as text, where a
 * missing one reads "none".
 */
#include "morvex-engine/src/domains/number_theory/roots.hpp"

#include "morvex-engine/tests/domains/number_theory/numbers.hpp"

namespace morvex_engine::number_theory {
namespace {

TEST(Isqrt, LiesBetweenTwoSquares) {
  Random random;
  for (int round = 0; round < 1000; ++round) {
    const Integer n = Integer::abs(random_integer(random)), root = isqrt(n), square = power(n.clone(), 2);
    ASSERT_TRUE(power(root.clone(), 2) <= n && n < power(Integer::add(root, 1), 2)) << show(n);
    ASSERT_EQ(show(isqrt_if_exact(square)), show(n));
    // One more than a square is a square only for 0 + 1 = 1, since n^2 + 1 < (n + 1)^2 for n > 0.
    ASSERT_EQ(isqrt_if_exact(Integer::add(square, 1)).has_value(), n.is_zero());
  }
  EXPECT_EQ(show(isqrt(-9)), "0");
  EXPECT_EQ(show(isqrt_if_exact(-4)), "none");
}

TEST(PerfectPower, HasTheLargestExponent) {
  // A negative number needs an odd exponent: -64 is -4^3, while -16 has none above 1.
  const std::pair<Integer, const char*> rows[] = {
      {4, "2^2"},
      {64, "2^6"},
      {729, "3^6"},
      {-64, "-4^3"},
      {-8, "-2^3"},
      {-16, "none"},
      {10, "none"},
      {2, "none"},
      {1, "none"},
      {0, "none"},
      {-1, "none"},
      {power(6, 70), "6^70"},
      {power(6, 70, 1), "none"},
      {power(-9, 67), "-9^67"},
      {power(2, 10007), "2^10007"},
      {power(power(2, 64, 13), 12), "18446744073709551629^12"},
  };
  for (const auto& [n, expected] : rows) EXPECT_EQ(show(perfect_power_decomposition(n)), expected);
}

}  // namespace
}  // namespace morvex_engine::number_theory
