/*
 * Joins, interleaves, pads, extends, reshapes, reverses and masks matrices. Joining and riffling
 * accept mixed exact kinds: common_parent finds the kind of the result, and append widens each
 * operand to it. The other operations keep the kind of their matrix and describe the result to
 * generate as a function from each new position to an old one.
 */
#include "morvex-engine/src/domains/linear_algebra/ops/structure.hpp"

#include <algorithm>
#include <string>

#include "morvex-engine/src/domains/linear_algebra/element.hpp"
#include "morvex-engine/src/domains/linear_algebra/ops/access.hpp"

namespace morvex_engine::linear_algebra {
namespace {

using enum DiagnosticCode;

// The narrowest kind that every operand can be widened to.
Result<ElementParentKind> common_parent(MatrixList matrices) {
  // Machine numbers go only with machine numbers; a single exact operand among them is refused.
  const auto machine = std::ranges::count_if(matrices, [](const MatrixValue& matrix) { return matrix.is_machine(); });
  if (machine != 0) {
    if (static_cast<size_t>(machine) == matrices.size()) return ElementParentKind::MachineReal;
    return refusal(TypeMismatch, "exact_machine_parent_mismatch");
  }
  ElementParentKind widest = ElementParentKind::Integers;  // the exact kinds stand in order
  // One complex matrix among integers makes the whole result complex.
  for (const MatrixValue& matrix : matrices) widest = std::max(widest, matrix.parent());
  return widest;
}

// Adds the entries row by row. The matrix can be widened to T.
template <class T>
void append(std::vector<T>& values, const MatrixValue& matrix) {
  matrix.visit([&]<class From>(const StridedView<From>& entries) {
    // Every pairing of From and T is compiled, also those that can't be widened. The other branch
    // must never run, so callers take T from common_parent.
    if constexpr (WidensTo<From, T>) {
      for (uint64_t row = 0; row < entries.rows(); ++row) {
        for (uint64_t col = 0; col < entries.cols(); ++col) values.push_back(widened<T>(entries(row, col)));
      }
    } else {
      std::unreachable();
    }
  });
}

}  // namespace

Result<MatrixValue> join_matrices(MatrixList matrices) {
  if (matrices.empty()) return refusal(UnsupportedOperation, "join_empty");
  const ElementParentKind parent = TRY(common_parent(matrices));
  const MatrixValue& first = matrices.front();
  MatrixShape shape{0, first.cols()};
  // Single rows are laid end to end, all else is stacked: 1 x 2 and 1 x 3 give 1 x 5, while 1 x 3
  // and 2 x 3 give 3 x 3. Two rows of equal length therefore make one longer row, not two rows.
  if (std::ranges::all_of(matrices, [](const MatrixValue& matrix) { return matrix.rows() == 1; })) {
    shape = {1, 0};
    for (const MatrixValue& matrix : matrices) shape.cols += matrix.cols();
  } else {
    for (const MatrixValue& matrix : matrices) {
      if (matrix.cols() != first.cols()) {
        return refusal(ShapeMismatch, "join_column_mismatch")
            .detail("cols", std::to_string(first.cols()))
            .detail("other_cols", std::to_string(matrix.cols()));
      }
      shape.rows += matrix.rows();
    }
  }
  const uint64_t count = TRY(element_count(shape.rows, shape.cols));
  return with_element(parent, [&]<class T>(std::type_identity<T>) {
    std::vector<T> values;
    values.reserve(count);
    // Appending whole matrices suits both layouts, because values are stored row by row.
    for (const MatrixValue& matrix : matrices) append(values, matrix);
    return MatrixValue::from_row_major(shape.rows, shape.cols, std::move(values));
  });
}

Result<MatrixValue> riffle_row_vectors(const MatrixValue& left, const MatrixValue& right) {
  if (left.rows() != 1 || right.rows() != 1) return refusal(ShapeMismatch, "riffle_requires_row_vectors");
  const ElementParentKind parent = TRY(common_parent(std::array{std::cref(left), std::cref(right)}));
  // What the longer row has beyond the shorter is dropped: lengths 3 and 5 give 6 columns.
  const uint64_t cols = 2 * std::min(left.cols(), right.cols());
  return with_element(parent, [&]<class T>(std::type_identity<T>) {
    std::vector<T> sides[2];
    append(sides[0], left);
    append(sides[1], right);
    // Even columns come from left, odd ones from right: column 3 is the second entry of right.
    // Moving entries out relies on each column being asked for once.
    return generate({1, cols}, [&](uint64_t, uint64_t col) { return std::move(sides[col % 2][col / 2]); });
  });
}

Result<MatrixValue> pad_left_row_vector(const MatrixValue& row, uint64_t length) {
  if (row.rows() != 1) return refusal(ShapeMismatch, "pad_left_requires_row_vector");
  const uint64_t cols = row.cols();
  // A row that is too long loses entries at its front: length 2 out of 5 keeps columns 3 and 4.
  if (cols >= length) return slice_matrix(row, IndexSpec::Slice{{}, {Range{cols - length, cols}}});
  const uint64_t zeros = length - cols;
  return row.visit([&]<class T>(const StridedView<T>& entries) {
    // Three entries padded to length 5 get two zeros, and column 2 reads entry 0.
    return generate({1, length},
                    [&](uint64_t, uint64_t col) { return col < zeros ? T() : copy(entries(0, col - zeros)); });
  });
}

Result<MatrixValue> extend_row_vector_scalar(const MatrixValue& row, MatrixEntry entry, Side side) {
  if (row.rows() != 1) return refusal(ShapeMismatch, "extend_requires_row_vector");
  return row.visit([&]<class T>(const StridedView<T>& entries) -> Result<MatrixValue> {
    // The entry must already have the kind of the row; an integer isn't widened for a row of
    // fractions.
    T* added = std::get_if<T>(&entry);
    if (!added) return refusal(TypeMismatch, "extend_entry_parent_mismatch");
    const uint64_t place = side == Side::Front ? 0 : row.cols();
    return generate({1, row.cols() + 1}, [&](uint64_t, uint64_t col) {
      // The comparison counts as 0 or 1, so columns after the new entry read one place back. At
      // the front column 1 reads entry 0; at the back no column is shifted.
      return col == place ? std::move(*added) : copy(entries(0, col - (col > place)));
    });
  });
}

Result<void> require_same_element_parent(const MatrixValue& lhs, const MatrixValue& rhs) {
  if (lhs.parent() == rhs.parent()) return {};
  return refusal(TypeMismatch, "element_parent_mismatch")
      .detail("lhs", as_str(lhs.parent()))
      .detail("rhs", as_str(rhs.parent()));
}

Result<MatrixValue> reshape_with_order(const MatrixValue& matrix, uint64_t rows, uint64_t cols, Order order) {
  uint64_t count;
  // A wrapped product could match the real count by chance and let a wrong shape through.
  if (__builtin_mul_overflow(rows, cols, &count)) return refusal(ShapeMismatch, "element_count_overflow");
  if (count != matrix.rows() * matrix.cols()) {
    return Diagnostic(ShapeMismatch)
        .detail("op", order == Order::RowMajor ? "reshape_row_major" : "reshape_column_major")
        .detail("source", to_string(matrix.shape()))
        .detail("target", to_string({rows, cols}));
  }
  return matrix.visit([&](const auto& entries) {
    return generate({rows, cols}, [&](uint64_t row, uint64_t col) {
      // Each target position is numbered in the chosen order, and that number is then located in
      // the source. Going from 2 x 3 to 3 x 2, target (0, 1) has place 1 by rows, which is source
      // (0, 1), and place 3 by columns, which is source (1, 1).
      if (order == Order::RowMajor) {
        const uint64_t place = row * cols + col;
        return copy(entries(place / matrix.cols(), place % matrix.cols()));
      }
      const uint64_t place = col * rows + row;
      return copy(entries(place % matrix.rows(), place / matrix.rows()));
    });
  });
}

Result<MatrixValue> reverse_matrix(const MatrixValue& matrix) {
  // Must come first, as subtracting 1 from a zero extent would wrap around.
  if (matrix.is_empty()) return matrix;
  const uint64_t last_row = matrix.rows() - 1, last_col = matrix.cols() - 1;
  return matrix.visit([&](const auto& entries) {
    return generate(matrix.shape(), [&](uint64_t row, uint64_t col) {
      // A single row is reversed along its columns; otherwise the rows change order and each keeps
      // its own entries as they are.
      return copy(last_row == 0 ? entries(0, last_col - col) : entries(last_row - row, col));
    });
  });
}

Result<MatrixValue> triangular_mask(const MatrixValue& matrix, Triangle kept) {
  return matrix.visit([&]<class T>(const StridedView<T>& entries) {
    return generate(matrix.shape(), [&](uint64_t row, uint64_t col) {
      // The diagonal is kept in both cases, and the test works for shapes that aren't square.
      return (kept == Triangle::Lower ? col <= row : col >= row) ? copy(entries(row, col)) : T();
    });
  });
}

}  // namespace morvex_engine::linear_algebra
