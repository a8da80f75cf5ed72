// Stands in until polynomials are computed with: no ring is known, so nothing can be done in one.
#include "morvex-engine/src/domains/polynomial/cache_key.hpp"
#include "morvex-engine/src/domains/polynomial/object.hpp"
#include "morvex-engine/src/domains/polynomial/ring.hpp"
#include "morvex-engine/src/domains/polynomial/value.hpp"

namespace morvex_engine::polynomial {
namespace {

Diagnostic refusal(std::string_view operation) {
  return Diagnostic(DiagnosticCode::UnsupportedOperation)
      .detail("domain", "polynomial")
      .detail("operation", operation)
      .detail("reason", "not_built");
}

}  // namespace

const RingDescriptor* RingTable::get(RingId) const { return nullptr; }

Result<CanonicalPolynomial> canonicalize_polynomial(CanonicalPolynomial, const RingTable&) {
  return refusal("canonicalize");
}

// Nothing tells two polynomials to be equal yet, so each has an entry and a fingerprint of its own.
PolynomialRef PolynomialObjectStore::intern(CanonicalPolynomial polynomial, const RingTable&) {
  const PolynomialRef made{size()};
  entries_.push_back({std::move(polynomial), made.value});
  return made;
}

Result<PolynomialCacheKey> cache_key_for_request(const PolynomialRequest&, const RingTable&,
                                                 const PolynomialObjectStore&) {
  return refusal("cache_key");
}

Result<GroebnerVerification> verify_groebner_basis(const std::vector<CanonicalPolynomial>&, const RingTable&) {
  return refusal("verify_groebner_basis");
}

}  // namespace morvex_engine::polynomial
