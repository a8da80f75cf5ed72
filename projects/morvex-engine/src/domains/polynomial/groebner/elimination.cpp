/*
 * Computes a basis for the part of an ideal that is free of the order's first variables. A ring
 * without an elimination order is refused before the costly work. The full Groebner basis comes
 * first, then the elements that contain an eliminated variable are dropped, and a complete result
 * is certified again in its shorter form.
 */
#include "morvex-engine/src/domains/polynomial/groebner/elimination.hpp"

#include <algorithm>

#include "morvex-engine/src/domains/polynomial/groebner/buchberger.hpp"
#include "morvex-engine/src/domains/polynomial/groebner/computation.hpp"

namespace morvex_engine::polynomial {

Result<GroebnerComputation> compute_elimination_basis(std::vector<CanonicalPolynomial> generators,
                                                      const RingTable& rings, uint32_t step_limit, uint32_t basis_limit,
                                                      StepMeter meter) {
  Ideal ideal = TRY(Ideal::make(std::move(generators)));
  const MonomialOrder& order = TRY(rings.require(ideal.ring))->order;
  if (order.kind() != MonomialOrder::Kind::Elimination) {
    return refusal(DiagnosticCode::PolynomialOrderInvalid, "elimination_order_required");
  }
  GroebnerComputation computation =
      TRY(compute_groebner_basis(std::move(ideal.generators), rings, step_limit, basis_limit, meter));

  // In this order a term with one of those variables is greater than any without, so the first term tells.
  std::erase_if(computation.basis, [&](const CanonicalPolynomial& element) {
    // With one variable to eliminate, exponents (0, 2, 1) stay and (1, 0, 0) go.
    const Exponents eliminated = Exponents(element.terms.front().exponents).first(order.elimination_count());
    return std::ranges::any_of(eliminated, [](uint32_t exponent) { return exponent != 0; });
  });
  computation.certificate.elimination_count = computation.basis.size();
  // Pairs name elements by their place in the full basis, which the erasure has changed.
  computation.pending_pairs.clear();
  computation.insertion.reset();
  if (computation.status == GroebnerStatus::Complete) {
    computation.certificate.basis_length = computation.basis.size();
    TRY(groebner::certify(computation, rings, "elimination_post_verify", meter));
  }
  return computation;
}

}  // namespace morvex_engine::polynomial
