// Trace and norm of integers and fractions.
#pragma once

#include "morvex-engine/src/domains/linear_algebra/exact/records.hpp"

namespace morvex_engine::linear_algebra {

// A matrix that isn't square sums its leading diagonal.
Result<ExactScalarResult> trace_exact(const MatrixValue& matrix);
// The Euclidean norm of a row or column, refused when it isn't rational.
Result<ExactScalarResult> norm2_exact(const MatrixValue& vector);

}  // namespace morvex_engine::linear_algebra
