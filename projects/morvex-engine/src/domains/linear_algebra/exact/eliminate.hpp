// Rank, reduced row echelon form and determinant of integers and fractions. Machine and complex matrices are refused.
#pragma once

#include "morvex-engine/src/domains/linear_algebra/exact/records.hpp"
#include "morvex-engine/src/step_meter.hpp"

namespace morvex_engine::linear_algebra {

Result<RrefResult> rref_rational(const MatrixValue& matrix, StepMeter meter = {});
Result<RankResult> rank_exact(const MatrixValue& matrix, StepMeter meter = {});
Result<ExactScalarResult> det_bareiss(const MatrixValue& matrix, StepMeter meter = {});

}  // namespace morvex_engine::linear_algebra
