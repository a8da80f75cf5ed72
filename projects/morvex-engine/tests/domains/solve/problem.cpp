/*
 * Checks the steps before solving: relational terms become constraints, the assembled problem is
 * validated, and its goal is compared with the one a routine expects. Refusals are compared by
 * their words, so the tables also fix which check speaks first when several would fail.
 */
#include "morvex-engine/src/domains/solve/problem.hpp"

#include <gtest/gtest.h>

#include "morvex-engine/tests/support/term_text.hpp"
#include "outcomes.hpp"

namespace morvex_engine::solve {
namespace {

TEST(SolveProblem, only_relations_of_two_sides_are_constraints) {
  TermContext context;
  const TermId a = read_term(context, "a"), b = read_term(context, "b");
  const auto normalized = [&](const std::string& text) {
    return normalize_relational_application(context.terms, read_term(context, text));
  };
  // The heads below are listed in the order of the enum's numbers, from Less = 0 to Equal = 5, so
  // reordering either breaks the match.
  uint8_t code = 0;
  for (std::string head : {"Less", "LessEqual", "Greater", "GreaterEqual", "Unequal", "Equal"}) {
    EXPECT_EQ(normalized(head + "[a, b]").value(), (Constraint{a, b, ConstraintRelation{code++}})) << head;
  }
  // The count of sides is checked before the head: f with three arguments is refused for its
  // arity, and only with two for its name.
  const std::pair<const char*, std::string> refused[] = {
      {"3", "expected_app"},
      {"{a, b}", "expected_app"},
      {"f[a, b, a]", "arity_not_binary"},
      {"Equal[a]", "arity_not_binary"},
      {"f[a, b]", "unknown_relational_operator"},
      {"Identical[a, b]", "unknown_relational_operator"},
  };
  for (const auto& [text, word] : refused) EXPECT_EQ(words_of(normalized(text).error()), "solve_normalize " + word);
  // The second term is no relation either, but the missing one comes first and decides.
  const TermId missing[] = {TermId(1000), a};
  EXPECT_EQ(words_of(assemble_solve_problem(context.terms, missing, {}, {}, SolveGoal::ModelFinding).error()),
            "solve_normalize missing_term");
}

TEST(SolveProblem, the_first_failing_check_decides) {
  using enum SolveGoal;
  const SymbolId x(1), y(2), z(3);
  // The second row repeats an unknown, repeats a parameter and lets the two overlap, yet only the
  // first is named. Repeated parameters likewise come before empty unknowns. Describing
  // constraints and eliminating may go without unknowns; finding models or numerical roots may
  // not.
  const std::pair<SolveProblem, std::string> rows[] = {
      {{{}, {y, x}, {z}, LinearSystemSolve}, ""},
      {{{}, {x, y, x}, {x, x}, LinearSystemSolve}, "duplicate_unknowns"},
      {{{}, {}, {z, x, z}, LinearSystemSolve}, "duplicate_parameters"},
      {{{}, {}, {}, NumericalRootSet}, "empty_unknowns_for_goal"},
      {{{}, {}, {}, ConstraintDescription}, ""},
      {{{}, {}, {x}, EliminationIdeal}, ""},
      {{{}, {}, {}, ModelFinding}, "empty_unknowns_for_goal"},
      {{{}, {x, y}, {z, y}, EliminationIdeal}, "unknown_parameter_overlap"},
  };
  for (const auto& [problem, word] : rows) {
    const Result<void> valid = problem.validate();
    EXPECT_EQ(valid ? "" : words_of(valid.error()), word.empty() ? "" : "solve validate_problem " + word);
  }
}

// The whole text is compared here, since words_of would drop the keys that tell the actual goal
// from the expected one.
TEST(SolveProblem, a_wrong_goal_names_both) {
  EXPECT_EQ(require_goal({{}, {}, {}, SolveGoal::PolynomialRootSet}, SolveGoal::LinearSystemSolve).error().to_string(),
            "MORVEX_TYPE_MISMATCH details={actual=PolynomialRootSet, domain=solve, expected=LinearSystemSolve, "
            "operation=require_goal, reason=goal_mismatch}");
}

}  // namespace
}  // namespace morvex_engine::solve
