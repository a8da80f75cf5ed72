// Shapes of matrices, and which of them fit together.
#pragma once

#include <cstdint>
#include <string>

#include "morvex-engine/src/names.hpp"

namespace morvex_engine::linear_algebra {

struct MatrixShape {
  uint64_t rows = 0, cols = 0;
  bool operator==(const MatrixShape&) const = default;

  // The shape of a matrix product.
  static Result<MatrixShape> matmul(MatrixShape lhs, MatrixShape rhs);
  // The shape of an elementwise operation: both shapes must be the same.
  static Result<MatrixShape> hadamard(MatrixShape lhs, MatrixShape rhs);
};

std::string to_string(MatrixShape shape);  // "2x3"

// rows * cols, refused above this many. An empty side counts as 1, since there are loops over the other one.
inline constexpr uint64_t max_element_count = 10'000'000;
Result<uint64_t> element_count(uint64_t rows, uint64_t cols);

}  // namespace morvex_engine::linear_algebra
