// Fractions as integers over one denominator for each row, so that an algorithm can go on with whole numbers.
#pragma once

#include <vector>

#include "morvex-engine/src/domains/linear_algebra/value.hpp"
#include "morvex-engine/src/step_meter.hpp"

namespace morvex_engine::linear_algebra {

struct Scaled {
  std::vector<Integer> numerators;    // row by row
  std::vector<Integer> denominators;  // the least that serve
};

Result<Scaled> scaled(const StridedView<Rational>& rows, StepMeter meter);

}  // namespace morvex_engine::linear_algebra
