// Arithmetic on rational coordinates: in a simple number field Q[x]/(m), and in a tower K[y]/(P) over such a field K.
//
// The lowest degree comes first. "Stripped" means without zeros at the high end, so the zero polynomial is empty. Both
// m and P are monic and of degree 1 or more. In a tower, block j of the coordinates is the coefficient of y^j in K.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "morvex-engine/src/domains/algebra/extension.hpp"

namespace morvex_engine::algebra {

using RationalCoefficients = std::span<const Rational>;

// Exactly as many coefficients as the degree of `m`.
std::vector<Rational> poly_mod_q(RationalCoefficients a, RationalCoefficients m);
// Not stripped; empty when an operand is.
std::vector<Rational> poly_mul_q(RationalCoefficients a, RationalCoefficients b);
// Stripped.
std::vector<Rational> poly_sub_q(RationalCoefficients a, RationalCoefficients b);

// As many as the longer operand has.
std::vector<Rational> add_nf_coords(RationalCoefficients a, RationalCoefficients b);
std::vector<Rational> mul_nf_coords(RationalCoefficients a, RationalCoefficients b, RationalCoefficients m);
// Fails for zero, and for what shares a factor with a reducible `m`.
Result<std::vector<Rational>> inv_nf_coords(RationalCoefficients a, RationalCoefficients m);
// Padded to `degree`; more than that are refused.
Result<std::vector<Rational>> canonical_nf_coords(std::vector<Rational> coordinates, uint32_t degree);

struct Tower {
  RationalCoefficients base_polynomial;                        // m
  std::span<const std::vector<Rational>> relative_polynomial;  // P

  size_t base_degree() const { return base_polynomial.size() - 1; }
  size_t relative_degree() const { return relative_polynomial.size() - 1; }
  size_t degree() const { return base_degree() * relative_degree(); }
};

// These refuse operands that don't have exactly the tower's number of coordinates.
Result<std::vector<Rational>> mul_relative_nf_coords(RationalCoefficients a, RationalCoefficients b,
                                                     const Tower& tower);
Result<std::vector<Rational>> inv_relative_nf_coords(RationalCoefficients a, const Tower& tower);

}  // namespace morvex_engine::algebra
