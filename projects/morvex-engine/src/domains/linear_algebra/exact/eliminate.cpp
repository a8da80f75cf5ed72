#include "morvex-engine/src/domains/linear_algebra/exact/eliminate.hpp"

#include "morvex-engine/src/domains/linear_algebra/element.hpp"
#include "morvex-engine/src/domains/linear_algebra/exact/fraction_free.hpp"

namespace morvex_engine::linear_algebra {
namespace {

using enum DiagnosticCode;
using Scope = FractionFreeRows::Scope;

// The matrix after the elimination of all its columns.
Result<FractionFreeRows> eliminated(const MatrixValue& matrix, Scope scope) {
  if (matrix.is_machine()) return refusal(TypeMismatch, "rref_requires_exact");
  const MatrixValue rationals = TRY(matrix.promote_integers_to_rationals());
  FractionFreeRows rows(rationals.view<Rational>());
  for (uint64_t col = 0; col < matrix.cols() && rows.rank() < matrix.rows(); ++col) rows.eliminate(col, scope);
  return rows;
}

}  // namespace

Result<RrefResult> rref_rational(const MatrixValue& matrix) {
  const FractionFreeRows rows = TRY(eliminated(matrix, Scope::All));
  std::vector<Rational> reduced = rows.reduced(0);
  reduced.resize(matrix.rows() * matrix.cols());
  return RrefResult{TRY(MatrixValue::from_rationals_row_major(matrix.rows(), matrix.cols(), std::move(reduced))),
                    rows.pivot_cols()};
}

Result<RankResult> rank_exact(const MatrixValue& matrix) {
  return RankResult{TRY(eliminated(matrix, Scope::Below)).rank()};
}

Result<ExactScalarResult> det_bareiss(const MatrixValue& matrix) {
  const uint64_t n = matrix.rows();
  if (n != matrix.cols()) return refusal(ShapeMismatch, "det_requires_square");
  if (matrix.is_machine()) return refusal(TypeMismatch, "bareiss_requires_exact");
  if (n == 0) return ExactScalarResult{Rational::one()};
  const MatrixValue rationals = TRY(matrix.promote_integers_to_rationals());
  FractionFreeRows rows(rationals.view<Rational>());
  for (uint64_t col = 0; col < n; ++col) {
    if (!rows.eliminate(col, Scope::Below)) return ExactScalarResult{};
  }
  return ExactScalarResult{rows.determinant()};
}

}  // namespace morvex_engine::linear_algebra
