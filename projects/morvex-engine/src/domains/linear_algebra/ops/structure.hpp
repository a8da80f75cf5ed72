// Matrices put together, rearranged and cut to shape. A flat list is a matrix with one row.
//
// Integers, fractions and exact complex numbers mix, and the result has the widest kind; machine numbers only go with
// machine numbers.
#pragma once

#include <functional>
#include <span>

#include "morvex-engine/src/domains/linear_algebra/value.hpp"

namespace morvex_engine::linear_algebra {

enum class Order : uint8_t { RowMajor, ColumnMajor };
enum class Triangle : uint8_t { Lower, Upper };
enum class Side : uint8_t { Front, Back };
using MatrixList = std::span<const std::reference_wrapper<const MatrixValue>>;

// Single rows are joined side by side; as soon as one operand isn't a single row, all are stacked.
Result<MatrixValue> join_matrices(MatrixList matrices);
// Takes turns, up to the length of the shorter row.
Result<MatrixValue> riffle_row_vectors(const MatrixValue& left, const MatrixValue& right);
// Zeros in front of the row, or only its last entries.
Result<MatrixValue> pad_left_row_vector(const MatrixValue& row, uint64_t length);
// The entry must be of the row's own kind.
Result<MatrixValue> extend_row_vector_scalar(const MatrixValue& row, MatrixEntry entry, Side side);
Result<void> require_same_element_parent(const MatrixValue& lhs, const MatrixValue& rhs);

// Reads the entries in this order and writes them in the same.
Result<MatrixValue> reshape_with_order(const MatrixValue& matrix, uint64_t rows, uint64_t cols, Order order);
// A single row backwards, or the rows of a matrix from last to first.
Result<MatrixValue> reverse_matrix(const MatrixValue& matrix);
// Keeps the diagonal and this side of it; the rest becomes zero.
Result<MatrixValue> triangular_mask(const MatrixValue& matrix, Triangle kept);

}  // namespace morvex_engine::linear_algebra
