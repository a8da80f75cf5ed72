// Magnitudes as decimal text and back, in a time that grows like that of a product, not with the square of the length.
#pragma once

#include <string>
#include <string_view>

#include "morvex-numeric/src/kernel/kernels.hpp"

namespace morvex_numeric::kernel {

std::string to_decimal(Limbs x);                   // no leading zeros; "0" for zero and for no limbs
LimbVector from_decimal(std::string_view digits);  // digits only, at least one; canonical

}  // namespace morvex_numeric::kernel
