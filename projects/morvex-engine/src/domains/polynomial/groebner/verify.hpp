// The check of a Groebner basis. It is exact, and knows nothing of the computation that made the basis.
#pragma once

#include <vector>

#include "morvex-engine/src/domains/polynomial/value.hpp"

namespace morvex_engine::polynomial {

// Whether every S-polynomial of the basis reduces to zero. The report counts the pairs (0, 1), (0, 2), ... up to the
// first that doesn't.
Result<GroebnerVerification> verify_groebner_basis(const std::vector<CanonicalPolynomial>& basis,
                                                   const RingTable& rings, StepMeter meter = {});

}  // namespace morvex_engine::polynomial
