/*
 * Solves linear systems through a matrix kernel. solve_linear_equations reads each equation into a
 * row of the matrix a and an entry of the column b, and execute_linear_system_goal checks them,
 * charges for the work and runs the kernel of the route asked for. The two adapt functions turn
 * the kernel's outcome into a SolutionSet, whose coverage says how far its branches can be taken
 * for the whole answer. Equations that come as terms go the exact route.
 */
#include "morvex-engine/src/domains/solve/linear.hpp"

#include <algorithm>
#include <cmath>
#include <string>

#include "morvex-engine/src/diagnostics.hpp"
#include "morvex-engine/src/domains/linear_algebra/exact/solve.hpp"
#include "morvex-engine/src/domains/linear_algebra/price.hpp"
#include "morvex-engine/src/domains/solve/affine.hpp"
#include "morvex-engine/src/runtime/session.hpp"

namespace morvex_engine::solve {
namespace {

using linear_algebra::MatrixValue;
using Disposition = linear_algebra::SolveDisposition::Kind;
using Form = SolutionBranch::Form;

Diagnostic unfit(std::string_view reason) { return mismatch("adapt_linear", reason); }

// A failure gets the solver's domain and the operation added, and a value passes through as it is.
template <class T>
Result<T> made_for(std::string_view operation, Result<T> outcome) {
  if (!outcome) return during(operation, std::move(outcome).error());
  return outcome;
}

// Takes exact numbers only: 3 becomes the fraction 3/1, while a machine 0.5 makes the whole system
// fail.
Result<Rational> number_to_rational(NumericValue value) {
  if (Integer* integer = value.get_if<Integer>()) return Rational(std::move(*integer));
  if (Rational* fraction = value.get_if<Rational>()) return std::move(*fraction);
  return diag_linear("non_rational_coeff");
}

// Fills values in the order of the unknowns, which is how they are paired later. The shape is
// checked first, so that each row asked for exists and no unknown goes without a value.
Result<SolutionBranch> branch_from_column(const MatrixValue& column, size_t unknown_count, Form form) {
  if (column.shape() != linear_algebra::MatrixShape{unknown_count, 1}) return unfit("particular_shape_mismatch");
  SolutionBranch branch{{}, form};
  for (uint64_t row = 0; row < unknown_count; ++row) {
    linear_algebra::MatrixEntry entry = TRY(column.get(row, 0));
    if (auto* integer = std::get_if<Integer>(&entry)) {
      branch.values.emplace_back(std::move(*integer));
    } else if (auto* fraction = std::get_if<Rational>(&entry)) {
      branch.values.push_back(NumericValue::from_rational_normalized(std::move(*fraction)));
    } else if (const double* machine = std::get_if<double>(&entry)) {
      branch.values.emplace_back(*machine);
    } else {
      return unfit("binding_complex_exact_pending");
    }
  }
  return branch;
}

// The order of the tests matters. Infinite and ResourceLimited count alike on both routes, after
// them the machine route gets no more than LocalOnly, and on the exact route Singular settles
// nothing. What is left is Complete, so a set without branches then says that there is no
// solution.
CoverageStatus coverage_of(Disposition disposition, LinearRoute route) {
  if (disposition == Disposition::Infinite) return CoverageStatus::CertifiedSubset;
  if (disposition == Disposition::ResourceLimited) return CoverageStatus::ResourceLimited;
  if (route == LinearRoute::Machine) return CoverageStatus::LocalOnly;
  return disposition == Disposition::Singular ? CoverageStatus::Unsupported : CoverageStatus::Complete;
}

}  // namespace

Result<SolutionSet> solve_linear_equations(Workspace& work, const LinearEquations& asked) {
  const uint64_t rows = asked.equations.size(), cols = asked.unknowns.size();
  if (rows == 0 || cols == 0) return diag_linear("empty_system");
  // Paid before the vectors are reserved and the equations folded: the elements of a, and one step
  // for each right side.
  TRY(work.spend(TRY(made_for("linear_matrix", linear_algebra::element_count(rows, cols))) + rows));

  const AffineReader reader(work, asked.unknowns);
  std::vector<Rational> coefficients, right_sides;
  coefficients.reserve(rows * cols);
  for (TermId equation : asked.equations) {
    AffineRow row = TRY(reader.row_of(TRY(equation_to_zero_form(work, equation))));
    for (uint64_t col = 0; col < cols; ++col) coefficients.push_back(TRY(number_to_rational(std::move(row[col]))));
    // The constant stands last in the row and changes sides. 2x + 3y == 7 has the zero form 2x +
    // 3y - 7 and the row 2, 3, -7, so a gets 2, 3 and b gets 7.
    right_sides.push_back(Rational::neg(TRY(number_to_rational(std::move(row.back())))));
  }
  const MatrixValue a =
      TRY(made_for("linear_matrix", MatrixValue::from_rationals_row_major(rows, cols, std::move(coefficients))));
  const MatrixValue b =
      TRY(made_for("linear_rhs", MatrixValue::from_rationals_row_major(rows, 1, std::move(right_sides))));
  // Validation refuses an unknown that is listed twice, which the reader accepts by using its
  // first column.
  const SolveProblem problem =
      TRY(assemble_solve_problem(work.terms(), asked.equations, asked.unknowns, {}, SolveGoal::LinearSystemSolve));
  return TRY(execute_linear_system_goal(problem, a, b, LinearRoute::Exact, 0, work.session().meter())).set;
}

Result<LinearAdaptedSolution> execute_linear_system_goal(const SolveProblem& problem, const MatrixValue& a,
                                                         const MatrixValue& b, LinearRoute route, double tolerance,
                                                         StepMeter meter) {
  TRY(require_goal(problem, SolveGoal::LinearSystemSolve));
  if (problem.unknowns.size() != a.cols()) return unfit("unknowns_cols_mismatch");
  // Charged before either kernel starts. solve_machine isn't handed the meter, so this is its only
  // charge here.
  if (!meter.spend(steps_beforehand(linear_algebra::MatrixOperation::LinearSolve, a, b))) return budget_exceeded();
  if (route == LinearRoute::Machine)
    return adapt_machine_linear_solve(TRY(solve_machine(a, b, tolerance)), problem.unknowns);
  return adapt_exact_linear_solve(TRY(solve_exact(a, b, meter)), problem.unknowns);
}

// Unique gives an isolated branch and Infinite one particular member. Other dispositions leave the
// set empty, and its coverage tells what that means.
Result<LinearAdaptedSolution> adapt_exact_linear_solve(const linear_algebra::ExactSolveOutcome& outcome,
                                                       const std::vector<SymbolId>& unknowns) {
  const Disposition disposition = outcome.disposition.kind;
  SolutionSet set{unknowns, {}, coverage_of(disposition, LinearRoute::Exact)};
  const bool is_unique = disposition == Disposition::Unique;
  if (is_unique || disposition == Disposition::Infinite) {
    // The disposition promises a solution but doesn't prove that one is there, so its absence is
    // reported instead of being dereferenced.
    if (!outcome.solution) return unfit(is_unique ? "unique_missing_particular" : "infinite_missing_particular");
    set.branches.push_back(TRY(
        branch_from_column(outcome.solution->value, unknowns.size(), is_unique ? Form::Isolated : Form::Particular)));
  }
  return LinearAdaptedSolution{std::move(set), outcome.disposition};
}

Result<LinearAdaptedSolution> adapt_machine_linear_solve(const linear_algebra::MachineSolveOutcome& outcome,
                                                         const std::vector<SymbolId>& unknowns) {
  SolutionSet set{unknowns, {}, coverage_of(outcome.disposition.kind, LinearRoute::Machine)};
  // An infinite family gives no branch here, unlike on the exact route.
  if (outcome.disposition.kind == Disposition::Unique) {
    if (!outcome.solution) return unfit("unique_missing_solution");
    set.branches.push_back(TRY(branch_from_column(outcome.solution->value, unknowns.size(), Form::Isolated)));
  }
  // Doesn't depend on the disposition, so a set without branches can carry a note too.
  if (outcome.solution && outcome.solution->conditioning) {
    const double estimate = *outcome.solution->conditioning;
    set.numeric_note = {"numerical_rank=" + std::to_string(outcome.rank), estimate,
                        outcome.tolerance >= std::fabs(estimate)};
  }
  return LinearAdaptedSolution{std::move(set), outcome.disposition};
}

}  // namespace morvex_engine::solve
