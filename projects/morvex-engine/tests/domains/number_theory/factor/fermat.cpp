/*
 * Checks fermat_split against a table of numbers, round limits and expected factors.
 */
#include "morvex-engine/src/domains/number_theory/factor/fermat.hpp"

#include "morvex-engine/tests/domains/number_theory/numbers.hpp"

namespace morvex_engine::number_theory {
namespace {

// For 5959 the squares start at 78: 78² and 79² fail, then 80² - 5959 = 21², so round three gives
// 80 - 21 = 59.
TEST(Fermat, FindsTheFactorNearestToTheRoot) {
  const std::tuple<Integer, uint64_t, const char*> rows[] = {
      {1, 9, "none"},       {2, 9, "none"},
      {10, 0, "2"},         {49, 0, "none"},
      {49, 1, "7"},         {5959, 2, "none"},
      {5959, 3, "59"},      {315, 9, "15"},
      {1009, 1000, "none"}, {Integer::mul(power(2, 99, 255), power(2, 99, 1001)), 1, "633825300114114700748351602943"},
  };
  for (const auto& [n, rounds, expected] : rows) EXPECT_EQ(show(fermat_split(n, rounds)), expected) << show(n);
}

}  // namespace
}  // namespace morvex_engine::number_theory
