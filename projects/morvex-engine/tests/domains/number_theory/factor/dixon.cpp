/*
 * Checks which factor dixon_split returns for a number and a budget, including numbers it must
 * give up on.
 */
#include "morvex-engine/src/domains/number_theory/factor/dixon.hpp"

#include "morvex-engine/tests/domains/number_theory/numbers.hpp"

namespace morvex_engine::number_theory {
namespace {

// The factor 2 is found even with budget 0. The result need not be the smaller factor: 300320077 =
// 10007·30011 gives 30011.
TEST(Dixon, SplitsByItsBaseOrBySquares) {
  const std::tuple<Integer, uint64_t, const char*> rows[] = {
      {1, 9, "none"},
      {2, 9, "none"},
      {10, 0, "2"},
      {15, 0, "none"},
      {7 * 11 * 13, 1, "7"},
      {59, 9, "none"},
      {Integer::mul(397, power(2, 61, -1)), 1, "397"},
      {Integer::mul(401, power(2, 89, -1)), 1, "none"},  // beyond the largest base
      {700021300009, 450000, "100003"},
      {300320077, 450000, "30011"},
      {1000003, UINT64_MAX, "none"},  // ends when it has enough relations
  };
  for (const auto& [n, budget, expected] : rows) EXPECT_EQ(show(dixon_split(n, 18, budget)), expected) << show(n);
}

}  // namespace
}  // namespace morvex_engine::number_theory
