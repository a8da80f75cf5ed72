// SolveProblem: constraints on unknowns, and what is asked about them.
#pragma once

#include <cstdint>
#include <span>
#include <string_view>
#include <vector>

#include "morvex-engine/src/names.hpp"
#include "morvex-engine/src/runtime/values/arena.hpp"

namespace morvex_engine::solve {

// Only LinearSystemSolve and PolynomialRootSet have an executor.
enum class SolveGoal : uint8_t {
  ExactSolutionSet,
  NumericalRootSet,
  ConstraintDescription,
  QuantifierElimination,
  QuantifierDecision,
  EliminationIdeal,
  ModelFinding,
  LocalNumericalRoot,
  LinearSystemSolve,
  PolynomialRootSet,
  DifferentialSolution,
  RecurrenceSolution,
};
std::string_view as_str(SolveGoal goal);  // the enumerator's name

enum class ConstraintRelation : uint8_t { Less, LessEqual, Greater, GreaterEqual, Unequal, Equal };

struct Constraint {
  TermId lhs, rhs;
  ConstraintRelation relation;
  bool operator==(const Constraint&) const = default;
};

struct SolveProblem {
  std::vector<Constraint> constraints;  // all must hold
  std::vector<SymbolId> unknowns;       // in the order in which answers list them
  std::vector<SymbolId> parameters;
  SolveGoal goal;

  Result<void> validate() const;
};

Result<Constraint> normalize_relational_application(const TermStore& terms, TermId term);
Result<std::vector<Constraint>> normalize_constraint_conjunction(const TermStore& terms,
                                                                 std::span<const TermId> relations);
// Normalised and validated.
Result<SolveProblem> assemble_solve_problem(const TermStore& terms, std::span<const TermId> relations,
                                            std::vector<SymbolId> unknowns, std::vector<SymbolId> parameters,
                                            SolveGoal goal);
bool has_duplicate_symbols(std::vector<SymbolId> symbols);
Result<void> require_goal(const SolveProblem& problem, SolveGoal goal);

// Why one equation, or a system, is beyond the solver.
Diagnostic diag(std::string_view reason);
Diagnostic diag_linear(std::string_view reason);
// The parts of a problem, or of what a kernel answered, don't fit together.
Diagnostic mismatch(std::string_view operation, std::string_view reason);
// The failure of a kernel, as one of the solver.
Diagnostic during(std::string_view operation, Diagnostic failure);

}  // namespace morvex_engine::solve
