// Groebner bases over a field by F4: in each round the pairs of least sugar are reduced together, in one matrix.
//
// `step_limit` bounds the rounds, over all resumptions, and `basis_limit` the length to which the basis grows. Either
// gives a stopped computation that can be resumed. A complete basis is minimal and has passed the verifier.
#pragma once

#include <cstdint>
#include <vector>

#include "morvex-engine/src/domains/polynomial/value.hpp"

namespace morvex_engine::polynomial {

Result<GroebnerComputation> compute_groebner_basis_f4(std::vector<CanonicalPolynomial> generators,
                                                      const RingTable& rings, uint32_t step_limit, uint32_t basis_limit,
                                                      StepMeter meter = {});
// The frontier's certificate names F4 as its algorithm.
Result<GroebnerComputation> resume_groebner_basis_f4(GroebnerFrontier frontier, const RingTable& rings,
                                                     uint32_t step_limit, uint32_t basis_limit, StepMeter meter = {});

}  // namespace morvex_engine::polynomial
