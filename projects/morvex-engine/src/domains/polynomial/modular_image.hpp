// Between the integers or rationals and prime fields: the image of a polynomial modulo a prime, and the way back from
// one image or several. All rings of one call have the same variables and the same order.
#pragma once

#include <span>

#include "morvex-engine/src/domains/polynomial/value.hpp"

namespace morvex_engine::polynomial {

Result<ModularImage> map_polynomial_mod_prime(const CanonicalPolynomial& polynomial, RingId target_ring,
                                              const RingTable& rings, StepMeter meter = {});

// The characteristic.
Result<morvex_numeric::Modulus> modulus_of_finite_field_ring(RingId ring, const RingTable& rings);

// Each coefficient becomes the fraction with its residue whose parts are at most √(M/2), for the modulus M.
Result<CanonicalPolynomial> reconstruct_polynomial_from_modular_image(const CanonicalPolynomial& polynomial,
                                                                      const morvex_numeric::Modulus& modulus,
                                                                      RingId target_ring, const RingTable& rings,
                                                                      StepMeter meter = {});

// The same from two or more images, which are first combined in `integer_ring` by the Chinese remainder theorem.
Result<CanonicalPolynomial> crt_combine_and_reconstruct_finite_field_polys(
    std::span<const CanonicalPolynomial> polynomials, RingId integer_ring, RingId target_ring, const RingTable& rings,
    StepMeter meter = {});

}  // namespace morvex_engine::polynomial
