// Rank, reduced row echelon form and determinant of integers and fractions. Machine and complex matrices are refused.
#pragma once

#include "morvex-engine/src/domains/linear_algebra/exact/records.hpp"

namespace morvex_engine::linear_algebra {

Result<RrefResult> rref_rational(const MatrixValue& matrix);
Result<RankResult> rank_exact(const MatrixValue& matrix);
Result<ExactScalarResult> det_bareiss(const MatrixValue& matrix);

}  // namespace morvex_engine::linear_algebra
