/*
 * Compares the multiplier for each bound from 0 to 300 with a running lcm: bound 0 gives 1, bound
 * 4 gives 12.
 */
#include "morvex-engine/src/domains/number_theory/factor/multiplier.hpp"

#include "morvex-engine/tests/domains/number_theory/numbers.hpp"

namespace morvex_engine::number_theory {
namespace {

TEST(StageOneMultiplier, IsTheLcmOfAllNumbersUpToTheBound) {
  Integer expected = 1;
  for (uint32_t b1 = 0; b1 <= 300; expected = lcm(expected, ++b1))
    ASSERT_EQ(show(*StageOneMultiplier(b1).paid_for(1, {})), show(expected)) << b1;
}

}  // namespace
}  // namespace morvex_engine::number_theory
