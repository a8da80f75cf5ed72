/*
 * Decides which shapes fit together and how many entries a matrix may have, and reports a misfit
 * as a ShapeMismatch with the sizes involved.
 */
#include "morvex-engine/src/domains/linear_algebra/shape.hpp"

#include <algorithm>

namespace morvex_engine::linear_algebra {

Result<MatrixShape> MatrixShape::matmul(MatrixShape lhs, MatrixShape rhs) {
  if (lhs.cols == rhs.rows) return MatrixShape{lhs.rows, rhs.cols};
  return Diagnostic(DiagnosticCode::ShapeMismatch)
      .detail("op", "matmul")
      .detail("lhs_cols", std::to_string(lhs.cols))
      .detail("rhs_rows", std::to_string(rhs.rows));
}

Result<MatrixShape> MatrixShape::hadamard(MatrixShape lhs, MatrixShape rhs) {
  if (lhs == rhs) return lhs;
  return Diagnostic(DiagnosticCode::ShapeMismatch)
      .detail("op", "hadamard")
      .detail("lhs", to_string(lhs))
      .detail("rhs", to_string(rhs));
}

std::string to_string(MatrixShape shape) { return std::to_string(shape.rows) + "x" + std::to_string(shape.cols); }

Result<uint64_t> element_count(uint64_t rows, uint64_t cols) {
  uint64_t steps;
  // The multiplication is checked because it could wrap: 2^32 times 2^32 would come out as 0 and
  // pass the limit. A 0x20000000 matrix is refused, too, as its empty side counts as 1.
  if (__builtin_mul_overflow(std::max<uint64_t>(rows, 1), std::max<uint64_t>(cols, 1), &steps) ||
      steps > max_element_count) {
    return Diagnostic(DiagnosticCode::ShapeMismatch).detail("reason", "element_count_overflow");
  }
  // Can't overflow, being no larger than the product just checked.
  return rows * cols;
}

}  // namespace morvex_engine::linear_algebra
