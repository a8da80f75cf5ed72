// Reducing every S-polynomial on its own would take hundreds of times as long as F4 needs to find the basis. So the
// pairs that can't fail unless another does are left out, and the others go into one matrix. Only when that doesn't
// prove the basis are the pairs reduced one by one, to find the first that fails.
#include "morvex-engine/src/domains/polynomial/groebner/verify.hpp"

#include <algorithm>

#include "morvex-engine/src/domains/polynomial/groebner/matrix.hpp"
#include "morvex-engine/src/domains/polynomial/groebner/reduction.hpp"

namespace morvex_engine::polynomial {
namespace {

using namespace groebner;

// Whether the lcm of `third` and `one` is less than that of `other` and `one`, which `third` divides.
bool has_smaller_lcm(Exponents third, Exponents one, Exponents other) {
  for (size_t v = 0; v < one.size(); ++v) {
    if (std::max(third[v], one[v]) < other[v]) return true;
  }
  return false;
}

// Whether the S-polynomial is a combination of those of two pairs with a third element that both come before it: by a
// smaller lcm, or with the same lcm by their positions. That order is what keeps pairs from vouching for each other.
bool follows_from_earlier_pairs(const BasisMonomials& basis, const Pair& pair) {
  const Monomial lcm = basis.table()[pair.lcm];
  const Exponents first = basis.lead(pair.i).exponents, second = basis.lead(pair.j).exponents;
  for (uint32_t k = basis.next_divisor(lcm); k < basis.size(); k = basis.next_divisor(lcm, k + 1)) {
    if (k == pair.i || k == pair.j) continue;
    const Exponents third = basis.lead(k).exponents;
    if ((k < pair.i || has_smaller_lcm(third, second, first)) &&
        (k < pair.j || has_smaller_lcm(third, first, second))) {
      return true;
    }
  }
  return false;
}

// "No" is no verdict.
template <class Field>
Result<bool> passes_in_one_matrix(Basis<Field>& basis) {
  std::vector<Pair> pairs;
  for (uint32_t i = 0; i < basis.size(); ++i) {
    TRY(basis.work().pay(basis.search_cost()));
    for (uint32_t j = i + 1; j < basis.size(); ++j) {
      const Pair pair = TRY(Pair::make(basis, i, j));
      if (pair.kind == Pair::Kind::WithZero) return false;
      if (pair.kind == Pair::Kind::Coprime) continue;
      TRY(basis.work().pay(basis.search_cost()));
      if (follows_from_earlier_pairs(basis, pair)) continue;
      TRY(check_size(pairs.size() + 1, sizeof(Pair)));
      pairs.push_back(pair);
    }
  }
  return !TRY(has_new_row(basis, pairs));
}

template <class Field>
Result<GroebnerVerification> verify_pair_by_pair(Basis<Field>& basis) {
  Reduction reduction(basis);
  uint64_t count = 0;
  for (uint32_t i = 0; i < basis.size(); ++i) {
    for (uint32_t j = i + 1; j < basis.size(); ++j) {
      ++count;
      if (!TRY(reduction.remainder_of_pair(i, j)).is_zero())
        return GroebnerVerification{basis.ring(), saturated(count)};
    }
  }
  return GroebnerVerification{basis.ring(), saturated(count), true};
}

template <class Field>
Result<GroebnerVerification> verify(Basis<Field>& basis) {
  const Result<bool> passes = passes_in_one_matrix(basis);
  if (passes.value_or(false)) {
    return GroebnerVerification{basis.ring(), saturated(uint64_t{basis.size()} * (basis.size() - 1) / 2), true};
  }
  // The matrix holds monomials that single reductions may never meet.
  if (!passes && passes.error().code() != DiagnosticCode::PolynomialTooLarge &&
      passes.error().code() != DiagnosticCode::PolynomialDegreeOverflow) {
    return passes.error();
  }
  return verify_pair_by_pair(basis);
}

}  // namespace

Result<GroebnerVerification> verify_groebner_basis(const std::vector<CanonicalPolynomial>& basis,
                                                   const RingTable& rings, StepMeter meter) {
  if (basis.empty()) return refusal(DiagnosticCode::DomainError, "verify_empty_basis");
  if (!all_in_ring(basis, basis.front().ring)) return refusal(DiagnosticCode::DomainMismatch, "verify_ring_mismatch");
  const RingDescriptor* ring = TRY(rings.require(basis.front().ring));
  const CoefficientRing* kernel = TRY(require_field(ring->id, rings, "verify_requires_field"));

  Work work(meter);
  return kernel->visit_field([&](const auto& field) -> Result<GroebnerVerification> {
    Basis elements(field, *ring, work);
    for (const CanonicalPolynomial& element : basis) {
      TRY(elements.append(TRY(check_element(element.clone(), rings, meter))));
    }
    return verify(elements);
  });
}

}  // namespace morvex_engine::polynomial
