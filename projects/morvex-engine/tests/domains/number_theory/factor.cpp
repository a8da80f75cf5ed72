/*
 * Checks factor_integer by its printed result: the unit, the primes in rising order with the
 * evidence for each, and the part left unsplit. Two tables fix exact outputs, one for the choice
 * of methods and one for the attempt budget. A random test then checks rules that must hold for
 * whatever options and step limits it draws.
 */
#include "morvex-engine/src/domains/number_theory/factor.hpp"

#include "morvex-engine/tests/domains/number_theory/numbers.hpp"

namespace morvex_engine::number_theory {
namespace {

// As max_bits this is the largest possible limit, so size does not stop the rows that use it.
constexpr uint32_t any = UINT32_MAX;

struct Row {
  Integer n;
  FactorOptions options;
  const char* expected;
};

// 360 has nine bits, so a limit of 9 admits it and 8 returns it whole. A trial_limit does nothing
// unless trial is set, which is why 49 stays composite. Proving 97 prime needs no budget. For 2^67
// - 1 the bound decides: 193707721 - 1 = 2^3·3^3·5·67·2677, so b1 = 3000 covers the largest prime
// and 2000 does not.
TEST(FactorInteger, SaysHowEachPrimeIsKnownAndWhatIsLeft) {
  const Row rows[] = {
      {1, {}, "1"},
      {-1, {}, "-1"},
      {-360,
       {.max_bits = 9, .trial = true, .trial_limit = 1000},
       "-1 * 2^3 (small) * 3^2 (trial 1000) * 5 (trial 1000000)"},
      {-360, {.max_bits = 8, .trial = true, .trial_limit = 1000}, "-1 * composite 360, too large"},
      {360, {.max_bits = any, .trial = true, .trial_limit = 2}, "1 * 2^3 (small) * composite 45"},
      {7 * 11 * 13, {.max_bits = any, .trial = true, .trial_limit = 7}, "1 * 7 (trial 7) * composite 143"},
      {49, {.max_bits = any, .trial_limit = 1000}, "1 * composite 49"},
      {97, {.budget = 0, .max_bits = any}, "1 * 97 (trial 1000000)"},
      {24, {.max_bits = any, .rho = true}, "1 * 2^3 (small) * 3 (small)"},
      {1009 * 1009, {.max_bits = any, .qs = true}, "1 * 1009^2 (trial 1000000)"},
      {700021300009, {.max_bits = any, .qs = true}, "1 * 100003 (trial 1000000) * 7000003 (bases 2..37 for 64)"},
      {power(2, 64, -1),
       {.max_bits = any, .trial = true, .trial_limit = 100, .rho = true},
       "1 * 3 (trial 100) * 5 (trial 100) * 17 (trial 100) * 257 (trial 1000000) * 641 (trial 1000000) * "
       "65537 (trial 1000000) * 6700417 (bases 2..37 for 64)"},
      {power(2, 67, -1),
       {.max_bits = any, .p_minus_1 = true, .b1 = 3000},
       "1 * 193707721 (bases 2..37 for 64) * 761838257287 (bases 2..37 for 64)"},
      {power(2, 67, -1), {.max_bits = any, .p_minus_1 = true, .b1 = 2000}, "1 * composite 147573952589676412927"},
      {power(2, 101, -1),
       {.max_bits = any, .ecm = true, .b1 = 2000, .curves = 100},
       "1 * 7432339208719 (bases 2..37 for 64) * 341117531003194129 (bases 2..37 for 64)"},
  };
  for (const auto& [n, options, expected] : rows) EXPECT_EQ(show(factor_integer(n, options)), expected);
}

// In the first row two attempts each take a 2 off 120, leaving 30 marked as exhausted. For 8051 =
// 83·97 the sixth attempt is the one that succeeds; with five the number stays composite and
// carries no such mark.
TEST(FactorInteger, CountsAttemptsNotArithmetic) {
  const Row rows[] = {
      // The twos that are still on the stack become a component.
      {8 * 15, {.budget = 2, .max_bits = any, .rho = true}, "1 * 2^2 (small) * composite 30, exhausted"},
      // The last attempt is made, and fails.
      {8051, {.budget = 5, .max_bits = any, .rho = true}, "1 * composite 8051"},
      {8051, {.budget = 6, .max_bits = any, .rho = true}, "1 * 83 (trial 1000000) * 97 (trial 1000000)"},
      // A cofactor that was taken up gets every method, and each counts.
      {8051, {.budget = 1, .max_bits = any, .rho = true, .qs = true}, "1 * 83 (trial 1000000) * 97 (trial 1000000)"},
      {8 * 15,
       {.budget = 4, .max_bits = any, .p_minus_1 = true, .qs = true},
       "1 * 2^2 (small) * composite 30, exhausted"},
  };
  for (const auto& [n, options, expected] : rows) EXPECT_EQ(show(factor_integer(n, options)), expected);
}

TEST(FactorInteger, LosesNothingWhateverTheOptionsAndTheSteps) {
  Random random;
  const auto below = [&](uint32_t bound) { return static_cast<uint32_t>(random.below(bound)); };
  for (int round = 0; round < 500; ++round) {
    const Integer n = random_integer(random);
    // Zero is skipped because it has no factorization into primes.
    if (n.is_zero()) continue;
    const FactorOptions options{.seed = random.corner(),
                                .budget = below(1 << below(10)),
                                .max_bits = 100 + below(400),
                                .trial = random.one_in(2),
                                .trial_limit = below(200),
                                .rho = random.one_in(2),
                                .p_minus_1 = random.one_in(2),
                                .ecm = random.one_in(2),
                                .qs = random.one_in(2),
                                .b1 = below(40),
                                .curves = below(3)};
    // Left empty in about half the rounds, which means no step limit.
    std::optional<uint64_t> steps;
    if (random.one_in(2)) steps = below(1 << below(16));
    // Calling value() requires that running out of steps yields a partial factorization, not an
    // error.
    const Factorization found = factor_integer(n, options, StepMeter(steps)).value();
    SCOPED_TRACE(show(n) + " = " + show(found));
    // Starting from the unit and the residual, the product must come back to n however early the
    // work stopped.
    Integer product = Integer::mul(found.unit, found.residual), previous = 1;
    for (const auto& [status, prime, multiplicity] : found.components) {
      // Strictly rising primes also rule out listing the same prime twice.
      ASSERT_TRUE(prime > previous && multiplicity > 0);
      // Excludes only a Composite verdict, so a prime that is merely probable is accepted.
      ASSERT_NE(primality_test(prime).verdict(), PrimalityVerdict::Composite);
      product = Integer::mul(product, power(prime.clone(), multiplicity));
      previous = prime.clone();
    }
    ASSERT_TRUE(product == n);
    // The checks below concern numbers that were worked on, and one that is too large is handed
    // back whole.
    if (found.too_large) continue;
    // With zero steps, either nothing is left or the result says that it is exhausted. An empty
    // optional differs from 0u, so rounds without a limit pass.
    ASSERT_TRUE(steps != 0u || found.residual.is_one() || found.budget_exhausted);
    // A residual may be called Composite only if the primality test agrees.
    ASSERT_TRUE(found.residual_kind != ResidualKind::Composite ||
                primality_test(found.residual).verdict() == PrimalityVerdict::Composite);
  }
}

}  // namespace
}  // namespace morvex_engine::number_theory
