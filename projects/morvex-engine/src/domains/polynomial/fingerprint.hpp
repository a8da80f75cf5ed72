// Fingerprints of rings and polynomials: FNV-1a of a byte image that depends on the content alone. Different things
// can share one; the object store tells them apart.
#pragma once

#include <cstdint>
#include <span>

#include "morvex-engine/src/domains/polynomial/object.hpp"
#include "morvex-engine/src/domains/polynomial/ring.hpp"

namespace morvex_engine::polynomial {

struct RingFingerprint {
  // The field of the domain, if it has one, is a finite field of this table.
  static uint64_t from_parts(const CoefficientDomain& domain, std::span<const SymbolId> variables,
                             const MonomialOrder& order, const algebra::FieldTable& fields);
};

struct PolynomialFingerprint {
  static Result<uint64_t> from_polynomial(const CanonicalPolynomial& polynomial, const RingTable& rings);
  // For one that has no image: of its ring's identifier and its number of terms.
  static uint64_t fallback(const CanonicalPolynomial& polynomial);
};

// The ring's fingerprint, for a cache key.
Result<uint64_t> ring_fingerprint_for(RingId ring, const RingTable& rings);

}  // namespace morvex_engine::polynomial
