// Linear systems, inverses and null spaces of integers and fractions. A system without a solution isn't a failure:
// the disposition says why there is none.
#pragma once

#include "morvex-engine/src/domains/linear_algebra/exact/records.hpp"
#include "morvex-engine/src/step_meter.hpp"

namespace morvex_engine::linear_algebra {

Result<ExactSolveOutcome> solve_exact(const MatrixValue& a, const MatrixValue& b,
                                      StepMeter meter = {});  // a x = b, b a column
Result<ExactSolveOutcome> right_solve_exact(const MatrixValue& a, const MatrixValue& b,
                                            StepMeter meter = {});  // x b = a
Result<ExactSolveOutcome> invert_exact(const MatrixValue& a, StepMeter meter = {});
// Each basis vector has 1 in its own free column and 0 in the other free ones.
Result<NullSpaceResult> nullspace_exact(const MatrixValue& a, StepMeter meter = {});

}  // namespace morvex_engine::linear_algebra
