// Trace and norm of integers and fractions.
#pragma once

#include <optional>

#include "morvex-engine/src/domains/linear_algebra/exact/records.hpp"
#include "morvex-engine/src/step_meter.hpp"

namespace morvex_engine::linear_algebra {

// A matrix that isn't square sums its leading diagonal.
Result<ExactScalarResult> trace_exact(const MatrixValue& matrix, StepMeter meter = {});
// The Euclidean norm of a row or column, refused when it isn't rational.
Result<ExactScalarResult> norm2_exact(const MatrixValue& vector, StepMeter meter = {});

// None when the root isn't rational.
std::optional<Rational> perfect_sqrt_rational(const Rational& square);

}  // namespace morvex_engine::linear_algebra
