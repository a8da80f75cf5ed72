// Quotients and powers entry by entry, of two matrices with the same kind and shape.
#pragma once

#include <optional>

#include "morvex-engine/src/domains/linear_algebra/value.hpp"

namespace morvex_engine::linear_algebra {

// Integers give fractions, even when every quotient is whole.
Result<MatrixValue> elementwise_divide(const MatrixValue& lhs, const MatrixValue& rhs);
// Exact entries take whole exponents from 0 to 10000.
Result<MatrixValue> elementwise_power(const MatrixValue& lhs, const MatrixValue& rhs);
// The same exponent for every entry of a matrix; none when it has no place among entries of that kind.
std::optional<MatrixValue> broadcast_scalar_exponent_matrix(const MatrixValue& matrix, const Rational& exponent);

}  // namespace morvex_engine::linear_algebra
