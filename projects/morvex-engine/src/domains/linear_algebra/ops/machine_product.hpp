// The product of two machine matrices, as plain arrays.
#pragma once

#include <cstddef>
#include <span>
#include <vector>

namespace morvex_engine::linear_algebra {

// `a` holds rows x inner numbers and `b` inner x cols, both row by row. Each sum begins at 0.0 and takes its products
// in order, rounded one by one: the result is that of the plain triple loop, bit for bit.
std::vector<double> machine_product(std::span<const double> a, std::span<const double> b, size_t rows, size_t inner,
                                    size_t cols);

}  // namespace morvex_engine::linear_algebra
