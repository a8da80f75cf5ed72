#include "morvex-engine/src/domains/number_theory/factor/ecm.hpp"

#include "morvex-engine/tests/domains/number_theory/numbers.hpp"

namespace morvex_engine::number_theory {
namespace {

TEST(EllipticCurves, FindTheFactorOfTheFirstCurveThatShowsOne) {
  const std::tuple<Integer, uint64_t, uint32_t, uint32_t, const char*> rows[] = {
      {3301710442101611, 12, 30, 2, "479"},
      {3301710442101611, 12, 30, 0, "none"},
      {31 * 1009, 0, 0, 1, "31"},  // σ = 6: the curve can't be set up, since 31 divides σ² − 5
      {31 * 3, 0, 30, 1, "none"},  // and 3 divides 4σ
      {1, 12, 30, 2, "none"},
      {2 * 479, 12, 30, 2, "none"},
  };
  for (const auto& [n, seed, b1, curves, expected] : rows)
    EXPECT_EQ(show(ecm_stage_one(n, seed, b1, curves)), expected) << show(n);
}

// A prime far out of reach makes the number long, and changes nothing modulo the other.
TEST(EllipticCurves, SucceedOnTheSameCurvesInWordsAndInLongNumbers) {
  const Integer word = Integer::mul(1009, power(2, 54, -33)), wide = Integer::mul(1009, power(2, 127, -1));
  int found = 0;
  for (uint64_t seed = UINT64_MAX - 20; seed != 20; ++seed) {
    const auto factor = ecm_stage_one(word, seed, 12, 1);
    ASSERT_EQ(show(ecm_stage_one(wide, seed, 12, 1)), show(factor)) << seed;
    found += factor.has_value();
  }
  EXPECT_TRUE(found > 5 && found < 36) << found;
}

}  // namespace
}  // namespace morvex_engine::number_theory
