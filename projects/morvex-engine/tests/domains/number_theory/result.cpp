/*
 * Sends whole requests through execute_number_theory and compares status and answer as text. The
 * table gives the answers without a set limit, and rising step budgets must lead to the same
 * answer or to the out-of-steps failure, with nothing in between. The other tests look at the
 * limits from both sides: work that has to be cut off, cheap work that has to pass under huge
 * limits, long work that has to fit, and bounds that are refused.
 */
#include "morvex-engine/src/domains/number_theory/result.hpp"

#include "morvex-engine/src/diagnostics.hpp"
#include "morvex-engine/src/domains/number_theory/integers.hpp"
#include "morvex-engine/tests/domains/number_theory/numbers.hpp"

namespace morvex_engine::number_theory {
namespace {

constexpr uint32_t any = UINT32_MAX;

// Answers the request with budget as its whole allowance of steps, unlike the budget in
// FactorOptions, whose end still gives a partial factorization.
std::string within(uint64_t budget, const NumberTheoryRequest& request) {
  std::optional<uint64_t> steps = budget;
  return show(execute_number_theory(request, StepMeter(steps)));
}

// Running out of steps is Failed, whereas hitting a factoring budget or size limit is
// ResourceLimited.
const std::string out_of_steps = "Failed: " + budget_exceeded().to_string();

// A number of 200 bits with two factors near 2^99 and 2^100, which the methods don't split within
// the limits these tests set.
Integer two_large_primes() { return Integer::mul(power(2, 99, 255), power(2, 100, 277)); }

TEST(NumberTheory, EveryKindHasItsAnswerOrRunsOutOfSteps) {
  // Trial division alone; a cofactor it leaves is still tested for primality, as in the row with
  // 2^89 - 1.
  const FactorOptions trial{.max_bits = any, .trial = true, .trial_limit = 1000};
  // 29 leaves 5, 11 and 29 by 12, 18 and 35, whose lcm is 1260. In the batch modulo 6 neither 2
  // nor 3 is 0, but their product is, and the error names residue 0. 97 takes 7 bits and is too
  // large for 6. Trial division to 10 strips 2^5 and 3^4 and, with a budget of 0 for rho, leaves
  // 1009 · 1013 = 1022117.
  const struct {
    NumberTheoryRequest request;
    const char* expected;
  } rows[] = {
      {{request::Gcd{-12, 18}}, "Exact: 6"},
      {{request::Lcm{-4, 6}}, "Exact: 12"},
      {{request::ExtendedGcd{240, 46}}, "Exact: 2 -9 47"},
      {{request::Primality{97}}, "Exact: trial 1000000"},
      {{request::Primality{3825123056546413051}}, "Exact: witness 37"},
      {{request::Primality{power(2, 64, 13)}}, "Probable: probable 2..37"},
      {{request::Primality{power(2, 64, 13), 0}}, "Inconclusive: inconclusive"},
      {{request::Factor{0, trial}},
       "InvalidInput: MORVEX_DOMAIN_ERROR details={domain=number_theory, operation=factor_integer, "
       "reason=zero_has_no_finite_prime_factorization}"},
      {{request::Factor{-1, trial}}, "Exact: -1"},
      {{request::Factor{Integer::mul(-12, power(2, 89, -1)), trial}},
       "Probable: -1 * 2^2 (small) * 3 (trial 1000) * 618970019642690137449562111 (probable 2..37)"},
      {{request::Factor{integer("318665857834031151167461"), trial}},
       "Probable: 1 * 318665857834031151167461 (probable 2..37)"},
      {{request::Factor{360, {.max_bits = any}}}, "Partial: 1 * composite 360"},
      {{request::Factor{97, {.max_bits = 6}}}, "ResourceLimited: 1 * composite 97, too large"},
      {{request::Factor{int64_t{32 * 81} * 1009 * 1013,
                        {.budget = 0, .max_bits = any, .trial = true, .trial_limit = 10, .rho = true}}},
       "ResourceLimited: 1 * 2^5 (small) * 3^4 (trial 10) * composite 1022117, exhausted"},
      {{request::Factor{
           300320077,
           {.budget = 20, .max_bits = any, .rho = true, .p_minus_1 = true, .ecm = true, .b1 = 50, .curves = 9}}},
       "Exact: 1 * 10007 (trial 1000000) * 30011 (trial 1000000)"},
      {{request::Factor{300320077, {.budget = 2000, .max_bits = any, .qs = true}}},
       "Exact: 1 * 10007 (trial 1000000) * 30011 (trial 1000000)"},
      {{request::ModInverse{3, modulus(7)}}, "Exact: 5 mod #0"},
      {{request::ModInverse{6, modulus(9)}}, "Failed: MORVEX_MODULAR_INVERSE_MISSING args={gcd=3}"},
      {{request::ModPow{-7, -12345, modulus(power(10, 30, 57))}}, "Exact: 252535078849102188099483877559 mod #0"},
      {{request::BatchModInverse{modulus(7), list<Integer>({2, -3, 8})}}, "Exact: [4 mod #0, 2 mod #0, 1 mod #0]"},
      {{request::BatchModInverse{modulus(7), {}}}, "Exact: []"},
      {{request::BatchModInverse{modulus(6), list<Integer>({2, 3})}},
       "Failed: MORVEX_MODULAR_INVERSE_MISSING details={residue=0}"},
      {{request::LinearCongruence{4, 6, modulus(10)}}, "Exact: 2 from 4 by 5 mod 10"},
      {{request::ChineseRemainder{list<Integer>({5, 11, 29}), list<Modulus>({12, 18, 35})}}, "Exact: 29 mod 1260"},
      {{request::ChineseRemainder{{}, list<Modulus>({12})}},
       "InvalidInput: MORVEX_DOMAIN_ERROR details={domain=number_theory, operation=chinese_remainder, "
       "reason=residues_moduli_length_mismatch}"},
      {{request::RationalReconstruction{1795700750538097941, modulus(power(2, 61, -1))}}, "Exact: -355/113"},
      {{request::RationalReconstruction{8, modulus(101), 8, 1}}, "Exact: 8/1"},
      {{request::RationalReconstruction{8, modulus(101)}}, "Exact: no candidate"},
      {{request::Isqrt{power(10, 20, -1)}}, "Exact: 9999999999"},
      {{request::PerfectPower{power(6, 70)}}, "Exact: 6^70"},
      {{request::PerfectPower{10}}, "Inconclusive: 10"},
      {{request::Jacobi{power(10, 25, 13), power(2, 89, -1)}}, "Exact: -1"},
      {{request::Jacobi{3, 8}},
       "InvalidInput: MORVEX_DOMAIN_ERROR details={operation=jacobi_symbol, reason=n_must_be_positive_odd}"},
      {{request::Kronecker{Integer::neg(power(2, 70, 3)), power(10, 20)}}, "Exact: 1"},
      {{request::PrimesUpTo{11}}, "Exact: [2, 3, 5, 7, 11]"},
      {{request::Algebraic{}},
       "Failed: MORVEX_UNSUPPORTED_OPERATION details={domain=number_theory, operation=algebraic}"},
  };
  for (const auto& [request, expected] : rows) {
    ASSERT_EQ(show(execute_number_theory(request)), expected);
    // Compares the results themselves, not their text: the same request must give an equal answer
    // twice.
    EXPECT_TRUE(execute_number_theory(request) == execute_number_theory(request)) << expected;
    // The budget grows by about an eighth, as in 0, 1, 2 and later 8, 10, 12, so the loop stays
    // short and stops close above a budget that is enough. An answer cut short for lack of steps
    // would end the loop and fail the comparison below.
    uint64_t budget = 0;
    while (within(budget, request) == out_of_steps) budget += 1 + budget / 8;
    EXPECT_EQ(within(budget, request), expected) << budget;
  }
}

TEST(NumberTheory, WorkWithoutEndRunsOutOfSteps) {
  // The factoring rows set their own limits so high that the steps have to end the work. 1 << 27
  // is the largest sieve that isn't refused, so it has to end by steps too.
  const NumberTheoryRequest requests[] = {
      {request::Factor{power(2, 89, -1), {.max_bits = any, .trial = true, .trial_limit = UINT64_MAX}}},
      {request::Factor{two_large_primes(), {.budget = UINT64_MAX, .max_bits = any, .rho = true}}},
      {request::Factor{two_large_primes(), {.budget = UINT64_MAX, .max_bits = any, .qs = true}}},
      {request::Factor{two_large_primes(), {.max_bits = any, .ecm = true, .curves = any}}},
      {request::Factor{power(2, 1'000'000), {.budget = UINT64_MAX, .max_bits = any, .rho = true}}},
      {request::PerfectPower{power(2, 100'000, 1)}},
      {request::PrimesUpTo{1 << 27}},
  };
  for (const auto& request : requests) EXPECT_EQ(within(200'000, request), out_of_steps);
}

TEST(NumberTheory, WorkThatTakesTooLongIsNotBegun) {
  // 100000 limbs make 6.4 million bits. The low limb is odd, so huge(0) can be the bottom of a
  // Jacobi symbol, and huge(0) and huge(2), two odd numbers 2 apart, are coprime moduli.
  const auto huge = [](int64_t plus) {
    return Integer::add(from_limbs(LimbVector(100'000, 0x9E3779B97F4A7C15)), plus);
  };
  std::vector<Modulus> moduli;
  for (const int64_t plus : {0, 2}) moduli.push_back(modulus(huge(plus)));
  const NumberTheoryRequest requests[] = {
      {request::Primality{power(2, 216091, -1)}},
      {request::Factor{1009 * 1019, {.max_bits = any, .p_minus_1 = true, .b1 = 1 << 27}}},
      {request::Factor{1009 * 1019, {.max_bits = any, .ecm = true, .b1 = 1 << 27, .curves = 1}}},
      {request::Gcd{huge(0), huge(1)}},
      {request::Lcm{huge(0), huge(1)}},
      {request::ExtendedGcd{huge(0), huge(1)}},
      {request::ModInverse{huge(0), modulus(huge(1))}},
      {request::ModPow{huge(0), huge(0), modulus(huge(1))}},
      {request::BatchModInverse{modulus(huge(0)), list<Integer>({2})}},
      {request::LinearCongruence{huge(0), 1, modulus(huge(1))}},
      {request::ChineseRemainder{list<Integer>({1, 2}), std::move(moduli)}},
      {request::RationalReconstruction{huge(0), modulus(huge(1))}},
      {request::Jacobi{huge(1), huge(0)}},
      {request::Kronecker{huge(1), huge(0)}},
  };
  // These rows carry no expected text, so the index of the request's alternative tells which one
  // failed.
  for (const auto& request : requests) EXPECT_EQ(within(100'000'000, request), out_of_steps) << request.value.index();
}

TEST(NumberTheory, WhatIsEasyStaysCheapUnderAnyLimit) {
  // b1 = any passes here because no method that uses it is switched on; with p_minus_1 it is
  // refused below.
  const FactorOptions options{.max_bits = any, .trial = true, .trial_limit = UINT64_MAX, .b1 = any};
  EXPECT_EQ(within(1000, {request::Factor{8, options}}), "Exact: 1 * 2^3 (small)");
  EXPECT_EQ(within(1000, {request::Factor{power(2, 100'000), options}}), "Exact: 1 * 2^100000 (small)");
  EXPECT_EQ(within(200'000, {request::Primality{power(2, 1279, -1)}}), "Probable: probable 2..37");
}

// A request has 100 million steps, and its answer is computed twice.
TEST(NumberTheory, LongWorkFitsTheStepsOfARequest) {
  constexpr uint64_t half = 50'000'000;
  // Each of the twelve bases costs the same.
  EXPECT_EQ(within(half / 12, {request::Primality{power(2, 4423, -1), 1}}), "Probable: probable [2]");
  const FactorOptions every_method{.max_bits = any,
                                   .trial = true,
                                   .trial_limit = 1000,
                                   .rho = true,
                                   .p_minus_1 = true,
                                   .ecm = true,
                                   .qs = true,
                                   .b1 = 2000,
                                   .curves = 20};
  // The methods give up within half the allowance, and the status is Partial, without the mark of
  // an exhausted budget.
  EXPECT_EQ(within(half, {request::Factor{two_large_primes(), every_method}}),
            "Partial: 1 * composite " + show(two_large_primes()));
  // Millions of rounds, in two words.
  const Integer small = power(2, 46, -21), large = power(2, 61, -1);
  // Rho needs rounds on the order of the square root of the smaller factor, here about 2^23 or 8
  // million, which the budget of 4294967295 allows.
  EXPECT_EQ(within(half, {request::Factor{Integer::mul(small, large), {.budget = any, .max_bits = any, .rho = true}}}),
            "Exact: 1 * " + show(small) + " (bases 2..37 for 64) * " + show(large) + " (bases 2..37 for 64)");
}

TEST(NumberTheory, ASieveThatIsTooLargeIsRefused) {
  const auto refused = [](const std::string& operation) {
    return "InvalidInput: MORVEX_NUMERIC_RESOURCE_LIMIT details={domain=number_theory, operation=" + operation +
           ", reason=bound_too_large}";
  };
  // One past 1 << 27 is refused, and with 10 steps that has to come before the sieving.
  EXPECT_EQ(within(10, {request::PrimesUpTo{(1 << 27) + 1}}), refused("primes_up_to"));
  EXPECT_EQ(within(10, {request::PrimesUpTo{UINT64_MAX}}), refused("primes_up_to"));
  // The bound is checked even for n = 1, where there is nothing to factor.
  EXPECT_EQ(within(10, {request::Factor{1, {.p_minus_1 = true, .b1 = any}}}), refused("factor_integer"));
  EXPECT_EQ(within(10, {request::Factor{15, {.ecm = true, .b1 = (1 << 27) + 1}}}), refused("factor_integer"));
}

}  // namespace
}  // namespace morvex_engine::number_theory
