/*
 * Row-reduces a rational matrix as far as the question needs, then reads the answer off the rows.
 * Both steps are templates over two kernels, one on fractions and one on whole numbers. A kernel
 * whose budget is gone stops without a failure of its own, so the callers have to ask the meter
 * afterwards.
 */
#include "morvex-engine/src/domains/linear_algebra/exact/echelon.hpp"

#include <algorithm>

#include "morvex-engine/src/diagnostics.hpp"
#include "morvex-engine/src/domains/linear_algebra/exact/fraction_free.hpp"
#include "morvex-engine/src/domains/linear_algebra/exact/fraction_rows.hpp"

namespace morvex_engine::linear_algebra {
namespace {

using enum EchelonQuestion::Kind;

constexpr uint64_t wide_limbs = 8;  // from here on, giving zeros the width of the worst minor costs more than fractions

template <class Rows>
void eliminate_columns(Rows& rows, MatrixShape shape, EchelonQuestion question) {
  // Ranks and determinants need zeros only below each pivot. The other two questions read the rows
  // themselves, so the pivot's column is cleared above it as well.
  const auto scope = question.kind == Rank || question.kind == Determinant ? Rows::Scope::Below : Rows::Scope::All;
  for (uint64_t col = 0; col < shape.cols - question.right_sides && rows.rank() < shape.rows; ++col) {
    // A column without a pivot already makes the determinant 0. The rank then stays below the
    // number of rows, and read() leaves the default.
    if (!rows.eliminate(col, scope) && question.kind == Determinant) return;
  }
}

template <class Rows>
Echelon read(const Rows& rows, MatrixShape shape, EchelonQuestion question) {
  Echelon result{rows.pivot_cols()};
  const uint64_t first_side = shape.cols - question.right_sides;
  // Rows past the rank are zero left of the right sides, so a nonzero right side, as in 0 0 | 5,
  // means there is no solution.
  for (uint64_t row = rows.rank(); row < shape.rows; ++row) {
    for (uint64_t col = first_side; col < shape.cols; ++col) result.consistent &= rows.is_zero(row, col);
  }
  if (question.kind == Determinant && rows.rank() == shape.rows) result.determinant = rows.determinant();
  if (question.kind == ReducedForm) result.reduced = rows.reduced(0);
  if (question.kind == Solutions && result.consistent) result.reduced = rows.reduced(first_side);
  return result;
}

bool mostly_zero(const std::vector<Integer>& numbers) {
  return 10 * static_cast<size_t>(std::ranges::count_if(numbers, &Integer::is_zero)) >= 9 * numbers.size();
}

}  // namespace

std::optional<Echelon> echelon_on_fractions(const StridedView<Rational>& entries, EchelonQuestion question,
                                            uint64_t allowed_limbs_per_entry, StepMeter meter) {
  const MatrixShape shape{entries.rows(), entries.cols()};
  FractionRows rows(entries, allowed_limbs_per_entry, meter);
  eliminate_columns(rows, shape, question);
  if (rows.gave_up()) return std::nullopt;
  Echelon result = read(rows, shape, question);
  return meter.gone() ? std::nullopt : std::optional(std::move(result));
}

Result<Echelon> echelon(const StridedView<Rational>& entries, EchelonQuestion question, StepMeter meter) {
  const WholeRows whole = TRY(WholeRows::of(entries, meter));
  // Should the fractions give up on a matrix that doesn't fit, the constructor of FractionFreeRows
  // below throws HeapExhausted.
  if (!whole.fit() || (whole.final_width >= wide_limbs && mostly_zero(whole.numbers))) {
    if (auto easy = echelon_on_fractions(entries, question, FractionRows::limbs_per_entry, meter))
      return *std::move(easy);
  }
  if (meter.gone()) return budget_exceeded();
  FractionFreeRows rows(whole, meter);
  eliminate_columns(rows, whole.shape, question);
  if (meter.gone()) return budget_exceeded();
  Echelon result = read(rows, whole.shape, question);
  // With the budget gone, rows.reduced() returns nothing and rows.determinant() a zero, which
  // would pass for answers.
  if (meter.gone()) return budget_exceeded();
  return result;
}

}  // namespace morvex_engine::linear_algebra
