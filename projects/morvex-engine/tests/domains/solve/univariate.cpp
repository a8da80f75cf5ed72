/*
 * Turns a factored polynomial into a solution set by reading a root from each linear factor, and
 * checks what the set may claim about the roots it lacks. Factorizations are built by hand from
 * small tables of terms, so no factoring is involved. The second test covers the entry point,
 * which refuses an unfit problem.
 */
#include "morvex-engine/src/domains/solve/univariate.hpp"

#include <gtest/gtest.h>

#include "outcomes.hpp"

namespace morvex_engine::solve {
namespace {

using namespace polynomial;

// One exponent per variable, so {1, {1, 0}} belongs to a polynomial in two variables.
struct Term {
  int coefficient;
  std::vector<uint32_t> exponents;
};
using Component = std::vector<Term>;

TEST(SolveUnivariate, the_coverage_follows_the_factorization) {
  // 2x - 1 has the root 1/2 and 3x the root 0, while x^2 + x + 1 and the constant 5 give no
  // branch.
  const Component half{{2, {1}}, {-1, {0}}}, zero{{3, {1}}}, square{{1, {2}}, {1, {1}}, {1, {0}}}, constant{{5, {0}}};
  const struct {
    const char* expected;
    std::vector<Component> components;
    uint8_t certainty = 0;
    bool has_residual = false, degree_limited = false;
  } rows[] = {
      {"Complete", {}},
      {"Complete {1/2} {0} {1/2}", {half, zero, half}},
      {"CertifiedSubset {1/2}", {square, half}},
      {"Unsupported", {square, constant}},
      {"Probable {1/2}", {half}, 1},
      {"CertifiedSubset {1/2}", {half}, 2},
      {"CertifiedSubset", {}, 0, true},
      {"ResourceLimited", {}, 0, true, true},
      {"solve adapt_univariate expected_univariate", {half, {{1, {1, 0}}}}},
  };
  for (const auto& row : rows) {
    PolynomialFactorization factorization{1, {}, {}, {}, row.degree_limited, false, row.has_residual};
    for (const Component& component : row.components) {
      PolynomialFactorComponent& made = factorization.components.emplace_back();
      made.certainty = row.certainty;
      for (const auto& [coefficient, exponents] : component) made.polynomial.terms.push_back({coefficient, exponents});
    }
    const Result<SolutionSet> set = adapt_univariate_factorization(factorization, SymbolId(0));
    EXPECT_EQ(set ? text_of(*set) : words_of(set.error()), row.expected);
  }
}

TEST(SolveUnivariate, the_goal_wants_its_own_problem) {
  const RingTable rings;
  const auto refusal = [&](std::vector<SymbolId> unknowns, SolveGoal goal) {
    return words_of(execute_polynomial_root_goal({{}, std::move(unknowns), {}, goal}, {}, rings, 64, 64).error());
  };
  // This problem also lacks its unknown, but the goal is checked first.
  EXPECT_TRUE(refusal({}, SolveGoal::LinearSystemSolve).ends_with("goal_mismatch"));
  EXPECT_EQ(refusal({SymbolId(0), SymbolId(1)}, SolveGoal::PolynomialRootSet),
            "solve execute_goal univariate_expects_one_unknown");
}

}  // namespace
}  // namespace morvex_engine::solve
