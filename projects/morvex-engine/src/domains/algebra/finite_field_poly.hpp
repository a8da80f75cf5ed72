// Arithmetic in GF(p^n) on coordinates in a polynomial basis, and on the polynomials over F_p beneath it.
//
// The lowest degree comes first. "Trimmed" means without zeros at the high end, but for the zero polynomial, which is
// [0]. A defining polynomial is monic and of degree 1 or more.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "morvex-engine/src/domains/algebra/extension.hpp"
#include "morvex-numeric/src/value/modular.hpp"

namespace morvex_engine::algebra {

using morvex_numeric::Modulus;

using IntegerCoefficients = std::span<const Integer>;

// As many as the longer operand has.
std::vector<Integer> add_coords(IntegerCoefficients a, IntegerCoefficients b, const Modulus& p);
std::vector<Integer> mul_coords(IntegerCoefficients a, IntegerCoefficients b, const FiniteFieldPolySpec& spec,
                                const Modulus& p);
// Fails for zero, and for what shares a factor with a reducible defining polynomial.
Result<std::vector<Integer>> inv_coords(IntegerCoefficients a, const FiniteFieldPolySpec& spec, const Modulus& p);
// Reduced and padded to `degree`; more than that are refused.
Result<std::vector<Integer>> canonical_coords(std::vector<Integer> coordinates, uint32_t degree, const Modulus& p);

// Trimmed; empty when an operand is.
std::vector<Integer> poly_mul(IntegerCoefficients a, IntegerCoefficients b, const Modulus& p);
// Trimmed. What `a` has beyond the length of `b` isn't reduced.
std::vector<Integer> poly_sub(IntegerCoefficients a, IntegerCoefficients b, const Modulus& p);
// Exactly as many coefficients as the degree of the defining polynomial `m`.
std::vector<Integer> poly_mod(IntegerCoefficients a, IntegerCoefficients m, const Modulus& p);

struct PolyDivision {
  std::vector<Integer> quotient, remainder;
};
// Both trimmed. Fails when the last coefficient of `b`, as it stands, has no inverse. By the zero polynomial the
// quotient is empty and the remainder is `a`.
Result<PolyDivision> poly_div_rem(IntegerCoefficients a, IntegerCoefficients b, const Modulus& p);

}  // namespace morvex_engine::algebra
