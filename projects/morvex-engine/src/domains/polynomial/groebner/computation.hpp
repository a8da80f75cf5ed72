// What Buchberger's algorithm and F4 have in common: the checks of their input, the way from a frontier to a basis with
// pending pairs, and the way back to a stopped or a verified result. A new computation is a frontier with all pairs.
#pragma once

#include <optional>
#include <string_view>
#include <vector>

#include "morvex-engine/src/domains/polynomial/groebner/pairs.hpp"
#include "morvex-engine/src/domains/polynomial/value.hpp"

namespace morvex_engine::polynomial::groebner {

Result<GroebnerFrontier> first_frontier(std::vector<CanonicalPolynomial> generators, GroebnerAlgorithm algorithm,
                                        const RingTable& rings, StepMeter meter);
// Checks a frontier that comes from outside. Of its certificate only the two counts are believed.
Result<GroebnerFrontier> resumed_frontier(GroebnerFrontier frontier, GroebnerAlgorithm algorithm,
                                          const RingTable& rings, StepMeter meter);

template <class Field>
class Computation {
 public:
  Basis<Field> basis;
  PendingPairs pairs;
  uint32_t step_count = 0;

  Computation(const Field& field, const RingDescriptor& ring, uint32_t basis_limit, Work& work)
      : basis(field, ring, work), pairs(basis, work), basis_limit_(basis_limit) {}

  // False: the basis is at its limit, and the polynomial has become the insertion.
  Result<bool> insert(WorkingPolynomial<Field> polynomial, std::optional<uint32_t> sugar = {});

  // False: the frontier's insertion still has no place.
  Result<bool> begin(GroebnerFrontier frontier);
  // A complete basis that doesn't pass is refused with the word `unverified`.
  Result<GroebnerComputation> end(GroebnerStatus status, const RingTable& rings, std::string_view unverified);

 private:
  Result<bool> autoreduce();

  uint32_t basis_limit_;
  GroebnerComputation result_;
};

// `treat_pairs` takes a Computation over any field, and says why it ended.
template <class TreatPairs>
Result<GroebnerComputation> run(GroebnerFrontier frontier, const RingTable& rings, uint32_t basis_limit,
                                std::string_view unverified, StepMeter meter, TreatPairs treat_pairs) {
  Work work(meter);
  const RingDescriptor* ring = TRY(rings.require(frontier.ring));
  return TRY(rings.coefficient_kernel(ring->id))->visit_field([&](const auto& field) -> Result<GroebnerComputation> {
    Computation computation(field, *ring, basis_limit, work);
    const bool has_room = TRY(computation.begin(std::move(frontier)));
    const GroebnerStatus status = has_room ? TRY(treat_pairs(computation)) : GroebnerStatus::BasisLimited;
    return computation.end(status, rings, unverified);
  });
}

// Runs the verifier on the basis of a complete computation, and enters its verdict.
Result<void> certify(GroebnerComputation& computation, const RingTable& rings, std::string_view unverified,
                     StepMeter meter);

}  // namespace morvex_engine::polynomial::groebner
