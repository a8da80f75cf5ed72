// Polynomials in canonical form, and the session's store of them, through which requests name their operands.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "base/src/stable_vector.hpp"
#include "morvex-engine/src/domains/claim_refs.hpp"
#include "morvex-engine/src/domains/polynomial/ring.hpp"
#include "morvex-engine/src/names.hpp"
#include "morvex-numeric/src/value/number.hpp"

namespace morvex_engine::polynomial {

struct MonomialTerm {
  morvex_numeric::NumericValue coefficient;
  std::vector<uint32_t> exponents;  // one for each variable of the ring

  MonomialTerm clone() const { return {coefficient.clone(), exponents}; }
  bool operator==(const MonomialTerm&) const = default;
};

// No coefficient is zero, no monomial comes twice, and the terms fall in the ring's order.
struct CanonicalPolynomial {
  std::vector<MonomialTerm> terms;
  RingId ring;

  CanonicalPolynomial clone() const;
  bool operator==(const CanonicalPolynomial&) const = default;
};

struct PolynomialRef {  // a polynomial in the session's store
  uint64_t value = 0;
  bool operator==(const PolynomialRef&) const = default;
};

struct PolynomialObjectEntry {
  CanonicalPolynomial polynomial;
  uint64_t fingerprint;
};

class PolynomialObjectStore {
 public:
  uint64_t size() const { return entries_.size(); }
  // Null past the end.
  const PolynomialObjectEntry* entry(PolynomialRef polynomial) const {
    return polynomial.value < size() ? &entries_[polynomial.value] : nullptr;
  }
  Result<CanonicalPolynomial> resolve_owning(PolynomialRef polynomial) const;
  PolynomialRef intern(CanonicalPolynomial polynomial, const RingTable& rings);

 private:
  StableVector<PolynomialObjectEntry> entries_;
};

// How the claim graph names these polynomials. References past the end of the store are left out.
std::vector<ClaimArgument> object_refs_for(const PolynomialObjectStore& store, std::span<const PolynomialRef> refs);

// Merges and sorts terms that aren't in canonical form yet.
Result<CanonicalPolynomial> canonicalize_polynomial(CanonicalPolynomial polynomial, const RingTable& rings);

}  // namespace morvex_engine::polynomial
