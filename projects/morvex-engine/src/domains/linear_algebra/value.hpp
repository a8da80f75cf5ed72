// MatrixValue: a rectangular view onto a shared buffer of integers, fractions, machine doubles or exact complex
// numbers. It has at most max_element_count entries.
//
// Copies and transposes share the buffer; a write copies it first unless this value is its only holder, so nobody
// else ever sees the change. Values stay on the thread of their session.
//
// `get` gives entries away as copies. An algorithm takes a StridedView and reads in place.
#pragma once

#include <cassert>
#include <concepts>
#include <cstdint>
#include <memory>
#include <utility>
#include <variant>
#include <vector>

#include "morvex-engine/src/domains/linear_algebra/parent.hpp"
#include "morvex-engine/src/domains/linear_algebra/shape.hpp"
#include "morvex-engine/src/numeric_clone.hpp"

namespace morvex_engine::linear_algebra {

struct ExactComplex {
  Rational re, im;
  ExactComplex clone() const { return {re.clone(), im.clone()}; }
  bool operator==(const ExactComplex&) const = default;
};

// One entry; the alternatives stand in the order of ElementParentKind, as those of the buffer do.
using MatrixEntry = std::variant<Integer, Rational, double, ExactComplex>;

template <class T>
concept MatrixElement =
    std::same_as<T, Integer> || std::same_as<T, Rational> || std::same_as<T, double> || std::same_as<T, ExactComplex>;

// The entries of a matrix where they stand. Good until the matrix is changed or destroyed.
template <MatrixElement T>
class StridedView {
 public:
  StridedView(const T* first, MatrixShape shape, uint64_t row_stride, uint64_t col_stride)
      : first_(first), shape_(shape), row_stride_(row_stride), col_stride_(col_stride) {}

  uint64_t rows() const { return shape_.rows; }
  uint64_t cols() const { return shape_.cols; }
  uint64_t col_stride() const { return col_stride_; }  // from one column to the next
  StridedView transposed() const { return {first_, {shape_.cols, shape_.rows}, col_stride_, row_stride_}; }
  const T& operator()(uint64_t row, uint64_t col) const {
    assert(row < shape_.rows && col < shape_.cols);
    return first_[row * row_stride_ + col * col_stride_];
  }

 private:
  const T* first_;
  MatrixShape shape_;
  uint64_t row_stride_, col_stride_;
};

class MatrixValue {
 public:
  // The values stand row by row.
  static Result<MatrixValue> from_integers_row_major(uint64_t rows, uint64_t cols, std::vector<Integer> values);
  static Result<MatrixValue> from_rationals_row_major(uint64_t rows, uint64_t cols, std::vector<Rational> values);
  static Result<MatrixValue> from_f64_row_major(uint64_t rows, uint64_t cols, std::vector<double> values);
  static Result<MatrixValue> from_complex_exact_row_major(uint64_t rows, uint64_t cols,
                                                          std::vector<ExactComplex> values);
  template <MatrixElement T>
  static Result<MatrixValue> from_row_major(uint64_t rows, uint64_t cols, std::vector<T> values);
  static Result<MatrixValue> zeros(ElementParentKind parent, uint64_t rows, uint64_t cols);
  static Result<MatrixValue> identity(ElementParentKind parent, uint64_t n);

  uint64_t rows() const { return shape_.rows; }
  uint64_t cols() const { return shape_.cols; }
  MatrixShape shape() const { return shape_; }
  ElementParentKind parent() const { return static_cast<ElementParentKind>(buffer_.index()); }
  bool is_machine() const { return parent() == ElementParentKind::MachineReal; }
  bool is_empty() const { return shape_.rows == 0 || shape_.cols == 0; }

  Result<MatrixEntry> get(uint64_t row, uint64_t col) const;
  // The entry must be of the matrix's own kind: nothing is converted.
  Result<void> set_owned(uint64_t row, uint64_t col, MatrixEntry entry);

  // For a matrix whose parent is known.
  template <MatrixElement T>
  StridedView<T> view() const;
  // Calls `function` with the StridedView of the kind that the entries have.
  template <class F>
  decltype(auto) visit(F&& function) const;

  // More rows and columns, filled with zeros; the entries keep their places. Nothing shrinks.
  Result<MatrixValue> resize_owned(uint64_t rows, uint64_t cols) const;
  // The same in place; appending rows, or entries to a single row, takes amortised constant time for each entry.
  Result<void> grow(uint64_t rows, uint64_t cols);

  // The same entries in a buffer of their own, row by row.
  Result<MatrixValue> materialize_row_major() const;
  Result<std::vector<double>> to_f64_row_major() const;          // of a machine matrix only
  Result<MatrixValue> promote_integers_to_rationals() const;     // a matrix of fractions is only shared
  Result<std::vector<Rational>> to_rationals_row_major() const;  // of integers and fractions

  // The layout counts, not only the entries, and NaN equals nothing.
  friend bool operator==(const MatrixValue& a, const MatrixValue& b);
  // Layout and entries, doubles by their bits: whether two values can't be told apart.
  static bool identical(const MatrixValue& a, const MatrixValue& b);

 private:
  template <MatrixElement T>
  using Array = std::shared_ptr<std::vector<T>>;
  using Buffer = std::variant<Array<Integer>, Array<Rational>, Array<double>, Array<ExactComplex>>;
  friend uint64_t provisional_matrix_fingerprint(const MatrixValue& value);
  friend MatrixValue transpose(const MatrixValue& matrix);

  MatrixValue(Buffer buffer, MatrixShape shape) : buffer_(std::move(buffer)), shape_(shape) {}

  template <MatrixElement T>
  StridedView<T> view_of(const Array<T>& array) const {
    return transposed_ ? StridedView<T>(array->data(), shape_, 1, shape_.rows)
                       : StridedView<T>(array->data(), shape_, shape_.cols, 1);
  }

  Buffer buffer_;  // never null
  MatrixShape shape_;
  bool transposed_ = false;  // the buffer holds the entries column by column
};

template <MatrixElement T>
StridedView<T> MatrixValue::view() const {
  const Array<T>* array = std::get_if<Array<T>>(&buffer_);
  assert(array);
  return view_of(*array);
}

template <class F>
decltype(auto) MatrixValue::visit(F&& function) const {
  return std::visit([&](const auto& array) -> decltype(auto) { return function(view_of(array)); }, buffer_);
}

}  // namespace morvex_engine::linear_algebra
