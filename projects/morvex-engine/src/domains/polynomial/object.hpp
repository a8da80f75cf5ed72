// Polynomials in canonical form, and the session's store of them, through which requests name their operands.
#pragma once

#include <cstdint>
#include <span>
#include <unordered_map>
#include <vector>

#include "base/src/stable_vector.hpp"
#include "morvex-engine/src/domains/claim_refs.hpp"
#include "morvex-engine/src/domains/polynomial/ring.hpp"
#include "morvex-engine/src/names.hpp"
#include "morvex-engine/src/step_meter.hpp"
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
  uint64_t fingerprint;  // no other entry has it
};

class PolynomialObjectStore {
 public:
  uint64_t size() const { return entries_.size(); }
  // Null past the end.
  const PolynomialObjectEntry* entry(PolynomialRef polynomial) const {
    return polynomial.value < size() ? &entries_[polynomial.value] : nullptr;
  }
  // Never null: these three fail for the first reference past the end.
  Result<const PolynomialObjectEntry*> require(PolynomialRef polynomial) const;
  Result<std::vector<const PolynomialObjectEntry*>> require_all(std::span<const PolynomialRef> polynomials) const;
  Result<CanonicalPolynomial> resolve_owning(PolynomialRef polynomial) const;
  // Equal polynomials share an entry. One whose fingerprint belongs to another gets the next number that is free.
  PolynomialRef intern(CanonicalPolynomial polynomial, const RingTable& rings);

 private:
  StableVector<PolynomialObjectEntry> entries_;
  std::unordered_map<uint64_t, PolynomialRef> by_fingerprint_;
};

// How the claim graph names these polynomials. References past the end of the store are left out.
std::vector<ClaimArgument> object_refs_for(const PolynomialObjectStore& store, std::span<const PolynomialRef> refs);

// Checks, merges and sorts terms that aren't in canonical form yet. A coefficient that meets no other stays as it is.
Result<CanonicalPolynomial> canonicalize_polynomial(CanonicalPolynomial polynomial, const RingTable& rings,
                                                    StepMeter meter = {});

// Drops the terms whose coefficient is a multiple of the ring's characteristic, which the canonical form keeps.
void drop_vanishing_terms(CanonicalPolynomial& polynomial, const RingDescriptor& ring);

// What a term takes, without the limbs of a long coefficient.
inline uint64_t term_bytes(uint64_t variable_count) {
  constexpr uint64_t allocation = 24;
  return sizeof(MonomialTerm) + allocation + variable_count * sizeof(uint32_t);
}

struct Ideal {
  std::vector<CanonicalPolynomial> generators;  // at least one; zeros and repeats are allowed
  RingId ring;                                  // of them all

  static Result<Ideal> make(std::vector<CanonicalPolynomial> generators);
};

}  // namespace morvex_engine::polynomial
