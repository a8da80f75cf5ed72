// Groebner bases over a field by Buchberger's algorithm: one pair at a time, the newest first.
//
// `step_limit` bounds the S-polynomials that are reduced, over all resumptions, and `basis_limit` the length to which
// the basis grows. Either gives a stopped computation that can be resumed. A complete basis is minimal and has passed
// the verifier; it is neither monic nor reduced in its lower terms.
//
// This order of pairs uses up a request's budget on textbook systems such as katsura 4; `groebner_f4` answers them.
#pragma once

#include <cstdint>
#include <vector>

#include "morvex-engine/src/domains/polynomial/value.hpp"

namespace morvex_engine::polynomial {

Result<GroebnerComputation> compute_groebner_basis(std::vector<CanonicalPolynomial> generators, const RingTable& rings,
                                                   uint32_t step_limit, uint32_t basis_limit, StepMeter meter = {});
Result<GroebnerComputation> resume_groebner_basis(GroebnerFrontier frontier, const RingTable& rings,
                                                  uint32_t step_limit, uint32_t basis_limit, StepMeter meter = {});

}  // namespace morvex_engine::polynomial
