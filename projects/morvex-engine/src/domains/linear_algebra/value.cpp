/*
 * Builds, reads and changes matrices whose entries lie in one buffer of a single kind. The buffer
 * is stored row by row, or column by column while transposed_ is set; the shape is the one seen
 * from outside in both cases. Several values can share a buffer, so whatever writes in place first
 * makes sure that it has the buffer to itself. New matrices go through from_row_major, which
 * checks the shape against the number of entries.
 */
#include "morvex-engine/src/domains/linear_algebra/value.hpp"

#include <algorithm>
#include <bit>
#include <string>

#include "morvex-engine/src/domains/linear_algebra/element.hpp"
#include "morvex-engine/src/domains/linear_algebra/index.hpp"

namespace morvex_engine::linear_algebra {
namespace {

Result<void> check_cols(uint64_t cols) {
  if (cols > INT64_MAX) return refusal(DiagnosticCode::ShapeMismatch, "cols_i64");
  return {};
}

Result<void> check_growing(MatrixShape from, MatrixShape to) {
  // Both sides must hold: 2x3 to 3x2 is refused although the number of entries stays the same. The
  // diagnostic then shows both changes, also the one that was fine.
  if (to.rows >= from.rows && to.cols >= from.cols) return {};
  const auto change = [](uint64_t before, uint64_t after) {
    return std::to_string(before) + "→" + std::to_string(after);
  };
  return refusal(DiagnosticCode::ShapeMismatch, "matrix_resize_shrink_unsupported")
      .detail("rows", change(from.rows, to.rows))
      .detail("cols", change(from.cols, to.cols));
}

// The entries in the top left corner of a larger matrix, row by row; the rest is zero.
template <class T>
std::vector<T> enlarged(StridedView<T> entries, MatrixShape shape, uint64_t count) {
  // The count must be the product of the new shape, and that shape at least as large as the old
  // one in both directions. With an equal shape this is a plain copy row by row, even of a
  // transposed matrix, since the view is read by position and not in buffer order.
  std::vector<T> values(count);
  for (uint64_t row = 0; row < entries.rows(); ++row) {
    for (uint64_t col = 0; col < entries.cols(); ++col) values[row * shape.cols + col] = copy(entries(row, col));
  }
  return values;
}

}  // namespace

template <MatrixElement T>
Result<MatrixValue> MatrixValue::from_row_major(uint64_t rows, uint64_t cols, std::vector<T> values) {
  // Comes first so that a huge number of columns gets its own reason and not that of the element
  // count.
  TRY(check_cols(cols));
  const uint64_t count = TRY(element_count(rows, cols));
  if (count != values.size()) {
    return refusal(DiagnosticCode::ShapeMismatch, "buffer_len_mismatch")
        .detail("expected", std::to_string(count))
        .detail("got", std::to_string(values.size()));
  }
  return MatrixValue(std::make_shared<std::vector<T>>(std::move(values)), {rows, cols});
}
// The template is defined in this source file, so each kind of entry needs its instantiation here
// for callers elsewhere to link.
template Result<MatrixValue> MatrixValue::from_row_major(uint64_t, uint64_t, std::vector<Integer>);
template Result<MatrixValue> MatrixValue::from_row_major(uint64_t, uint64_t, std::vector<Rational>);
template Result<MatrixValue> MatrixValue::from_row_major(uint64_t, uint64_t, std::vector<double>);
template Result<MatrixValue> MatrixValue::from_row_major(uint64_t, uint64_t, std::vector<ExactComplex>);

Result<MatrixValue> MatrixValue::from_integers_row_major(uint64_t rows, uint64_t cols, std::vector<Integer> values) {
  return from_row_major(rows, cols, std::move(values));
}
Result<MatrixValue> MatrixValue::from_rationals_row_major(uint64_t rows, uint64_t cols, std::vector<Rational> values) {
  return from_row_major(rows, cols, std::move(values));
}
Result<MatrixValue> MatrixValue::from_f64_row_major(uint64_t rows, uint64_t cols, std::vector<double> values) {
  return from_row_major(rows, cols, std::move(values));
}
Result<MatrixValue> MatrixValue::from_complex_exact_row_major(uint64_t rows, uint64_t cols,
                                                              std::vector<ExactComplex> values) {
  return from_row_major(rows, cols, std::move(values));
}

Result<MatrixValue> MatrixValue::zeros(ElementParentKind parent, uint64_t rows, uint64_t cols) {
  if (rows < 2) TRY(check_cols(cols));  // with more rows the product is what doesn't fit
  // Checked before the vector is made, so an absurd size ends in a diagnostic and not in a huge
  // allocation.
  const uint64_t count = TRY(element_count(rows, cols));
  return with_element(
      parent, [&]<class T>(std::type_identity<T>) { return from_row_major(rows, cols, std::vector<T>(count)); });
}

Result<MatrixValue> MatrixValue::identity(ElementParentKind parent, uint64_t n) {
  const uint64_t count = TRY(element_count(n, n));
  return with_element(parent, [&]<class T>(std::type_identity<T>) {
    std::vector<T> values(count);
    // The diagonal is n + 1 places apart in the buffer: 0, 4 and 8 for n = 3. An empty identity
    // has no entries and skips the loop.
    for (uint64_t i = 0; i < n; ++i) {
      // Integers don't widen to machine numbers, so double gets its 1 directly.
      if constexpr (std::same_as<T, double>) {
        values[i * (n + 1)] = 1;
      } else {
        values[i * (n + 1)] = widened<T>(Integer(1));
      }
    }
    return from_row_major(n, n, std::move(values));
  });
}

Result<MatrixEntry> MatrixValue::get(uint64_t row, uint64_t col) const {
  TRY(IndexSpec::check_scalar(rows(), cols(), row, col));
  return visit([&](const auto& entries) { return MatrixEntry(copy(entries(row, col))); });
}

Result<void> MatrixValue::set_owned(uint64_t row, uint64_t col, MatrixEntry entry) {
  TRY(IndexSpec::check_scalar(rows(), cols(), row, col));
  // The place in the buffer, not in the matrix as seen. A 2x3 matrix that is a transposed 3x2
  // buffer has its entry (0, 2) at 2 * 2 + 0 = 4.
  const uint64_t index = transposed_ ? col * rows() + row : row * cols() + col;
  return std::visit(
      [&]<class T>(Array<T>& array) -> Result<void> {
        // Others may still hold this buffer and must not see the change. The copy keeps the
        // buffer's order, so `index` and transposed_ stay right.
        if (array.use_count() > 1) {
          std::vector<T> own;
          own.reserve(array->size());
          for (const T& each : *array) own.push_back(copy(each));
          array = std::make_shared<std::vector<T>>(std::move(own));
        }
        // The entry isn't widened: an integer is refused by a matrix of fractions.
        T* value = std::get_if<T>(&entry);
        if (!value) return refusal(DiagnosticCode::TypeMismatch, "entry_parent_mismatch");
        (*array)[index] = std::move(*value);
        return {};
      },
      buffer_);
}

// The original stays as it is, and the result has a new buffer, stored row by row.
Result<MatrixValue> MatrixValue::resize_owned(uint64_t rows, uint64_t cols) const {
  TRY(check_growing(shape_, {rows, cols}));
  const uint64_t count = TRY(element_count(rows, cols));
  return visit([&](const auto& entries) { return from_row_major(rows, cols, enlarged(entries, {rows, cols}, count)); });
}

Result<void> MatrixValue::grow(uint64_t rows, uint64_t cols) {
  // All checks come before the first change, so a refused growth leaves the matrix as it was.
  TRY(check_growing(shape_, {rows, cols}));
  const uint64_t count = TRY(element_count(rows, cols));
  const MatrixShape shape{rows, cols};
  // With nothing to add, the buffer stays shared and keeps its order, even a transposed one.
  if (shape == shape_) return {};
  // Row by row, and nothing new in front of an old entry.
  const bool at_end = !transposed_ && (cols == shape_.cols || shape_.rows <= 1);
  std::visit(
      [&]<class T>(Array<T>& array) {
        // From 2x3 to 3x3 the old entries keep places 0 to 5 and zeros follow them. From 2x3 to
        // 2x4 the second row moves from place 3 to 4, so the buffer is built anew. A shared buffer
        // is never resized in place, since its other owners would no longer match their shapes.
        if (at_end && array.use_count() == 1) {
          array->resize(count);  // unlike reserve, it leaves room for the next ones
        } else {
          array = std::make_shared<std::vector<T>>(enlarged(view_of(array), shape, count));
        }
      },
      buffer_);
  // Only after the visit, because the view of the old entries needs the old shape and order. Both
  // branches leave the entries row by row, so the flag is cleared.
  shape_ = shape;
  transposed_ = false;
  return {};
}

// Growing to the same shape passes the checks and always copies, which undoes a transposed order.
Result<MatrixValue> MatrixValue::materialize_row_major() const { return resize_owned(rows(), cols()); }

Result<std::vector<double>> MatrixValue::to_f64_row_major() const {
  if (!is_machine()) return refusal(DiagnosticCode::TypeMismatch, "not_machine");
  // The view as double needs the test above. Equal shapes make this a copy in row order.
  return enlarged(view<double>(), shape_, rows() * cols());
}

Result<MatrixValue> MatrixValue::promote_integers_to_rationals() const {
  // Fractions are returned as they are, sharing the buffer. Machine and complex matrices are
  // refused by the conversion below.
  if (parent() == ElementParentKind::Rationals) return *this;
  return from_row_major(rows(), cols(), TRY(to_rationals_row_major()));
}

Result<std::vector<Rational>> MatrixValue::to_rationals_row_major() const {
  return visit([&]<class T>(const StridedView<T>& entries) -> Result<std::vector<Rational>> {
    // Integers and fractions take this branch and are read through the view, so a transposed
    // matrix comes out row by row.
    if constexpr (WidensTo<T, Rational>) {
      std::vector<Rational> values;
      values.reserve(rows() * cols());
      for (uint64_t row = 0; row < rows(); ++row) {
        for (uint64_t col = 0; col < cols(); ++col) values.push_back(widened<Rational>(entries(row, col)));
      }
      return values;
    } else {
      return refusal(DiagnosticCode::TypeMismatch, std::same_as<T, double> ? "cannot_promote_machine_to_exact"
                                                                           : "cannot_promote_complex_to_rationals");
    }
  });
}

bool operator==(const MatrixValue& a, const MatrixValue& b) {
  // Buffers are compared in their stored order, so the order has to agree as well: a transposed
  // matrix isn't equal to its row-major copy, even with the same entries.
  if (a.parent() != b.parent() || a.shape_ != b.shape_ || a.transposed_ != b.transposed_) return false;
  return std::visit(
      [&]<class T>(const MatrixValue::Array<T>& array) {
        const auto& other = std::get<MatrixValue::Array<T>>(b.buffer_);
        // A shared buffer settles it without looking at the entries, except for double: a NaN
        // isn't equal to itself, so a machine matrix that holds one isn't even equal to its own
        // copy.
        return (array == other && !std::same_as<T, double>) || *array == *other;
      },
      a.buffer_);
}

bool MatrixValue::identical(const MatrixValue& a, const MatrixValue& b) {
  if (!a.is_machine() || !b.is_machine()) return a == b;
  constexpr auto bits = [](double value) { return std::bit_cast<uint64_t>(value); };
  return a.shape_ == b.shape_ && a.transposed_ == b.transposed_ &&
         std::ranges::equal(*std::get<Array<double>>(a.buffer_), *std::get<Array<double>>(b.buffer_), {}, bits, bits);
}

}  // namespace morvex_engine::linear_algebra
