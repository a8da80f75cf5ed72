/*
 * Checks the rho search against fixed rows and against a plain walk that takes a gcd after each
 * round. Both sides must start at the same value and step the same way, so the walk repeats the
 * rule that turns the seed into a start.
 */
#include "morvex-engine/src/domains/number_theory/factor/rho.hpp"

#include "morvex-engine/tests/domains/number_theory/numbers.hpp"

namespace morvex_engine::number_theory {
namespace {

TEST(PollardRho, AnswersInTheFirstRoundThatShowsAFactor) {
  const std::tuple<Integer, uint64_t, const char*> rows[] = {
      {1, 100, "none"},
      {2, 0, "2"},
      {power(2, 70), 0, "2"},
      {8051, 0, "none"},
      {8051, 5, "none"},
      {8051, 6, "97"},
      {power(2, 67, -1), 15612, "none"},
      {power(2, 67, -1), 15613, "193707721"},
      {1009, UINT64_MAX, "none"},  // meets n itself, and doesn't start again
  };
  for (const auto& [n, rounds, expected] : rows) EXPECT_EQ(show(pollard_rho(n, 1, 1, rounds)), expected) << show(n);
}

std::string round_by_round(const Integer& n, uint64_t seed, int64_t c, uint64_t rounds) {
  const auto next = [&](const Integer& v) {
    return Integer::rem_euclid(Integer::add(Integer::mul(v, v), c), n).value();
  };
  Integer x = seed % 1000003 + 2, y = x.clone();
  while (rounds-- > 0) {
    x = next(x);
    y = next(next(y));
    const Integer divisor = Integer::gcd(Integer::sub(x, y), n);
    // Once x and y meet, their difference is 0 and the gcd is n itself, which counts as no factor.
    if (!divisor.is_one()) return divisor == n ? "none" : show(divisor);
  }
  return "none";
}

TEST(PollardRho, FindsInBlocksWhatItWouldFindRoundByRound) {
  Random random;
  for (int round = 0; round < 300; ++round) {
    // Two factors that tend to show in the same block, or any number, such as one that fills its word.
    Integer n = random.one_in(2) ? Integer::abs(random_integer(random))
                                 : Integer::mul(40009 * 40013, random.one_in(2) ? power(2, 61, -1) : Integer(1));
    // An even number answers 2 before any round, as the rows with 0 rounds show, and the plain
    // walk doesn't. Adding 1 also turns 0 into 1, which can serve as a modulus.
    if (!n.is_odd()) n = Integer::add(n, 1);
    const uint64_t seed = random(), rounds = random.below(400);
    const auto c = static_cast<int64_t>(random.corner());
    ASSERT_EQ(show(pollard_rho(n, seed, c, rounds)), round_by_round(n, seed, c, rounds))
        << show(n) << " " << seed << " " << c << " " << rounds;
  }
}

}  // namespace
}  // namespace morvex_engine::number_theory
