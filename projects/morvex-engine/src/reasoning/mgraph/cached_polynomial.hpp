// Polynomial requests through the memory of the claim graph.
#pragma once

#include <memory>

#include "morvex-engine/src/domains/polynomial/request.hpp"
#include "morvex-engine/src/domains/polynomial/value.hpp"

namespace morvex_engine {

struct SemanticCore;

// The outcome that is remembered; else the provider's, which is remembered from then on. Divisions, common divisors and
// factorisations are computed each time, and a passing failure leaves no trace.
std::shared_ptr<const polynomial::PolynomialResult> execute_polynomial_mgraph(
    const polynomial::PolynomialRequest& request, const polynomial::RingTable& rings,
    const polynomial::PolynomialObjectStore& store, SemanticCore& core, StepMeter meter = {});

}  // namespace morvex_engine
