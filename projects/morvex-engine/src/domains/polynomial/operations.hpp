// Sum, difference and product of polynomials of one ring. With a zero operand that decides the answer, the ring isn't
// looked up.
#pragma once

#include "morvex-engine/src/domains/polynomial/object.hpp"

namespace morvex_engine::polynomial {

Result<CanonicalPolynomial> add_polynomial(const CanonicalPolynomial& a, const CanonicalPolynomial& b,
                                           const RingTable& rings, StepMeter meter = {});
Result<CanonicalPolynomial> sub_polynomial(const CanonicalPolynomial& a, const CanonicalPolynomial& b,
                                           const RingTable& rings, StepMeter meter = {});
Result<CanonicalPolynomial> mul_polynomial(const CanonicalPolynomial& a, const CanonicalPolynomial& b,
                                           const RingTable& rings, StepMeter meter = {});

// The checks that operations on two polynomials share.
Result<void> check_same_ring(const CanonicalPolynomial& a, const CanonicalPolynomial& b);
Result<void> check_exponent_length(const MonomialTerm& term, const RingDescriptor& ring);

}  // namespace morvex_engine::polynomial
