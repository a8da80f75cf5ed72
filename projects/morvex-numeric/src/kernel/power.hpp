// Powers and roots of magnitudes, and shifts by any number of bits. Results are canonical.
#pragma once

#include "morvex-numeric/src/kernel/kernels.hpp"

namespace morvex_numeric::kernel {

std::uint64_t bit_length(Limbs x);  // 0 for zero
LimbVector shift_left(Limbs x, std::uint64_t bits);
LimbVector shift_right(Limbs x, std::uint64_t bits);

LimbVector pow(Limbs base, std::uint32_t exponent);
LimbVector nth_root(Limbs x, std::uint32_t index);  // rounded down; index >= 2

}  // namespace morvex_numeric::kernel
