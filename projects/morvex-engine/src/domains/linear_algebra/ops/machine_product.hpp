// The product of two machine matrices.
#pragma once

#include <vector>

#include "morvex-engine/src/domains/linear_algebra/value.hpp"

namespace morvex_engine::linear_algebra {

// Row by row; a has as many columns as b has rows. Each sum begins at 0.0 and takes its products in order, rounded one
// by one: the result is that of the plain triple loop, bit for bit.
std::vector<double> machine_product(const StridedView<double>& a, const StridedView<double>& b);

}  // namespace morvex_engine::linear_algebra
