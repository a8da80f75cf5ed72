// Factors of a polynomial in one variable over the integers or the rationals: a linear one for each rational root,
// as often as the root occurs. What is left is a component when its degree is at most 2, and the residual otherwise.
#pragma once

#include <cstdint>

#include "morvex-engine/src/domains/polynomial/value.hpp"

namespace morvex_engine::polynomial {

// The unit times the components times the residual, if there is one, is the polynomial. A round divides one root out.
// The two limits give a residual with a flag; a residual without one has no rational root, or belongs to another
// domain of coefficients.
Result<PolynomialFactorization> factor_univariate(const CanonicalPolynomial& polynomial, const RingTable& rings,
                                                  uint32_t max_degree, uint32_t max_rounds, StepMeter meter = {});

}  // namespace morvex_engine::polynomial
