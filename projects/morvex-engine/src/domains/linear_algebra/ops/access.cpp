/*
 * Tests a matrix for zeros and symmetry and builds new values from its entries. Only transpose
 * works on the shape and the transposed flag themselves; the rest read entries through visit or
 * view, and results are made by generate. Picking one entry and cutting a slice share one path,
 * since a single position is turned into a slice of length one each way. Flattening is left to
 * reshape_with_order.
 */
#include "morvex-engine/src/domains/linear_algebra/ops/access.hpp"

#include <utility>

#include "morvex-engine/src/domains/linear_algebra/element.hpp"
#include "morvex-engine/src/domains/linear_algebra/ops/structure.hpp"

namespace morvex_engine::linear_algebra {
namespace {

// Whether every entry is zero where `outside` says so of its row and column.
template <class F>
bool zero_where(const MatrixValue& matrix, F outside) {
  // Stops at the first entry that breaks the pattern. A matrix without entries passes.
  return matrix.visit([&](const auto& entries) {
    for (uint64_t row = 0; row < matrix.rows(); ++row) {
      for (uint64_t col = 0; col < matrix.cols(); ++col) {
        if (outside(row, col) && !is_zero(entries(row, col))) return false;
      }
    }
    return true;
  });
}

MatrixValue single(uint64_t value) {
  // Dereferenced at once, so this counts on generate accepting a 1 x 1 shape.
  return *generate({1, 1}, [&](uint64_t, uint64_t) { return Integer(value); });
}

}  // namespace

MatrixValue transpose(const MatrixValue& matrix) {
  // No entry is moved: the extents are swapped and the flag flipped together, and a second
  // transpose undoes both.
  MatrixValue view = matrix;
  std::swap(view.shape_.rows, view.shape_.cols);
  view.transposed_ = !view.transposed_;
  return view;
}

MatrixValue conjugate_transpose(const MatrixValue& matrix) {
  // Entries of the other kinds have no imaginary part to negate.
  if (matrix.parent() != ElementParentKind::ComplexExact) return transpose(matrix);
  const auto entries = matrix.view<ExactComplex>();
  return *generate({matrix.cols(), matrix.rows()}, [&](uint64_t row, uint64_t col) {
    const ExactComplex& entry = entries(col, row);
    return ExactComplex{entry.re.clone(), Rational::neg(entry.im)};
  });
}

bool is_diagonal(const MatrixValue& matrix) {
  return zero_where(matrix, [](uint64_t row, uint64_t col) { return row != col; });
}
bool is_lower_triangular(const MatrixValue& matrix) {
  return zero_where(matrix, [](uint64_t row, uint64_t col) { return col > row; });
}
bool is_upper_triangular(const MatrixValue& matrix) {
  return zero_where(matrix, [](uint64_t row, uint64_t col) { return col < row; });
}

bool is_symmetric(const MatrixValue& matrix) {
  if (matrix.rows() != matrix.cols()) return false;
  return matrix.visit([&](const auto& entries) {
    for (uint64_t row = 0; row < matrix.rows(); ++row) {
      // Comparing above the diagonal is enough, as each pair is met once: (0,1), (0,2) and (1,2)
      // for 3 x 3.
      for (uint64_t col = row + 1; col < matrix.cols(); ++col) {
        if (entries(row, col) != entries(col, row)) return false;
      }
    }
    return true;
  });
}

MatrixValue flag_matrix(bool flag) { return single(flag ? 1 : 0); }

Result<MatrixValue> index_scalar(const MatrixValue& matrix, uint64_t row, uint64_t col) {
  // Checked first, so that row + 1 and col + 1 are formed only for a position that passed.
  TRY(IndexSpec::check_scalar(matrix.rows(), matrix.cols(), row, col));
  return slice_matrix(matrix, IndexSpec::Slice{{Range{row, row + 1}}, {Range{col, col + 1}}});
}

Result<MatrixValue> slice_matrix(const MatrixValue& matrix, const IndexSpec& spec) {
  // index_scalar calls back with a Slice, so this goes round once at most.
  if (const auto* scalar = std::get_if<IndexSpec::Scalar>(&spec.value)) {
    return index_scalar(matrix, scalar->row, scalar->col);
  }
  const auto& slice = std::get<IndexSpec::Slice>(spec.value);
  const Range rows = TRY(slice.rows.resolve(matrix.rows()));
  const Range cols = TRY(slice.cols.resolve(matrix.cols()));
  return matrix.visit([&](const auto& entries) {
    // Positions count from the start of each range: with rows 2 to 5, row 0 of the result reads
    // row 2.
    return generate({rows.length(), cols.length()},
                    [&](uint64_t row, uint64_t col) { return copy(entries(rows.start + row, cols.start + col)); });
  });
}

Result<MatrixValue> flatten_row_major(const MatrixValue& matrix) {
  return reshape_with_order(matrix, 1, matrix.rows() * matrix.cols(), Order::RowMajor);
}

MatrixValue num_elements_scalar(const MatrixValue& matrix) { return single(matrix.rows() * matrix.cols()); }

Result<Rational> rational_entry(MatrixEntry entry) {
  if (auto* integer = std::get_if<Integer>(&entry)) return Rational(std::move(*integer));
  if (auto* rational = std::get_if<Rational>(&entry)) return std::move(*rational);
  return refusal(DiagnosticCode::TypeMismatch, "expected_exact_rational_entry");
}

}  // namespace morvex_engine::linear_algebra
