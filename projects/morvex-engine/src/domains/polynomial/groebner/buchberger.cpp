/*
 * Treats the pending pairs from the back of their list, and adds each nonzero remainder to the
 * basis until no pair is left or a limit is met. New and resumed computations differ only in how
 * their frontier is made; after that both go through the same run, which sets up the basis, calls
 * the loop and closes the result.
 */
#include "morvex-engine/src/domains/polynomial/groebner/buchberger.hpp"

#include "morvex-engine/src/domains/polynomial/groebner/computation.hpp"
#include "morvex-engine/src/domains/polynomial/groebner/reduction.hpp"

namespace morvex_engine::polynomial {
namespace {

using namespace groebner;

template <class Field>
Result<GroebnerStatus> reduce_pairs(Computation<Field>& computation, uint32_t step_limit) {
  Basis<Field>& basis = computation.basis;
  PendingPairs& pairs = computation.pairs;
  Reduction reduction(basis);
  while (!pairs.list.empty()) {
    const Pair pair = pairs.list.back();
    if (pair.kind != Pair::Kind::Coprime) TRY(basis.work().pay(basis.search_cost()));
    const bool needless = pair.kind == Pair::Kind::Coprime || TRY(pairs.chain_criterion_applies(pair));
    // Tested before the pair is popped, so that a stopped computation still holds it. Needless
    // pairs cost no step: with 5 steps done of 5, coprime pairs are still cleared, and the first
    // pair that needs a reduction stops the loop.
    if (!needless && computation.step_count >= step_limit) return GroebnerStatus::StepLimited;
    pairs.list.pop_back();
    pairs.settle(pair);
    if (needless) continue;

    WorkingPolynomial<Field> remainder = TRY(reduction.remainder_of_pair(pair.i, pair.j));
    // Counted before the insertion, since a remainder that finds no room is saved in the result
    // and its pair isn't reduced again.
    ++computation.step_count;
    if (!remainder.is_zero() && !TRY(computation.insert(std::move(remainder)))) return GroebnerStatus::BasisLimited;
  }
  return GroebnerStatus::Complete;
}

Result<GroebnerComputation> run_buchberger(GroebnerFrontier frontier, const RingTable& rings, uint32_t step_limit,
                                           uint32_t basis_limit, StepMeter meter) {
  return run(std::move(frontier), rings, basis_limit, "buchberger_post_verify", meter,
             [&](auto& computation) { return reduce_pairs(computation, step_limit); });
}

}  // namespace

Result<GroebnerComputation> compute_groebner_basis(std::vector<CanonicalPolynomial> generators, const RingTable& rings,
                                                   uint32_t step_limit, uint32_t basis_limit, StepMeter meter) {
  GroebnerFrontier frontier = TRY(first_frontier(std::move(generators), GroebnerAlgorithm::Buchberger, rings, meter));
  return run_buchberger(std::move(frontier), rings, step_limit, basis_limit, meter);
}

// The step count carries on from the frontier: after a stop at 100, a limit of 150 allows 50 more
// reductions, and 100 allows none.
Result<GroebnerComputation> resume_groebner_basis(GroebnerFrontier frontier, const RingTable& rings,
                                                  uint32_t step_limit, uint32_t basis_limit, StepMeter meter) {
  frontier = TRY(resumed_frontier(std::move(frontier), GroebnerAlgorithm::Buchberger, rings, meter));
  return run_buchberger(std::move(frontier), rings, step_limit, basis_limit, meter);
}

}  // namespace morvex_engine::polynomial
