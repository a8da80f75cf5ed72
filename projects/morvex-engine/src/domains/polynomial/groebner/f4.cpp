/*
 * Runs the rounds of F4 on a frontier, fresh or resumed. A round prunes the pending pairs, takes
 * those of least sugar, reduces them in one matrix and inserts the rows that come out into the
 * basis. The rounds end when no pair is left or when a limit on the steps or on the basis is met.
 * Both entry points check or build their frontier first and then share the same loop.
 */
#include "morvex-engine/src/domains/polynomial/groebner/f4.hpp"

#include <algorithm>

#include "morvex-engine/src/domains/polynomial/groebner/computation.hpp"
#include "morvex-engine/src/domains/polynomial/groebner/matrix.hpp"

namespace morvex_engine::polynomial {
namespace {

using namespace groebner;

// A pair that is dropped is no longer pending for the later ones. One that the criterion can't judge stays.
Result<void> prune(PendingPairs& pairs, const BasisMonomials& basis, Work& work) {
  size_t kept = 0;
  for (const Pair& pair : pairs.list) {
    if (pair.kind != Pair::Kind::Coprime) TRY(work.pay(basis.search_cost()));
    if (pair.kind == Pair::Kind::Coprime || pairs.chain_criterion_applies(pair).value_or(false)) {
      pairs.settle(pair);
    } else {
      // `kept` doesn't run ahead of the loop, so this overwrites only places already read.
      pairs.list[kept++] = pair;
    }
  }
  pairs.list.erase(pairs.list.begin() + kept, pairs.list.end());
  return {};
}

// Those of the least sugar, and among them those of the least fresh sugar.
Result<std::vector<Pair>> take_minimal_sugar_pairs(PendingPairs& pairs) {
  if (std::ranges::count(pairs.list, Pair::Kind::WithZero, &Pair::kind) > 0) {
    return refusal(DiagnosticCode::DomainError, "f4_pair_sugar_zero_poly");
  }
  const auto sugars = [](const Pair& pair) { return std::pair(pair.sugar, pair.fresh_sugar); };
  // The list isn't empty here, as `run_rounds` has tested. Sugar is compared first: of (5, 3), (5,
  // 2) and (6, 0) only (5, 2) is taken.
  const auto least = sugars(std::ranges::min(pairs.list, {}, sugars));
  const auto is_least = [&](const Pair& pair) { return sugars(pair) == least; };
  std::vector<Pair> taken;
  std::ranges::copy_if(pairs.list, std::back_inserter(taken), is_least);
  std::erase_if(pairs.list, is_least);
  for (const Pair& pair : taken) pairs.settle(pair);
  return taken;
}

template <class Field>
Result<GroebnerStatus> run_rounds(Computation<Field>& computation, uint32_t step_limit) {
  Basis<Field>& basis = computation.basis;
  PendingPairs& pairs = computation.pairs;
  for (;;) {
    TRY(prune(pairs, basis, basis.work()));
    // Tested before the step limit, so a basis whose last pairs have just been pruned counts as
    // complete even when the steps are used up.
    if (pairs.list.empty()) return GroebnerStatus::Complete;
    if (computation.step_count >= step_limit) return GroebnerStatus::StepLimited;

    const std::vector<Pair> taken = TRY(take_minimal_sugar_pairs(pairs));
    std::vector<WorkingPolynomial<Field>> rows = TRY(f4_matrix_reduce_pairs(basis, taken));
    ++computation.step_count;
    // The leading monomials fall, so no row is divisible by one before it.
    for (size_t k = 0; k < rows.size(); ++k) {
      // The pairs taken all have the same sugar, so that of the first serves for each row.
      if (TRY(computation.insert(std::move(rows[k]), taken.front().sugar))) continue;
      // A frontier holds one insertion. The rows after it will have to be found again.
      if (k + 1 < rows.size()) {
        // These pairs were settled when they were taken, so without this a resumed run would miss
        // the rows not yet inserted. After the last row there is nothing to find again, and they
        // stay settled.
        for (const Pair& pair : taken) TRY(pairs.add(pair.i, pair.j));
      }
      return GroebnerStatus::BasisLimited;
    }
  }
}

Result<GroebnerComputation> run_f4(GroebnerFrontier frontier, const RingTable& rings, uint32_t step_limit,
                                   uint32_t basis_limit, std::string_view unverified, StepMeter meter) {
  return run(std::move(frontier), rings, basis_limit, unverified, meter,
             [&](auto& computation) { return run_rounds(computation, step_limit); });
}

}  // namespace

Result<GroebnerComputation> compute_groebner_basis_f4(std::vector<CanonicalPolynomial> generators,
                                                      const RingTable& rings, uint32_t step_limit, uint32_t basis_limit,
                                                      StepMeter meter) {
  GroebnerFrontier frontier = TRY(first_frontier(std::move(generators), GroebnerAlgorithm::F4, rings, meter));
  return run_f4(std::move(frontier), rings, step_limit, basis_limit, "f4_post_verify", meter);
}

Result<GroebnerComputation> resume_groebner_basis_f4(GroebnerFrontier frontier, const RingTable& rings,
                                                     uint32_t step_limit, uint32_t basis_limit, StepMeter meter) {
  if (frontier.certificate.algorithm != GroebnerAlgorithm::F4) {
    return refusal(DiagnosticCode::DomainError, "resume_f4_algorithm_mismatch");
  }
  frontier = TRY(resumed_frontier(std::move(frontier), GroebnerAlgorithm::F4, rings, meter));
  return run_f4(std::move(frontier), rings, step_limit, basis_limit, "f4_resume_post_verify", meter);
}

}  // namespace morvex_engine::polynomial
