/*
 * Runs single p-1 attempts over fixed rows of number, seed and bound, and compares the divisor
 * found, or its absence, as text.
 */
#include "morvex-engine/src/domains/number_theory/factor/p_minus_1.hpp"

#include "morvex-engine/tests/domains/number_theory/numbers.hpp"

namespace morvex_engine::number_theory {
namespace {

TEST(PollardPMinus1, FindsAFactorWhosePredecessorIsSmooth) {
  // 1018 = 2 · 509, so bound 509 covers both predecessors and the gcd is n itself, which is no
  // answer.
  const std::tuple<int, uint64_t, uint32_t, const char*> rows[] = {
      {1009 * 1019, 9, 16, "1009"},
      {1009 * 1019, 9, 15, "none"},   // 1008 = 2^4 · 3^2 · 7
      {1009 * 1019, 1, 509, "none"},  // both at once
      {35, 1, 0, "none"},
      {35, 10'004, 1, "5"},  // the base is 3, or 6
      {15, 13, 2, "3"},      // a base of 0 becomes 2
      {1, 1, 16, "none"},
      {2 * 1009, 1, 16, "none"},
  };
  for (const auto& [n, seed, b1, expected] : rows) EXPECT_EQ(show(pollard_p1(n, seed, b1)), expected) << n << " " << b1;
}

}  // namespace
}  // namespace morvex_engine::number_theory
