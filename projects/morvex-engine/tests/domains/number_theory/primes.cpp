/*
 * Checks primality answers together with the evidence they carry, then compares verdicts with the
 * sieve and pins the sieve's small bounds. The fixed rows cross the points where the evidence
 * changes: trial division up to a million, a fixed set of bases for numbers of one word, and
 * probable primes above.
 */
#include "morvex-engine/src/domains/number_theory/primes.hpp"

#include <algorithm>

#include "morvex-engine/tests/domains/number_theory/numbers.hpp"

namespace morvex_engine::number_theory {
namespace {

TEST(Primality, ComesWithItsEvidence) {
  // 1000001 = 101 · 9901 is past full trial division and is caught by base 2, while a factor as
  // small as 97 is still reported as a divisor. 3215031751 passes bases 2 to 7, and
  // 3825123056546413051 passes those before 37.
  const std::pair<Integer, const char*> rows[] = {
      {-7, "not above one"},
      {0, "not above one"},
      {1, "not above one"},
      {2, "small"},
      {3, "small"},
      {4, "even"},
      {5, "trial 1000000"},
      {91, "divisor 7"},
      {997 * 997, "divisor 997"},
      {999983, "trial 1000000"},
      {1000001, "witness 2"},
      {1000003, "bases 2..37 for 64"},
      {3215031751, "witness 11"},
      {3825123056546413051, "witness 37"},
      {power(2, 64, -59), "bases 2..37 for 64"},
      {power(2, 64, -1), "witness 2"},
      {power(2, 64), "even"},
      {power(2, 64, 1), "witness 3"},
      {Integer::mul(97, power(2, 64, 1)), "divisor 97"},
      {power(2, 64, 13), "probable 2..37"},
      {integer("318665857834031151167461"), "probable 2..37"},  // composite, and so never proven
  };
  for (const auto& [n, expected] : rows) EXPECT_EQ(show(primality_test(n)), expected) << show(n);
}

TEST(Primality, RoundsCountOnlyAboveAWord) {
  // 2^64 + 1 passes base 2, so one round calls it probable, though base 3 shows it composite
  // above. Asking for more rounds than there are bases gets the twelve.
  const std::tuple<Integer, uint32_t, const char*> rows[] = {
      {power(2, 64, -59), 0, "bases 2..37 for 64"},
      {power(2, 64, 13), 0, "inconclusive"},
      {power(3, 50), 0, "divisor 3"},
      {power(2, 64, 1), 1, "probable [2]"},
      {power(2, 64, 13), UINT32_MAX, "probable 2..37"},
  };
  for (const auto& [n, rounds, expected] : rows) EXPECT_EQ(show(primality_test(n, rounds)), expected);
}

TEST(Primality, AgreesWithTheSieveOnBothSidesOfTrialDivision) {
  const std::vector<Integer> primes = primes_up_to(1'005'000);
  EXPECT_EQ(show(primes.at(78'497)) + " " + show(primes.at(78'498)), "999983 1000003");
  // The second range runs from 995000 to 1004999, across the million where full trial division
  // stops.
  for (const int64_t first : {0, 995'000}) {
    for (int64_t n = first; n < first + 10'000; ++n) {
      const PrimalityOutcome outcome = primality_test(n);
      ASSERT_EQ(outcome.verdict() == PrimalityVerdict::Prime,
                std::binary_search(primes.begin(), primes.end(), Integer(n)))
          << n;
      // The inner std::get_if gives null for a verdict other than composite, and the outer one
      // accepts that and gives null again.
      if (const auto* found = std::get_if<witness::Divisor>(std::get_if<CompositeWitness>(&outcome.value))) {
        ASSERT_TRUE(found->divisor > 1 && found->divisor < n && n % *found->divisor.to_i64() == 0) << n;
      }
    }
  }
}

TEST(Primality, IsInconclusiveWhenTheStepsAreGone) {
  std::optional<uint64_t> steps = 1000;  // enough for some bases, which prove nothing
  EXPECT_EQ(show(primality_test(3825123056546413051, {}, StepMeter(steps))), "inconclusive");
}

TEST(PrimesUpTo, IncludesItsBound) {
  const std::pair<uint64_t, const char*> rows[] = {{0, "[]"},     {1, "[]"},           {2, "[2]"},
                                                   {3, "[2, 3]"}, {9, "[2, 3, 5, 7]"}, {10, "[2, 3, 5, 7]"}};
  for (const auto& [n, expected] : rows) EXPECT_EQ(show(primes_up_to(n)), expected);
}

}  // namespace
}  // namespace morvex_engine::number_theory
