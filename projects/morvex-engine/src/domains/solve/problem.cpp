/*
 * Turns relation terms into a checked SolveProblem and words the solver's diagnostics.
 * assemble_solve_problem normalises the relations into constraints, then builds the problem and
 * validates its symbols, so a problem it returns has passed both steps. Most diagnostics go
 * through during, which names the domain and the operation, while those of normalisation name a
 * component instead.
 */
#include "morvex-engine/src/domains/solve/problem.hpp"

#include <algorithm>
#include <array>
#include <utility>

namespace morvex_engine::solve {
namespace {

using namespace std::string_view_literals;

// Indexed by the enumerator's value, so the order must be that of SolveGoal: LinearSystemSolve is
// 8 and finds the ninth name.
constexpr std::array goal_names{"ExactSolutionSet"sv,      "NumericalRootSet"sv,     "ConstraintDescription"sv,
                                "QuantifierElimination"sv, "QuantifierDecision"sv,   "EliminationIdeal"sv,
                                "ModelFinding"sv,          "LocalNumericalRoot"sv,   "LinearSystemSolve"sv,
                                "PolynomialRootSet"sv,     "DifferentialSolution"sv, "RecurrenceSolution"sv};
// Catches a missing name but not two in the wrong order, and counts on RecurrenceSolution staying
// last.
static_assert(goal_names.size() == static_cast<size_t>(SolveGoal::RecurrenceSolution) + 1);

constexpr std::pair<SemanticOperator::Kind, ConstraintRelation> relation_operators[] = {
    {SemanticOperator::Equal, ConstraintRelation::Equal},
    {SemanticOperator::Unequal, ConstraintRelation::Unequal},
    {SemanticOperator::Less, ConstraintRelation::Less},
    {SemanticOperator::LessEqual, ConstraintRelation::LessEqual},
    {SemanticOperator::Greater, ConstraintRelation::Greater},
    {SemanticOperator::GreaterEqual, ConstraintRelation::GreaterEqual},
};

Diagnostic no_relation(std::string_view reason) {
  return Diagnostic(DiagnosticCode::UnsupportedOperation)
      .detail("component", "solve_normalize")
      .detail("reason", reason);
}

Diagnostic unsupported(std::string_view operation, std::string_view reason) {
  return during(operation, Diagnostic(DiagnosticCode::UnsupportedOperation)).detail("reason", reason);
}

// Goals 2 to 5, ConstraintDescription to EliminationIdeal, may come without unknowns. The
// comparison follows the order of the enumerators, so a new one placed among them is let off too.
bool needs_unknowns(SolveGoal goal) {
  return goal < SolveGoal::ConstraintDescription || goal > SolveGoal::EliminationIdeal;
}

}  // namespace

std::string_view as_str(SolveGoal goal) { return goal_names[static_cast<size_t>(goal)]; }

Result<void> SolveProblem::validate() const {
  constexpr std::string_view operation = "validate_problem";
  if (has_duplicate_symbols(unknowns)) return mismatch(operation, "duplicate_unknowns");
  if (has_duplicate_symbols(parameters)) return mismatch(operation, "duplicate_parameters");
  if (unknowns.empty() && needs_unknowns(goal)) return mismatch(operation, "empty_unknowns_for_goal");
  std::vector<SymbolId> all = unknowns;
  all.insert(all.end(), parameters.begin(), parameters.end());
  // Each list is free of duplicates by now, so one in the joined list is a symbol that both have:
  // x, y joined with y gives x, y, y.
  if (has_duplicate_symbols(std::move(all))) return mismatch(operation, "unknown_parameter_overlap");
  return {};
}

Result<Constraint> normalize_relational_application(const TermStore& terms, TermId term) {
  // Comes first, so that head and children are asked only about a term the store holds.
  if (!terms.contains(term)) return no_relation("missing_term");
  const auto head = terms.head(term);
  if (!head) return no_relation("expected_app");
  const Children sides = terms.children(term);
  if (sides.size() != 2) return no_relation("arity_not_binary");
  for (const auto& [operation, relation] : relation_operators) {
    // The sides keep their places: a > b stays Greater with a on the left and isn't turned into b
    // < a.
    if (head->is(operation)) return Constraint{sides[0], sides[1], relation};
  }
  return no_relation("unknown_relational_operator");
}

Result<std::vector<Constraint>> normalize_constraint_conjunction(const TermStore& terms,
                                                                 std::span<const TermId> relations) {
  std::vector<Constraint> constraints;
  // The first relation that fails refuses them all. An empty list gives no constraints, which is
  // no error.
  for (TermId term : relations) constraints.push_back(TRY(normalize_relational_application(terms, term)));
  return constraints;
}

Result<SolveProblem> assemble_solve_problem(const TermStore& terms, std::span<const TermId> relations,
                                            std::vector<SymbolId> unknowns, std::vector<SymbolId> parameters,
                                            SolveGoal goal) {
  std::vector<Constraint> constraints = TRY(normalize_constraint_conjunction(terms, relations));
  SolveProblem problem{std::move(constraints), std::move(unknowns), std::move(parameters), goal};
  TRY(problem.validate());
  return problem;
}

// Sorts its own copy, so the caller's unknowns keep the order in which answers list them. Equal
// ids end up side by side: 3, 1, 3 becomes 1, 3, 3.
bool has_duplicate_symbols(std::vector<SymbolId> symbols) {
  std::ranges::sort(symbols);
  return std::ranges::adjacent_find(symbols) != symbols.end();
}

Result<void> require_goal(const SolveProblem& problem, SolveGoal goal) {
  if (problem.goal == goal) return {};
  return mismatch("require_goal", "goal_mismatch")
      .detail("expected", as_str(goal))
      .detail("actual", as_str(problem.goal));
}

// Also handed to a Reader as its refusal, so a change of signature reaches the readers.
Diagnostic diag(std::string_view reason) { return unsupported("univariate_equation", reason); }

Diagnostic diag_linear(std::string_view reason) { return unsupported("linear_equations", reason); }

Diagnostic mismatch(std::string_view operation, std::string_view reason) {
  return during(operation, Diagnostic(DiagnosticCode::TypeMismatch)).detail("reason", reason);
}

Diagnostic during(std::string_view operation, Diagnostic failure) {
  return std::move(failure).detail("domain", "solve").detail("operation", operation);
}

}  // namespace morvex_engine::solve
