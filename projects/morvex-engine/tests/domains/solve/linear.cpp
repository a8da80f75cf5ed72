/*
 * Turns the outcome of a linear solve into a solution set and checks how much that set may claim.
 * The adapters are first fed made-up solver results, then whole systems go through the machine and
 * the exact route. The last two tests are about cost: a system is refused by its size before its
 * equations are read, and an exact elimination is charged by the length of its numbers.
 */
#include "morvex-engine/src/domains/solve/linear.hpp"

#include <gtest/gtest.h>

#include "morvex-engine/src/diagnostics.hpp"
#include "morvex-engine/tests/support/calculus_text.hpp"
#include "outcomes.hpp"

namespace morvex_engine::solve {
namespace {

using namespace linear_algebra;
using enum SolveDisposition::Kind;

const std::vector<SymbolId> two{SymbolId(0), SymbolId(1)};

// Success and failure share one text form, so a table can expect either in the same column.
std::string text_of(const Result<LinearAdaptedSolution>& found) {
  return found ? solve::text_of(found->set) : words_of(found.error());
}

// An exact solve that finds no solution has proved the set empty and is Complete, while the
// machine route claims no more than LocalOnly. For an infinite family the exact route needs a
// particular member, and the machine route gives none even when one is at hand.
TEST(SolveLinear, the_coverage_follows_the_disposition) {
  const auto column = [](ElementParentKind kind, uint64_t rows = 2) {
    return MatrixValue::zeros(kind, rows, 1).value();
  };
  const MatrixValue zeros = column(ElementParentKind::Integers);
  const std::string unfit = "solve adapt_linear ";
  const struct {
    SolveDisposition::Kind disposition;
    std::optional<MatrixResult> solution;
    // A row that leaves out machine expects the same text from both routes; this needs exact to be
    // declared first.
    std::string exact, machine = exact;
  } rows[] = {
      {Unique, zeros, "Complete {0 0}", "LocalOnly {0 0}"},
      {Infinite, zeros, "CertifiedSubset {0 0}...", "CertifiedSubset"},
      {Inconsistent, {}, "Complete", "LocalOnly"},
      {Singular, {}, "Unsupported", "LocalOnly"},
      {ResourceLimited, {}, "ResourceLimited"},
      {Unique, {}, unfit + "unique_missing_particular", unfit + "unique_missing_solution"},
      {Infinite, {}, unfit + "infinite_missing_particular", "CertifiedSubset"},
      {Unique, column(ElementParentKind::Integers, 3), unfit + "particular_shape_mismatch"},
      {Unique, column(ElementParentKind::ComplexExact), unfit + "binding_complex_exact_pending"},
  };
  for (const auto& [disposition, solution, exact, machine] : rows) {
    EXPECT_EQ(text_of(adapt_exact_linear_solve({solution, {disposition}}, two)), exact);
    EXPECT_EQ(text_of(adapt_machine_linear_solve({solution, {}, 2, 0, {disposition}}, two)), machine);
  }
}

TEST(SolveLinear, the_machine_route) {
  // Solves a 2 by 2 system given row by row, with the right side fixed at 1 and 2.
  const auto solved = [](std::vector<double> entries,
                         SolveProblem problem = {{}, two, {}, SolveGoal::LinearSystemSolve}) {
    return execute_linear_system_goal(problem, MatrixValue::from_f64_row_major(2, 2, std::move(entries)).value(),
                                      MatrixValue::from_f64_row_major(2, 1, {1, 2}).value(), LinearRoute::Machine,
                                      1e-9);
  };
  // Subtracting the first equation from the second leaves 0.25y = 1, so y = 4 and x = -3.
  const auto unique = solved({1, 1, 1, 1.25});
  EXPECT_EQ(text_of(unique), "LocalOnly {-3 4}");
  const auto& [text, estimate, is_within_threshold] = unique->set.numeric_note.value();
  EXPECT_EQ(std::tuple(text, estimate, is_within_threshold), std::tuple("numerical_rank=2", 4.0, false));

  // Here the elimination leaves about 1e-12, which is under the 1e-9 passed as the last argument,
  // so the matrix counts as singular and no note is attached.
  const auto singular = solved({1, 1, 1, 1 + 1e-12});
  EXPECT_EQ(text_of(singular), "LocalOnly");
  EXPECT_EQ(singular->disposition.kind, Singular);
  EXPECT_FALSE(singular->set.numeric_note);

  // One unknown cannot name two columns.
  EXPECT_EQ(text_of(solved({1, 0, 0, 1}, {{}, {two[0]}, {}, SolveGoal::LinearSystemSolve})),
            "solve adapt_linear unknowns_cols_mismatch");
  EXPECT_TRUE(text_of(solved({1, 0, 0, 1}, {{}, two, {}, SolveGoal::PolynomialRootSet})).ends_with("goal_mismatch"));
}

TEST(SolveLinear, empty_and_oversized_systems_are_refused_unread) {
  calculus::Asker asker;
  Workspace work(asker.session);
  const auto refusal = [&](size_t equations, size_t unknowns) {
    // "True" is no equation, so a refusal that speaks of size or budget shows that the equations
    // were not looked at.
    const LinearEquations asked{std::vector(equations, asker.term("True")), std::vector(unknowns, asker.x)};
    return solve_linear_equations(work, asked).error();
  };
  EXPECT_EQ(words_of(refusal(0, 1)), "solve linear_equations empty_system");
  EXPECT_EQ(words_of(refusal(1, 0)), "solve linear_equations empty_system");
  EXPECT_NE(words_of(refusal(4000, 4000)).find("linear_matrix"), std::string::npos);
  // Set only now, so the 4000 by 4000 case above is refused for its size and not for its steps.
  // 9000 steps do not cover the 100 * 100 = 10'000 coefficients.
  asker.limit_steps(9000);
  EXPECT_EQ(refusal(100, 100), budget_exceeded());
}

TEST(SolveLinear, an_elimination_is_paid_for_by_the_length_of_its_entries) {
  const auto is_affordable = [](uint32_t digits) {
    constexpr uint32_t n = 10;
    SolveProblem problem{{}, {}, {}, SolveGoal::LinearSystemSolve};
    std::vector<Integer> entries;
    for (uint32_t i = 0; i < n; ++i) problem.unknowns.emplace_back(i);
    // The entries are 10^digits plus a small varied remainder, so both calls have equally many
    // entries and differ in their length: with one digit they start 10, 11, 18.
    for (uint32_t i = 0; i < n * n; ++i)
      entries.push_back(Integer::add(*Integer::pow_u32(10, digits), i * i * i % 101));
    // Each call starts with the same budget, which leaves the length of the entries to decide.
    std::optional<uint64_t> steps = 20'000;
    return execute_linear_system_goal(problem, MatrixValue::from_integers_row_major(n, n, std::move(entries)).value(),
                                      MatrixValue::zeros(ElementParentKind::Integers, n, 1).value(), LinearRoute::Exact,
                                      0, StepMeter(steps))
        .has_value();
  };
  EXPECT_TRUE(is_affordable(1));
  EXPECT_FALSE(is_affordable(2000));
}

}  // namespace
}  // namespace morvex_engine::solve
