/*
 * Checks compute_groebner_basis and resume_groebner_basis through the text that show() gives: the
 * basis, the number of steps in brackets and, for a stopped run, the reason and the work left.
 * Tables pin the exact elements and their order, and random ideals are compared with the Plain
 * algorithm. A budget cuts off runs that would take too long.
 */
#include "morvex-engine/src/domains/polynomial/groebner/buchberger.hpp"

#include <gtest/gtest.h>

#include "morvex-engine/tests/domains/polynomial/groebner/plain.hpp"

namespace morvex_engine::polynomial::testing {
namespace {

struct Buchberger : ::testing::Test, Ideals {
  Result<GroebnerComputation> compute(List generators, uint32_t steps = no_limit, uint32_t elements = no_limit,
                                      StepMeter meter = {}) {
    return compute_groebner_basis(std::move(generators), rings, steps, elements, meter);
  }
  Result<GroebnerComputation> resume(Result<GroebnerComputation> stopped, uint32_t steps, uint32_t elements) {
    return resume_groebner_basis(std::move(stopped).value(), rings, steps, elements);
  }
};

TEST_F(Buchberger, GivesItsBasesUnscaledAndInTheirOrder) {
  const RingId lex = ring("Q", "xyz"), graded = ring("Q", "xy", MonomialOrder::graded_lex()), seven = ring("7", "xy");
  // For x^2 - y and xy - 1 the first step gives y(x^2 - y) - x(xy - 1) = x - y^2. Its leading x
  // divides both older leading terms, so these elements drop out in the end. In the exponent_add
  // row, z * z^4294967295 would pass 32 bits.
  const std::tuple<RingId, const char*, const char*> cases[]{
      {lex, "x^2 - y, xy - 1", "x - y^2, y^3 - 1 (3)"},
      {graded, "x^3 - 2xy, x^2 y - 2y^2 + x", "-x^2, -2y^2 + x, -2xy (5)"},
      {seven, "3x^2 + y, xy + 2", "5x + 5y^2, 6y^3 + 2 (3)"},
      {lex, "x + y, x + y + z", "x + y, -z (1)"},
      {lex, "x, y", "x, y (0)"},
      {lex, "x^2, x", "x (1)"},
      {lex, "x, 0, x", "x (1)"},
      {ring("Q", ""), "2, 3", "2 (0)"},
      // A generator comes back as it was given, but for multiples of the prime.
      {lex, "2/1 x + 4", "2/1 x + 4 (0)"},
      {seven, "14x^2 - x + 7y + 9", "-x + 9 (0)"},
      {seven, "7x", "groebner_zero_ideal"},
      // Only leading monomials are bounded by the layout.
      {lex, "x^65535 + y^70000", "x^65535 + y^70000 (0)"},
      {lex, "x^65536", "packed_exponent_overflow"},
      {lex, "x - y^70000, x - z", "packed_exponent_overflow"},
      {ring("Q", "abcdefghi"), "a - b^70000, a - c", "a - b^70000, -b^70000 + c (1)"},
      {lex, "x - z^4294967295, xz", "exponent_add"},
      // One reduction that meets more monomials than its table keeps.
      {seven, "x^65535, x - y", "x - y, y^65535 (1)"},
  };
  for (const auto& [in, generators, basis] : cases) EXPECT_EQ(show(compute(list(in, generators))), basis) << generators;
}

TEST_F(Buchberger, TakesTheNewestPairFirst) {
  // The step count depends on the order in which pairs are taken, so it pins that order where the
  // length of the basis alone wouldn't.
  const std::tuple<List, size_t, uint32_t> cases[]{
      {cyclic("Q", 4), 7, 86}, {katsura("Q", 3), 7, 76}, {katsura(word_prime, 4), 13, 373}};
  for (const auto& [generators, length, steps] : cases) {
    const GroebnerComputation result = compute(clone(generators)).value();
    EXPECT_EQ(result.basis.size(), length);
    EXPECT_EQ(result.certificate.step_count, steps);
  }
}

TEST_F(Buchberger, StopsAtItsLimitsAndGoesOn) {
  const auto generators = [&] { return list(ring("Q", "xy"), "x^2 - y, xy - 1"); };
  // One step adds x - y^2 as element 2 and queues its pairs with 0 and 1. If the element limit
  // forbids that, the remainder waits as the insertion, with its step already counted.
  const char* const first = "x^2 - y, xy - 1, x - y^2 (1); steps; pairs 0-2 1-2";
  const char* const full = "x^2 - y, xy - 1 (1); full; insert x - y^2; pairs";
  EXPECT_EQ(show(compute(generators(), 0)), "x^2 - y, xy - 1 (0); steps; pairs 0-1");
  EXPECT_EQ(show(compute(generators(), 1)), first);
  // Limits are totals over all runs: one step is done already, so resuming with limit 1 changes
  // nothing.
  EXPECT_EQ(show(resume(compute(generators(), 1), 1, no_limit)), first);
  EXPECT_EQ(show(compute(generators(), no_limit, 1)), full);
  EXPECT_EQ(show(resume(compute(generators(), no_limit, 1), no_limit, 2)), full);
  // Room for 3 elements lets the waiting insertion in without a further step.
  EXPECT_EQ(show(resume(compute(generators(), no_limit, 2), 1, 3)), first);
  EXPECT_EQ(show(resume(compute(generators(), no_limit, 2), 3, 4)), "x - y^2, y^3 - 1 (3)");
}

TEST_F(Buchberger, AgreesWithThePlainAlgorithm) {
  Random source;
  size_t compared = 0;
  for (const RingId in : all_kinds_of_rings()) {
    for (int round = 0; round < 8; ++round) {
      const List generators = random_generators(in, source);
      // Tight limits in some rounds make stopped states part of the comparison too.
      const uint32_t steps = source.one_in(3) ? source.below(8) : no_limit;
      const uint32_t elements = source.one_in(3) ? source.below(8) : no_limit;
      const auto result = compute(clone(generators), steps, elements, Budget{1500});
      if (ran_out(result)) continue;
      ++compared;
      ASSERT_EQ(show(result), show(Plain(rings, in).buchberger(generators, steps, elements))) << show(generators);
    }
  }
  EXPECT_GT(compared, 100u);
}

TEST_F(Buchberger, EndsWhenTheBudgetIsGone) {
  EXPECT_TRUE(ran_out(compute(cyclic(word_prime, 5), no_limit, no_limit, Budget{100'000})));
  EXPECT_TRUE(ran_out(compute(cyclic("Q", 5), no_limit, no_limit, Budget{100'000})));
}

}  // namespace
}  // namespace morvex_engine::polynomial::testing
