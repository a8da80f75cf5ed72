/*
 * Answers linear systems, inverses and null spaces from reduced echelon forms. The solvers check
 * type and shape, turn integers into fractions and meet in solve_columns, which eliminates a and b
 * side by side; division from the right goes there transposed, and inversion with the identity as
 * b. The null space is read off the reduced form of the matrix alone. A system without a solution
 * is an outcome with a disposition, whereas unsuitable input and a spent budget are refusals.
 */
#include "morvex-engine/src/domains/linear_algebra/exact/solve.hpp"

#include <algorithm>

#include "morvex-engine/src/diagnostics.hpp"
#include "morvex-engine/src/domains/linear_algebra/element.hpp"
#include "morvex-engine/src/domains/linear_algebra/exact/echelon.hpp"
#include "morvex-engine/src/domains/linear_algebra/exact/eliminate.hpp"
#include "morvex-engine/src/domains/linear_algebra/ops/access.hpp"

namespace morvex_engine::linear_algebra {
namespace {

using enum DiagnosticCode;
using Kind = SolveDisposition::Kind;

// The numbers below `count` that aren't in the ascending list.
std::vector<uint64_t> missing(const std::vector<uint64_t>& list, uint64_t count) {
  std::vector<uint64_t> others;
  auto next = list.begin();
  for (uint64_t i = 0; i < count; ++i) {
    // One step through the list for each match is enough because it ascends: {0, 2} below 4 leaves
    // {1, 3}.
    if (next != list.end() && *next == i) {
      ++next;
    } else {
      others.push_back(i);
    }
  }
  return others;
}

// Solves a x = b for all columns of b at once. Free unknowns are 0.
Result<ExactSolveOutcome> solve_columns(const StridedView<Rational>& a, const StridedView<Rational>& b,
                                        StepMeter meter) {
  // Each row of the joined matrix is a row of a followed by the same row of b, so that every row
  // operation reaches both.
  const uint64_t rows = a.rows(), cols = a.cols(), b_cols = b.cols();
  std::vector<Rational> joined;
  joined.reserve(rows * (cols + b_cols));
  for (uint64_t row = 0; row < rows; ++row) {
    for (uint64_t col = 0; col < cols; ++col) joined.push_back(a(row, col).clone());
    for (uint64_t col = 0; col < b_cols; ++col) joined.push_back(b(row, col).clone());
  }
  Echelon system = TRY(echelon(StridedView(joined.data(), {rows, cols + b_cols}, cols + b_cols, 1),
                               {EchelonQuestion::Kind::Solutions, b_cols}, meter));
  if (!system.consistent) return ExactSolveOutcome{std::nullopt, {Kind::Inconsistent}};
  // All zeros at first, which is the value that free unknowns keep.
  std::vector<Rational> x(cols * b_cols);
  for (uint64_t row = 0; row < system.pivot_cols.size(); ++row) {
    Rational* values = system.reduced.data() + row * b_cols;
    // Row r of the reduced right side holds the values of the unknown whose column has pivot r.
    // With pivots in columns 0 and 2 and one column in b, the second value goes to x[2] and x[1]
    // stays 0.
    std::move(values, values + b_cols, x.data() + system.pivot_cols[row] * b_cols);
  }
  std::vector<uint64_t> free_cols = missing(system.pivot_cols, cols);
  // Settled before free_cols is moved into the outcome.
  const Kind kind = free_cols.empty() ? Kind::Unique : Kind::Infinite;
  return ExactSolveOutcome{TRY(MatrixValue::from_rationals_row_major(cols, b_cols, std::move(x))),
                           {kind, std::move(free_cols)}};
}

}  // namespace

Result<ExactSolveOutcome> solve_exact(const MatrixValue& a, const MatrixValue& b, StepMeter meter) {
  if (a.is_machine() || b.is_machine()) return refusal(TypeMismatch, "solve_exact_rejects_machine");
  // Only a single column is accepted, though solve_columns could take more.
  if (b.shape() != MatrixShape{a.rows(), 1}) return refusal(ShapeMismatch, "b_must_be_m_by_1");
  const MatrixValue left = TRY(a.promote_integers_to_rationals()), right = TRY(b.promote_integers_to_rationals());
  return solve_columns(left.view<Rational>(), right.view<Rational>(), meter);
}

Result<ExactSolveOutcome> right_solve_exact(const MatrixValue& a, const MatrixValue& b, StepMeter meter) {
  if (a.is_machine() || b.is_machine()) return refusal(TypeMismatch, "right_solve_exact_rejects_machine");
  if (a.cols() != b.cols()) return refusal(ShapeMismatch, "right_solve_cols_mismatch");
  // The columns are known to agree by now, so this asks whether b is square.
  if (b.rows() != a.cols()) return refusal(ShapeMismatch, "right_solve_b_requires_square");
  // Comes before the tests for complex entries and before b is converted, so even a singular b
  // gives a solution with no rows.
  if (a.rows() == 0) {  // nothing to solve for, whatever b is
    return ExactSolveOutcome{transpose(TRY(MatrixValue::zeros(ElementParentKind::Rationals, a.cols(), 0))), {}};
  }
  const bool complex = a.parent() == ElementParentKind::ComplexExact;
  if (complex && !a.is_empty()) return refusal(TypeMismatch, "right_solve_at_complex");
  const MatrixValue divisor = TRY(b.promote_integers_to_rationals());
  // A complex dividend that gets this far has rows but no columns, so rational zeros of its shape
  // lose nothing.
  const MatrixValue dividend = TRY(complex ? MatrixValue::zeros(ElementParentKind::Rationals, a.rows(), a.cols())
                                           : a.promote_integers_to_rationals());
  // The transposed system: b^T x^T = a^T.
  auto outcome = solve_columns(divisor.view<Rational>().transposed(), dividend.view<Rational>().transposed(), meter);
  // Turns x^T back into x. The free_vars need no change: a row of x^T is a column of x.
  if (outcome && outcome->solution) outcome->solution->value = transpose(outcome->solution->value);
  return outcome;
}

Result<ExactSolveOutcome> invert_exact(const MatrixValue& a, StepMeter meter) {
  const uint64_t n = a.rows();
  if (a.is_machine()) return refusal(TypeMismatch, "invert_exact_rejects_machine");
  if (n != a.cols()) return refusal(ShapeMismatch, "invert_requires_square");
  // The empty matrix is its own inverse and keeps its kind of element, so this comes before
  // complex ones are refused.
  if (n == 0) return ExactSolveOutcome{TRY(MatrixValue::zeros(a.parent(), 0, 0)), {}};
  if (a.parent() == ElementParentKind::ComplexExact) return refusal(TypeMismatch, "invert_eye_complex");
  const MatrixValue rationals = TRY(a.promote_integers_to_rationals());
  const MatrixValue identity = TRY(MatrixValue::identity(ElementParentKind::Rationals, n));
  auto outcome = solve_columns(rationals.view<Rational>(), identity.view<Rational>(), meter);
  // When a square matrix lacks a pivot, some column of the identity is out of reach, and the
  // system comes back inconsistent. For an inverse that means singular. A refusal isn't an outcome
  // and passes through as it is.
  if (outcome && outcome->disposition.kind != Kind::Unique) return ExactSolveOutcome{std::nullopt, {Kind::Singular}};
  return outcome;
}

Result<NullSpaceResult> nullspace_exact(const MatrixValue& a, StepMeter meter) {
  if (a.is_machine()) return refusal(TypeMismatch, "nullspace_exact_rejects_machine");
  const RrefResult reduced = TRY(rref_rational(a, meter));
  std::vector<uint64_t> free_cols = missing(reduced.pivot_cols, a.cols());
  // Counted and paid for before the memory is taken, since the basis can be larger than the
  // matrix: a single row of n zeros has n vectors of n entries.
  const uint64_t count = TRY(element_count(free_cols.size(), a.cols()));
  if (!meter.spend(count)) return budget_exceeded();
  std::vector<Rational> basis(count);
  const auto entries = reduced.matrix.value.view<Rational>();
  for (uint64_t i = 0; i < free_cols.size(); ++i) {
    Rational* vector = basis.data() + i * a.cols();
    // Each vector sets one free unknown to 1 and leaves the other free ones at 0, which makes the
    // vectors independent.
    vector[free_cols[i]] = Rational::one();
    for (uint64_t row = 0; row < reduced.rank(); ++row) {
      // A reduced row says that its pivot unknown plus the free ones times their entries is 0,
      // hence the sign. The rows (1 2 0) and (0 0 1) have column 1 free and give the vector (-2,
      // 1, 0).
      vector[reduced.pivot_cols[row]] = Rational::neg(entries(row, free_cols[i]));
    }
  }
  // A braced list is evaluated from left to right, so the size is read before free_cols is moved
  // away.
  return NullSpaceResult{TRY(MatrixValue::from_rationals_row_major(free_cols.size(), a.cols(), std::move(basis))),
                         std::move(free_cols)};
}

}  // namespace morvex_engine::linear_algebra
