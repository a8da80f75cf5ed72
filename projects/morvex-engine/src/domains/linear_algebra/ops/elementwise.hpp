// Quotients and powers entry by entry, of two matrices with the same kind and shape.
#pragma once

#include "morvex-engine/src/domains/linear_algebra/value.hpp"

namespace morvex_engine::linear_algebra {

// Integers give fractions, even when every quotient is whole.
Result<MatrixValue> elementwise_divide(const MatrixValue& lhs, const MatrixValue& rhs);
// Exact entries take whole exponents from 0 to 10000.
Result<MatrixValue> elementwise_power(const MatrixValue& lhs, const MatrixValue& rhs);

}  // namespace morvex_engine::linear_algebra
