// The front of the polynomial domain: reads the operands of a request in the store and runs its routine.
#pragma once

#include "morvex-engine/src/domains/polynomial/request.hpp"
#include "morvex-engine/src/domains/polynomial/value.hpp"

namespace morvex_engine::polynomial {

// Remembers nothing. Whether the operands fit each other is for the routine to say.
PolynomialResult execute_polynomial_with_rings(const PolynomialRequest& request, const RingTable& rings,
                                               const PolynomialObjectStore& store, StepMeter meter = {});

// Whether the failure says that steps or memory ran out, and nothing about the question: asked again, it may succeed.
bool is_passing_failure(const Diagnostic& failure);

}  // namespace morvex_engine::polynomial
