/*
 * Checks the solvers for systems of congruences and for a single linear one. Small moduli are
 * compared with a search through every residue, and long ones with a number that is known
 * beforehand. The answers are compared as text.
 */
#include "morvex-engine/src/domains/number_theory/congruence.hpp"

#include <numeric>

#include "morvex-engine/tests/domains/number_theory/numbers.hpp"

namespace morvex_engine::number_theory {
namespace {

// Residues are reduced first: -3 mod 4 and 8 mod 6 become 1 and 2, hence difference -1. In the
// four-part system the first two join to 9 mod 12, which clashes with 2 mod 9 by 7. The 0 in "0
// against 2" stands for that joined part, as 1 mod 4 and 2 mod 9 alone would agree.
TEST(ChineseRemainder, JoinsASystemOrNamesTheFirstCongruenceThatDoesNotFit) {
  const std::string invalid =
      "InvalidInput: MORVEX_DOMAIN_ERROR details={domain=number_theory, operation=chinese_remainder, reason=";
  const auto solved = [](std::initializer_list<int64_t> residues, std::initializer_list<int64_t> moduli) {
    return show(chinese_remainder(list<Integer>(residues), list<Modulus>(moduli)));
  };
  EXPECT_EQ(solved({2, 3, 2}, {3, 5, 7}), "Exact: 23 mod 105");
  EXPECT_EQ(solved({5}, {3}), "Exact: 2 mod 3");
  EXPECT_EQ(solved({-3, 8}, {4, 6}), "Exact: 0 against 1, gcd 2, difference -1");
  EXPECT_EQ(solved({1, 3, 2, 1}, {4, 6, 9, 5}), "Exact: 0 against 2, gcd 3, difference 7");
  EXPECT_EQ(solved({1, 2}, {3, 5, 7}), invalid + "residues_moduli_length_mismatch}");
  EXPECT_EQ(solved({}, {}), invalid + "empty_system}");
}

TEST(ChineseRemainder, AgreesWithTryingEveryResidue) {
  Random random;
  for (int64_t m1 = 2; m1 <= 60; ++m1) {
    for (int64_t m2 = 2; m2 <= 60; ++m2) {
      const int64_t r1 = random.between(-99, 99), r2 = random.between(-99, 99), both = std::lcm(m1, m2);
      // A solvable pair has exactly one solution below the lcm, so x reaching the lcm means there
      // is none. Negative differences do no harm, since only a zero remainder is tested.
      int64_t x = 0;
      while (x < both && ((x - r1) % m1 != 0 || (x - r2) % m2 != 0)) ++x;
      const std::string answer = show(chinese_remainder_pair(r1, modulus(m1), r2, modulus(m2)));
      if (x < both)
        ASSERT_EQ(answer, show(x) + " mod " + show(both));
      else
        ASSERT_TRUE(answer.starts_with("0 against 1, gcd " + show(std::gcd(m1, m2)) + ",")) << answer;
    }
  }
}

// Both residues come from the same x, so the pair always fits, even if the moduli share factors.
TEST(ChineseRemainder, FindsALongNumberFromItsResidues) {
  Random random;
  for (int round = 0; round < 500; ++round) {
    const Integer x = Integer::mul(random_integer(random), random_integer(random));
    const Modulus m1 = random_modulus(random), m2 = random_modulus(random), both = modulus(lcm(m1.value(), m2.value()));
    ASSERT_EQ(show(chinese_remainder_pair(x, m1, x, m2)), show(both.reduce(x)) + " mod " + show(both.value()));
  }
}

TEST(LinearCongruence, AgreesWithTryingEveryResidue) {
  Random random;
  for (int64_t m = 2; m <= 60; ++m) {
    for (int64_t a = -m; a <= m; ++a) {
      // Multiplying by a in about half the rounds makes the congruence certain to be solvable.
      const int64_t b = random.between(-9, 9) * (random.one_in(2) ? 1 : a), gcd = std::gcd(a, m);
      std::vector<int64_t> all;
      for (int64_t x = 0; x < m; ++x)
        if ((a * x - b) % m == 0) all.push_back(x);
      // Assumes no solution at first: the gcd does not divide b, and the remainder is brought into
      // 0 to gcd - 1. Otherwise the solutions are evenly spaced: 2x = 4 mod 6 has 2 and 5, written
      // "2 from 2 by 3 mod 6".
      std::string expected = "gcd " + show(gcd) + " leaves " + show((b % gcd + gcd) % gcd);
      if (all.size() == 1 || std::ssize(all) == m)
        expected = show(all[0]) + " mod " + show(m);
      else if (!all.empty())
        expected = show(all.size()) + " from " + show(all[0]) + " by " + show(all[1] - all[0]) + " mod " + show(m);
      ASSERT_EQ(show(solve_linear_congruence(a, b, modulus(m))), "Exact: " + expected) << a << " " << b << " " << m;
    }
  }
}

}  // namespace
}  // namespace morvex_engine::number_theory
