/*
 * Turns a list of terms into a canonical polynomial: falling monomial order, equal monomials added
 * up, zero coefficients dropped. Every term is checked before the list is changed. Sorting then
 * has to come before adding, because only neighbours are compared. The work meter is paid ahead of
 * the sorting and adding, and what remains is measured at the end.
 */
#include "morvex-engine/src/domains/polynomial/builder.hpp"

#include <algorithm>

#include "morvex-engine/src/domains/polynomial/coefficient_kernel.hpp"
#include "morvex-engine/src/domains/polynomial/cost.hpp"

namespace morvex_engine::polynomial {
namespace {

using Terms = std::vector<MonomialTerm>;

bool is_zero_term(const MonomialTerm& term) { return term.coefficient.is_zero(); }

// Equal monomials keep their order. The terms of a sum are two falling runs, and only need a merge.
Result<void> sort_terms_desc(Terms& terms, const MonomialLayout& layout, Work& work) {
  const auto greater = [&](const MonomialTerm& a, const MonomialTerm& b) {
    return layout.order.cmp_exponents(a.exponents, b.exponents) > 0;
  };
  // x^3, x, x^2, 1 splits into the runs x^3, x and x^2, 1, which a merge puts in order. A list
  // that is already sorted has an empty second run.
  const auto second_run = std::is_sorted_until(terms.begin(), terms.end(), greater);
  if (std::is_sorted(second_run, terms.end(), greater)) {
    std::inplace_merge(terms.begin(), second_run, terms.end(), greater);
  } else {
    TRY(work.pay(sort_cost(terms.size(), layout.variable_count)));
    std::stable_sort(terms.begin(), terms.end(), greater);
  }
  return {};
}

// Compacts in place: the first `kept` terms are finished, and each further term is either added to
// the last of them or moved up behind it. A sum may come out as zero and stays in the list.
Result<void> add_equal_neighbours(Terms& terms, const CoefficientRing& kernel, Work& work) {
  size_t kept = 0;
  for (MonomialTerm& term : terms) {
    if (kept > 0 && terms[kept - 1].exponents == term.exponents) {
      NumericValue& sum = terms[kept - 1].coefficient;
      TRY(work.pay(sum_cost(sum, term.coefficient)));
      sum = TRY(kernel.add(sum, term.coefficient));
    } else {
      // Without a gap the term already stands in its place, and moving it onto itself could empty
      // its exponents.
      if (&terms[kept] != &term) terms[kept] = std::move(term);
      ++kept;
    }
  }
  terms.resize(kept);
  return {};
}

}  // namespace

Result<CanonicalPolynomial> canonicalize_terms(const RingDescriptor& ring, Terms terms, const RingTable& rings,
                                               StepMeter meter) {
  const size_t variable_count = ring.variables.size();
  const CoefficientDomain& domain = rings.coefficient_domain_for_descriptor(ring);
  uint64_t limbs = 0;
  for (const MonomialTerm& term : terms) {
    if (term.exponents.size() != variable_count) {
      return refusal(DiagnosticCode::PolynomialVariableMismatch, "canonicalize_exponent_length");
    }
    TRY(domain.admit(term.coefficient));
    limbs += length(term.coefficient);
  }

  Work work(meter);
  TRY(work.pay(terms.size() * term_cost(variable_count) + limbs));
  std::erase_if(terms, is_zero_term);
  TRY(sort_terms_desc(terms, ring.layout, work));
  // Without a kernel, coefficients add as the integers that they are.
  const CoefficientRing integers{IntegerKernel()};
  TRY(add_equal_neighbours(terms, *rings.coefficient_kernel(ring.id).value_or(&integers), work));
  // The second pass is for sums that cancelled, such as 3x and -3x.
  std::erase_if(terms, is_zero_term);

  Footprint footprint;
  TRY(footprint.add(terms.size(), term_bytes(variable_count)));
  for (const MonomialTerm& term : terms) TRY(footprint.add_limbs(term.coefficient));
  return CanonicalPolynomial{std::move(terms), ring.id};
}

}  // namespace morvex_engine::polynomial
