// Transposes, tests of structure, and parts of a matrix.
#pragma once

#include "morvex-engine/src/domains/linear_algebra/index.hpp"
#include "morvex-engine/src/domains/linear_algebra/value.hpp"

namespace morvex_engine::linear_algebra {

MatrixValue transpose(const MatrixValue& matrix);  // a view
MatrixValue conjugate_transpose(const MatrixValue& matrix);

// These take matrices of any shape, but only a square one is symmetric.
bool is_diagonal(const MatrixValue& matrix);
bool is_lower_triangular(const MatrixValue& matrix);
bool is_upper_triangular(const MatrixValue& matrix);
bool is_symmetric(const MatrixValue& matrix);
MatrixValue flag_matrix(bool flag);  // 1 or 0

Result<MatrixValue> index_scalar(const MatrixValue& matrix, uint64_t row, uint64_t col);
Result<MatrixValue> slice_matrix(const MatrixValue& matrix, const IndexSpec& spec);
Result<MatrixValue> flatten_row_major(const MatrixValue& matrix);
MatrixValue num_elements_scalar(const MatrixValue& matrix);
// An integer or a fraction; other entries are refused.
Result<Rational> rational_entry(MatrixEntry entry);

}  // namespace morvex_engine::linear_algebra
