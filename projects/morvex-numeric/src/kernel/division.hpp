// Division of bare limb arrays.
#pragma once

#include <cstddef>

#include "morvex-numeric/src/kernel/limb_ops.hpp"

namespace morvex_numeric::limb_ops {

// The quotient goes to the n limbs of `quotient` (which may be `a`), the remainder is returned. divisor != 0.
Limb divide_by_limb(Limb* quotient, const Limb* a, std::size_t n, Limb divisor);

// Divides `a` (a_length limbs) by `divisor` (n limbs, n >= 2, top limb not 0, a_length >= n). The quotient gets
// a_length - n + 1 limbs, the remainder n; neither overlaps an operand. `scratch` has division_scratch limbs.
std::size_t division_scratch(std::size_t a_length, std::size_t n);
void divide(Limb* quotient, Limb* remainder, const Limb* a, std::size_t a_length, const Limb* divisor, std::size_t n,
            Limb* scratch);

}  // namespace morvex_numeric::limb_ops
