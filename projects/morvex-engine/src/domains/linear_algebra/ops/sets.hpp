// Rows of integers as sets: ascending, without repeats. Entries must fit into 64 bits.
#pragma once

#include "morvex-engine/src/domains/linear_algebra/ops/structure.hpp"

namespace morvex_engine::linear_algebra {

Result<std::vector<int64_t>> collect_integer_row(const MatrixValue& row);
Result<MatrixValue> union_integer_row_vectors(MatrixList rows);
Result<MatrixValue> intersection_integer_row_vectors(MatrixList rows);

}  // namespace morvex_engine::linear_algebra
