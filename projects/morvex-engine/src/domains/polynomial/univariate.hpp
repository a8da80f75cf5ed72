// Division and greatest common divisor of polynomials in which one variable occurs. The first operand says which.
#pragma once

#include <cstdint>

#include "morvex-engine/src/domains/polynomial/value.hpp"

namespace morvex_engine::polynomial {

// The modes of a division; others are refused. Over a field all but the first leave a remainder.
namespace division_mode {
inline constexpr uint8_t exact = 0;
inline constexpr uint8_t field = 1;    // refused over the integers
inline constexpr uint8_t pseudo = 2;   // over the integers: of lc(b)^(deg a - deg b + 1) times a
inline constexpr uint8_t natural = 3;  // over the integers: exact
}  // namespace division_mode

Result<UnivariateDivisionValue> div_univariate(const CanonicalPolynomial& a, const CanonicalPolynomial& b, uint8_t mode,
                                               const RingTable& rings, StepMeter meter = {});

// Monic over a field. Over the integers it is the gcd of the contents times a monic polynomial; where there is no such
// gcd, it is refused.
Result<CanonicalPolynomial> gcd_univariate(const CanonicalPolynomial& a, const CanonicalPolynomial& b,
                                           const RingTable& rings, StepMeter meter = {});

}  // namespace morvex_engine::polynomial
