/*
 * Checks the search for a fraction n/d with n = c · d modulo m: by fixed rows, by trying the
 * fractions of small moduli, and by the congruence alone on long random operands.
 */
#include "morvex-engine/src/domains/number_theory/reconstruction.hpp"

#include <algorithm>
#include <numeric>

#include "morvex-engine/tests/domains/number_theory/numbers.hpp"

namespace morvex_engine::number_theory {
namespace {

TEST(RationalReconstruction, AnswersTheFirstFractionWithinTheBoundsThatHasTheResidue) {
  // 3 · 68 = 204 leaves 2 modulo 101, hence 2/3. The default bounds shut out 8/1, and a numerator
  // bound of 8 lets it in.
  const std::tuple<int, int, std::optional<Integer>, std::optional<Integer>, const char*> rows[] = {
      {68, 101, std::nullopt, std::nullopt, "2/3"},
      {-51, 101, std::nullopt, std::nullopt, "-1/2"},
      {101, 101, 0, std::nullopt, "0/1"},
      {8, 101, std::nullopt, std::nullopt, "no candidate"},
      {8, 101, 8, std::nullopt, "8/1"},
      {8, 101, 0, 1000, "no candidate"},
      {16, 105, std::nullopt, std::nullopt, "no candidate"},  // 7/7 isn't 1
      {3, 8, 2, 3, "1/3"},                                    // nor is 2/-2 -1
      {68, 101, std::nullopt, 0, "invalid bounds"},
      {68, 101, 7, -1, "invalid bounds"},
      {68, 101, -1, 7, "invalid bounds"},
  };
  for (const auto& [residue, m, top, bottom, expected] : rows) {
    // A null pointer stands for a bound left to its default.
    EXPECT_EQ(show(rational_reconstruction(residue, modulus(m), top ? &*top : nullptr, bottom ? &*bottom : nullptr)),
              expected);
  }
}

TEST(RationalReconstruction, AgreesWithTryingEveryFraction) {
  Random random;
  for (int64_t m = 2; m <= 60; ++m) {
    for (int64_t c = 0; c < m; ++c) {
      const int64_t top = random.between(0, 9), bottom = random.between(1, 9);
      std::vector<std::string> all;
      // std::gcd(0, d) is d, so zero is listed just as 0/1.
      for (int64_t d = 1; d <= bottom; ++d)
        for (int64_t n = -top; n <= top; ++n)
          if (std::gcd(n, d) == 1 && (n - c * d) % m == 0) all.push_back(show(n) + "/" + show(d));
      const Integer numerator_bound = top, denominator_bound = bottom;
      const auto found = rational_reconstruction(c, modulus(m), &numerator_bound, &denominator_bound);
      // Cross-multiplied, two different fractions with this residue differ by at least m, and
      // within the bounds by at most 2 · top · bottom. While that is below m, an existing fraction
      // is unique and must be found; from m on, giving none is accepted.
      ASSERT_TRUE(found ? std::ranges::count(all, show(found)) == 1 : all.empty() || 2 * top * bottom >= m)
          << c << " mod " << m << " within " << top << "/" << bottom << ": " << show(found);
    }
  }
}

TEST(RationalReconstruction, KeepsTheResidueOfLongNumbers) {
  Random random;
  for (int round = 0; round < 1000; ++round) {
    const Integer c = random_integer(random);
    const Modulus m = random_modulus(random);
    const auto found = rational_reconstruction(c, m);
    ASSERT_TRUE(!found || m.reduce(found->numerator()) == m.reduce(Integer::mul(c, found->denominator())));
  }
}

}  // namespace
}  // namespace morvex_engine::number_theory
