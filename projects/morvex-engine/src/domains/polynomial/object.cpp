#include "morvex-engine/src/domains/polynomial/object.hpp"

namespace morvex_engine::polynomial {

CanonicalPolynomial CanonicalPolynomial::clone() const {
  CanonicalPolynomial copy{{}, ring};
  copy.terms.reserve(terms.size());
  for (const MonomialTerm& term : terms) copy.terms.push_back(term.clone());
  return copy;
}

Result<CanonicalPolynomial> PolynomialObjectStore::resolve_owning(PolynomialRef polynomial) const {
  if (const PolynomialObjectEntry* found = entry(polynomial)) return found->polynomial.clone();
  return Diagnostic(DiagnosticCode::UnsupportedOperation)
      .arg("ref", polynomial.value)
      .detail("domain", "polynomial")
      .detail("reason", "missing_polynomial_ref");
}

std::vector<ClaimArgument> object_refs_for(const PolynomialObjectStore& store, std::span<const PolynomialRef> refs) {
  std::vector<ClaimArgument> arguments;
  for (PolynomialRef ref : refs) {
    if (const auto* entry = store.entry(ref)) arguments.push_back({entry->fingerprint, ArgumentSort::Polynomial});
  }
  return arguments;
}

}  // namespace morvex_engine::polynomial
