/*
 * Pins exact cofactors on fixed rows, then checks the identities between gcd, cofactors and lcm on
 * random operands of either sign.
 */
#include "morvex-engine/src/domains/number_theory/gcd.hpp"

#include "morvex-engine/tests/domains/number_theory/numbers.hpp"

namespace morvex_engine::number_theory {
namespace {

TEST(ExtendedGcd, GivesTheCofactorsOfEuclid) {
  // 240 · -9 + 46 · 47 = -2160 + 2162 = 2. Negating an operand here negates its own cofactor.
  const std::tuple<Integer, Integer, const char*> rows[] = {
      {240, 46, "2 -9 47"},
      {-240, 46, "2 9 47"},
      {46, -240, "2 47 9"},
      {0, 0, "0 1 0"},
      {-5, 0, "5 -1 0"},
      {0, -5, "5 0 -1"},
      {7, 7, "7 0 1"},
      {power(2, 70, 1), Integer::neg(power(3, 40)), "1 -2095444033384104163 -203481801323349349476"},
  };
  for (const auto& [a, b, expected] : rows) EXPECT_EQ(show(extended_gcd(a, b)), expected);
}

TEST(ExtendedGcd, CombinesToTheGcdWhichTimesTheLcmIsTheProduct) {
  Random random;
  for (int round = 0; round < 2000; ++round) {
    const Integer a = random_integer(random), b = random_integer(random);
    SCOPED_TRACE(show(a) + " " + show(b));
    const auto [gcd, x, y] = extended_gcd(a, b);
    ASSERT_TRUE(gcd == Integer::gcd(a, b));
    ASSERT_TRUE(Integer::add(Integer::mul(a, x), Integer::mul(b, y)) == gcd);
    ASSERT_TRUE(Integer::mul(gcd, lcm(a, b)) == Integer::abs(Integer::mul(a, b)));
  }
  // With both operands 0 the product identity reads 0 · lcm = 0 and holds for any lcm, so the
  // value is pinned here.
  EXPECT_EQ(show(lcm(0, 0)), "0");
}

}  // namespace
}  // namespace morvex_engine::number_theory
