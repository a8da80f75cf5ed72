/*
 * Tests the F4 computation of Gröbner bases on small fixed ideals, on larger standard systems,
 * when stopped and resumed, and against the slow Plain implementation. The fixture wraps compute
 * and resume, and most results are compared as text, so element order, scaling, step counts,
 * pending pairs and sugars all matter. Random systems go through both implementations with the
 * same round limit, and the matrix counters in Plain show that both of its elimination paths were
 * reached.
 */
#include "morvex-engine/src/domains/polynomial/groebner/f4.hpp"

#include <gtest/gtest.h>

#include "morvex-engine/tests/domains/polynomial/groebner/plain.hpp"

namespace morvex_engine::polynomial::testing {
namespace {

struct F4 : ::testing::Test, Ideals {
  Result<GroebnerComputation> compute(List generators, uint32_t rounds = no_limit, uint32_t elements = no_limit,
                                      StepMeter meter = {}) {
    return compute_groebner_basis_f4(std::move(generators), rings, rounds, elements, meter);
  }
  // Consumes the stopped computation, which must hold a value. Both limits are totals counted from
  // the start of the first run, not from the resumption.
  Result<GroebnerComputation> resume(Result<GroebnerComputation> stopped, uint32_t rounds, uint32_t elements) {
    return resume_groebner_basis_f4(std::move(stopped).value(), rings, rounds, elements);
  }
};

TEST_F(F4, GivesItsBasesUnscaledAndInTheirOrder) {
  const RingId lex = ring("Q", "xyz"), graded = ring("Q", "xy", MonomialOrder::graded_lex()), seven = ring("7", "xy");
  // In the exponent_add case the lcm of the leads is xz, so x - z^4294967295 is multiplied by z
  // and the exponent passes the 32-bit maximum. In the field of 7 the generator 7x^2 is zero and
  // leaves no trace.
  const std::tuple<RingId, const char*, const char*> cases[]{
      {lex, "x^2 - y, xy - 1", "-x + y^2, y^3 - 1 (3)"},
      {graded, "x^3 - 2xy, x^2 y - 2y^2 + x", "x^2, 2xy, 2y^2 - x (3)"},
      {seven, "3x^2 + y, xy + 2", "2x + 2y^2, 2y^3 + 3 (3)"},
      {lex, "x + y, x + y + z", "x + y, z (1)"},
      {seven, "x, 7x^2", "x (0)"},
      {lex, "x - z^4294967295, xz", "exponent_add"},
      // Pairs of equal sugar and different fresh sugar: those that wait aren't lost.
      {lex, "-xy + y^3 z^2 + 2, 2y^2 z^3 + y^2 z^2 + 2y^2 z", "-xy + y^3 z^2 + 2, 2z^3 + z^2 + 2z (4)"},
  };
  for (const auto& [in, generators, basis] : cases) EXPECT_EQ(show(compute(list(in, generators))), basis) << generators;
}

TEST_F(F4, SolvesTheUsualTestSystems) {
  constexpr uint64_t sixth_of_a_request = 100'000'000 / 6;  // which computes twice and verifies four times
  for (const std::string_view field : {std::string_view("Q"), word_prime}) {
    // Each entry holds the generators, the expected basis size and the expected number of rounds,
    // which are the same over Q and over the prime field.
    const std::tuple<List, size_t, uint32_t> cases[]{
        {katsura(field, 6), 41, 7}, {katsura(field, 7), 74, 8}, {cyclic(field, 6), 45, 18}};
    for (const auto& [generators, length, rounds] : cases) {
      const auto result = compute(clone(generators), no_limit, no_limit, Budget{2 * sixth_of_a_request});
      ASSERT_TRUE(result) << show(result);
      EXPECT_EQ(result->basis.size(), length);
      EXPECT_EQ(result->certificate.step_count, rounds);
    }
  }
}

TEST_F(F4, StopsAtItsLimitsAndGoesOn) {
  const RingId lex = ring("Q", "xy");
  const auto generators = [&] { return list(lex, "xy - 1, y^2 - 1"); };
  // Up to sign, the first round finds y(xy - 1) - x(y^2 - 1) = x - y, at sugar 3, the degree of
  // the lcm xy^2. Pair 1-2 is dropped, since y^2 and x are coprime, and 0-2 stays.
  const char* const first = "xy - 1, y^2 - 1, -x + y (1); steps; pairs 0-2; sugars 2 2 3";
  // With room for two elements only, the same polynomial is held back as the insertion, together
  // with its sugar.
  const char* const full = "xy - 1, y^2 - 1 (1); full; insert -x + y at 3; pairs; sugars 2 2";
  EXPECT_EQ(show(compute(generators(), 0)), "xy - 1, y^2 - 1 (0); steps; pairs 0-1; sugars 2 2");
  EXPECT_EQ(show(compute(generators(), 1)), first);
  EXPECT_EQ(show(resume(compute(generators(), 1), 0, no_limit)), first);
  EXPECT_EQ(show(compute(generators(), no_limit, 2)), full);
  EXPECT_EQ(show(resume(compute(generators(), no_limit, 2), no_limit, 2)), full);
  EXPECT_EQ(show(resume(compute(generators(), no_limit, 2), 1, 3)), first);
  // The second round reduces pair 0-2 to zero. The basis is then complete, and xy - 1 goes because
  // x divides its leading term.
  EXPECT_EQ(show(resume(compute(generators(), no_limit, 2), 2, 3)), "y^2 - 1, -x + y (2)");
  // Pruning comes before the limit, and keeps what it can't pack.
  EXPECT_EQ(show(compute(list(lex, "x, y"), 0)), "x, y (0)");
  EXPECT_EQ(show(compute(list(lex, "x^65536 y, x"), 0)), "x^65536 y, x (0); steps; pairs 0-1; sugars 65537 1");

  // Sugars that don't fit the basis are made anew.
  auto stopped = compute(generators(), no_limit, 2);
  // One sugar for two elements doesn't fit, so total degrees take over: 2 and 2, and 1 for the
  // insertion -x + y instead of the 3 it had.
  stopped->sugars = {9};
  stopped->insertion_sugar.reset();
  EXPECT_EQ(show(resume(std::move(stopped), 1, 3)), "xy - 1, y^2 - 1, -x + y (1); steps; pairs 0-2; sugars 2 2 1");
}

TEST_F(F4, FindsTheRowsAfterAnInsertionAgain) {
  const RingId in = ring("Q", "xyz", MonomialOrder::graded_reverse_lex());
  auto stopped = compute(list(in, "-x^2 y z^2 + 2x y^2 z, 2y^2 + 2yz, 2xyz^2 + xz"), no_limit, 3);
  EXPECT_EQ(show(*stopped->insertion), "1/2 x^2 z + xz");
  // Pairs 0-2 and 1-2 share the least sugar, 5. Pair 1-2 also yields a polynomial with lead xyz,
  // for which there is no room, so the pairs of the round stay pending and their rows have to be
  // found again.
  EXPECT_EQ(stopped->pending_pairs, (std::vector<std::pair<uint64_t, uint64_t>>{{0, 1}, {0, 2}, {1, 2}}));
  const GroebnerComputation result = resume(std::move(stopped), no_limit, no_limit).value();
  EXPECT_EQ(result.basis.size(), 4u);
  EXPECT_EQ(result.certificate.step_count, 4u);
}

TEST_F(F4, AgreesWithThePlainAlgorithm) {
  Random source;
  size_t small = 0, large = 0;
  for (const RingId in : all_kinds_of_rings()) {
    Plain plain(rings, in);
    for (int round = 0; round < 5; ++round) {
      const List generators = random_generators(in, source);
      // As many rounds as a small budget allows, the last ones having the large matrices.
      uint32_t rounds = 16;
      // Halving gives 16, 8, 4, 2, 1 and at last 0 rounds, each attempt with a new budget.
      Result<GroebnerComputation> result;
      while (ran_out(result = compute(clone(generators), rounds, no_limit, Budget{3500}))) rounds /= 2;
      ASSERT_EQ(show(result), show(plain.f4(generators, rounds))) << show(generators);
    }
    small += plain.small_matrices, large += plain.large_matrices;
  }
  // Plain treats matrices of more than 32 rows differently, so the comparison is worth little
  // unless both sizes came up.
  EXPECT_GT(small, 0u);
  EXPECT_GT(large, 0u);
}

// Cells of many limbs and both signs, and products near the largest that the lazy cells of each prime allow.
TEST_F(F4, AgreesWithThePlainAlgorithmOnDenseSystemsWithLongCoefficients) {
  Random source;
  size_t large = 0;
  for (const std::string_view field :
       {std::string_view("Q"), {"2147483647"}, {"2147483659"}, largest_word_prime, long_prime}) {
    List generators = katsura(field, 4);
    const RingId in = generators.front().ring;
    for (CanonicalPolynomial* generator : {&generators[1], &generators[4]}) {
      // Setting the low bit keeps the coefficient from being zero as an integer. In a finite field
      // it may still vanish, so such terms are dropped before use.
      generator->terms[source.below(generator->terms.size())].coefficient = Integer::neg(source.corner() | 1);
      drop_vanishing_terms(*generator, *rings.get(in));
    }
    Plain plain(rings, in);
    ASSERT_EQ(show(compute(clone(generators), 3)), show(plain.f4(generators, 3))) << show(generators);
    large += plain.large_matrices;
  }
  EXPECT_GT(large, 0u);
}

TEST_F(F4, EndsOnHugeWork) {
  EXPECT_TRUE(ran_out(compute(katsura("Q", 6), no_limit, no_limit, Budget{100})));
  // Each monomial of this matrix asks for another row.
  const auto endless = [&](RingId in) { return list(in, "a^4294967295, a - 1"); };
  // Reducing by a - 1 turns a^4294967295 into a^4294967294 and so on, one row for each exponent,
  // so the budget has to end it.
  EXPECT_TRUE(ran_out(compute(endless(ring("Q", "a")), no_limit, no_limit, Budget{10'000})));
  std::vector<SymbolId> variables;
  for (uint32_t i = 0; i < 20'000; ++i) variables.emplace_back('a' + i);
  const RingId wide = rings.intern(domain("Q"), std::move(variables), MonomialOrder::lex()).value();
  // No budget is given here. With 20,000 exponents in each monomial, the bound on size ends the
  // run instead.
  EXPECT_EQ(show(compute(endless(wide))), "polynomial_too_large");
}

}  // namespace
}  // namespace morvex_engine::polynomial::testing
