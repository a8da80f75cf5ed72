// Elimination ideals: what an ideal holds without the first variables of a ring with an elimination order.
//
// The basis is Buchberger's, whose order of pairs uses up a request's budget on textbook systems such as katsura 4;
// `groebner_f4` answers them.
#pragma once

#include <cstdint>
#include <vector>

#include "morvex-engine/src/domains/polynomial/value.hpp"

namespace morvex_engine::polynomial {

// The limits are those of compute_groebner_basis. A stopped elimination has no pending work and can't be resumed.
Result<GroebnerComputation> compute_elimination_basis(std::vector<CanonicalPolynomial> generators,
                                                      const RingTable& rings, uint32_t step_limit, uint32_t basis_limit,
                                                      StepMeter meter = {});

}  // namespace morvex_engine::polynomial
