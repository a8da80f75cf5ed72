/*
 * Prepares a matrix for echelon() and shapes its answer into a record. Machine matrices are turned
 * away and whole numbers promoted in one shared step; the three functions differ in the question
 * they ask and in how they fill in what the elimination leaves out.
 */
#include "morvex-engine/src/domains/linear_algebra/exact/eliminate.hpp"

#include "morvex-engine/src/domains/linear_algebra/element.hpp"
#include "morvex-engine/src/domains/linear_algebra/exact/echelon.hpp"

namespace morvex_engine::linear_algebra {
namespace {

using enum DiagnosticCode;

Result<Echelon> eliminated(const MatrixValue& matrix, EchelonQuestion::Kind kind, StepMeter meter) {
  if (matrix.is_machine()) return refusal(TypeMismatch, "rref_requires_exact");
  const MatrixValue rationals = TRY(matrix.promote_integers_to_rationals());
  return echelon(rationals.view<Rational>(), {kind}, meter);
}

}  // namespace

Result<RrefResult> rref_rational(const MatrixValue& matrix, StepMeter meter) {
  Echelon rows = TRY(eliminated(matrix, EchelonQuestion::Kind::ReducedForm, meter));
  // Only rows with a pivot come back, so the rows of zeros are added here: a 3 x 3 matrix of rank
  // 2 gives 6 entries, padded to 9.
  rows.reduced.resize(matrix.rows() * matrix.cols());
  return RrefResult{TRY(MatrixValue::from_rationals_row_major(matrix.rows(), matrix.cols(), std::move(rows.reduced))),
                    std::move(rows.pivot_cols)};
}

Result<RankResult> rank_exact(const MatrixValue& matrix, StepMeter meter) {
  return RankResult{TRY(eliminated(matrix, EchelonQuestion::Kind::Rank, meter)).pivot_cols.size()};
}

Result<ExactScalarResult> det_bareiss(const MatrixValue& matrix, StepMeter meter) {
  const uint64_t n = matrix.rows();
  if (n != matrix.cols()) return refusal(ShapeMismatch, "det_requires_square");
  if (matrix.is_machine()) return refusal(TypeMismatch, "bareiss_requires_exact");
  // The determinant of the empty matrix is 1, as an empty product.
  if (n == 0) return ExactScalarResult{Rational::one()};
  // Without full rank this is the default in Echelon, 0.
  return ExactScalarResult{TRY(eliminated(matrix, EchelonQuestion::Kind::Determinant, meter)).determinant};
}

}  // namespace morvex_engine::linear_algebra
