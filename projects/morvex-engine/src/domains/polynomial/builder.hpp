// From terms in any order, with zeros and repeats, to a polynomial in canonical form.
#pragma once

#include <cstdint>
#include <utility>
#include <vector>

#include "morvex-engine/src/domains/polynomial/object.hpp"

namespace morvex_engine::polynomial {

// Checks all terms in the order given, zero ones too.
Result<CanonicalPolynomial> canonicalize_terms(const RingDescriptor& ring, std::vector<MonomialTerm> terms,
                                               const RingTable& rings, StepMeter meter = {});

class PolynomialBuilder {
 public:
  explicit PolynomialBuilder(RingId ring) : collected_{{}, ring} {}

  // Checks nothing.
  void push_term(morvex_numeric::NumericValue coefficient, std::vector<uint32_t> exponents) {
    collected_.terms.push_back({std::move(coefficient), std::move(exponents)});
  }
  // Leaves the builder empty.
  Result<CanonicalPolynomial> build(const RingTable& rings, StepMeter meter = {}) {
    return canonicalize_polynomial({std::exchange(collected_.terms, {}), collected_.ring}, rings, meter);
  }

 private:
  CanonicalPolynomial collected_;
};

}  // namespace morvex_engine::polynomial
