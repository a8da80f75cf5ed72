// Products of two matrices of the same kind.
#pragma once

#include "morvex-engine/src/domains/linear_algebra/value.hpp"
#include "morvex-engine/src/step_meter.hpp"

namespace morvex_engine::linear_algebra {

// Sums of machine numbers grow with the inner index ascending, so results are the same everywhere.
Result<MatrixValue> matmul(const MatrixValue& lhs, const MatrixValue& rhs, StepMeter meter = {});
Result<MatrixValue> dot(const MatrixValue& lhs, const MatrixValue& rhs, StepMeter meter = {});
Result<MatrixValue> hadamard(const MatrixValue& lhs, const MatrixValue& rhs);  // entry by entry
Result<MatrixValue> kronecker(const MatrixValue& lhs, const MatrixValue& rhs);
// Of two rows or columns with three exact entries: a row of fractions.
Result<MatrixValue> cross(const MatrixValue& lhs, const MatrixValue& rhs);

ExactComplex complex_add(const ExactComplex& x, const ExactComplex& y);
ExactComplex complex_sub(const ExactComplex& x, const ExactComplex& y);
ExactComplex complex_mul(const ExactComplex& x, const ExactComplex& y);

}  // namespace morvex_engine::linear_algebra
