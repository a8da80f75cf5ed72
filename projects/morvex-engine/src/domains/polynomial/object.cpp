/*
 * Copies, stores and tidies polynomials. The store only appends: intern gives a polynomial the
 * number of its entry, and the lookups turn that number back into the entry or a refusal.
 * by_fingerprint_ leads from a fingerprint to such a number, so the map and entries_ must grow in
 * step. The other functions work outside the store, on terms in need of canonical form and on the
 * generators of an ideal.
 */
#include "morvex-engine/src/domains/polynomial/object.hpp"

#include <algorithm>

#include "morvex-engine/src/domains/polynomial/builder.hpp"
#include "morvex-engine/src/domains/polynomial/fingerprint.hpp"
#include "morvex-numeric/src/policy/context.hpp"

namespace morvex_engine::polynomial {

CanonicalPolynomial CanonicalPolynomial::clone() const {
  CanonicalPolynomial copy{{}, ring};
  copy.terms.reserve(terms.size());
  for (const MonomialTerm& term : terms) copy.terms.push_back(term.clone());
  return copy;
}

Result<const PolynomialObjectEntry*> PolynomialObjectStore::require(PolynomialRef polynomial) const {
  if (const PolynomialObjectEntry* found = entry(polynomial)) return found;
  return Diagnostic(DiagnosticCode::UnsupportedOperation)
      .arg("ref", polynomial.value)
      .detail("domain", "polynomial")
      .detail("reason", "missing_polynomial_ref");
}

Result<std::vector<const PolynomialObjectEntry*>> PolynomialObjectStore::require_all(
    std::span<const PolynomialRef> polynomials) const {
  std::vector<const PolynomialObjectEntry*> found;
  found.reserve(polynomials.size());
  for (PolynomialRef polynomial : polynomials) found.push_back(TRY(require(polynomial)));
  return found;
}

Result<CanonicalPolynomial> PolynomialObjectStore::resolve_owning(PolynomialRef polynomial) const {
  return TRY(require(polynomial))->polynomial.clone();
}

PolynomialRef PolynomialObjectStore::intern(CanonicalPolynomial polynomial, const RingTable& rings) {
  uint64_t fingerprint =
      PolynomialFingerprint::from_polynomial(polynomial, rings).value_or(PolynomialFingerprint::fallback(polynomial));
  // Done before the map learns the new reference, because a map entry without its polynomial would
  // point past the end.
  entries_.make_room();
  // If 70 belongs to a different polynomial, 71 is tried next. Entries are never removed, so a
  // search that starts at the same fingerprint takes the same steps and meets the equal
  // polynomial.
  for (;; ++fingerprint) {
    const auto [place, is_free] = by_fingerprint_.try_emplace(fingerprint, PolynomialRef{size()});
    if (is_free) entries_.push_back({std::move(polynomial), fingerprint});
    // is_free has to be tested first: in that case the polynomial has already been moved into the
    // store and can't be compared.
    if (is_free || entry(place->second)->polynomial == polynomial) return place->second;
  }
}

std::vector<ClaimArgument> object_refs_for(const PolynomialObjectStore& store, std::span<const PolynomialRef> refs) {
  std::vector<ClaimArgument> arguments;
  for (PolynomialRef ref : refs) {
    // A skipped reference leaves no gap, so positions in the result may differ from those in refs.
    if (const auto* entry = store.entry(ref)) arguments.push_back({entry->fingerprint, ArgumentSort::Polynomial});
  }
  return arguments;
}

Result<CanonicalPolynomial> canonicalize_polynomial(CanonicalPolynomial polynomial, const RingTable& rings,
                                                    StepMeter meter) {
  const RingDescriptor* ring = TRY(rings.require(polynomial.ring));
  return canonicalize_terms(*ring, std::move(polynomial.terms), rings, meter);
}

void drop_vanishing_terms(CanonicalPolynomial& polynomial, const RingDescriptor& ring) {
  using morvex_numeric::Integer;
  if (!ring.characteristic) return;
  std::erase_if(polynomial.terms, [&](const MonomialTerm& term) {
    const auto* integer = term.coefficient.get_if<Integer>();
    // For characteristic 7, a coefficient of 14 goes, while 10 stays 10 and isn't reduced to 3. A
    // coefficient that is no Integer stays too.
    return integer && morvex_numeric::value_or_exhausted(Integer::rem(*integer, *ring.characteristic)).is_zero();
  });
}

Result<Ideal> Ideal::make(std::vector<CanonicalPolynomial> generators) {
  if (generators.empty()) return refusal(DiagnosticCode::DomainError, "ideal_empty_generators");
  // front() needs the check for an empty list above. The first generator sets the ring that the
  // others must share.
  const RingId ring = generators.front().ring;
  if (std::ranges::any_of(generators, [&](const auto& generator) { return generator.ring != ring; })) {
    return refusal(DiagnosticCode::DomainMismatch, "ideal_ring_mismatch");
  }
  return Ideal{std::move(generators), ring};
}

}  // namespace morvex_engine::polynomial
