// AlgebraicNumber: a real root of a polynomial, told apart from the other roots by an interval.
#pragma once

#include <string>
#include <variant>

#include "morvex-numeric/src/representation/polynomial_fingerprint.hpp"
#include "morvex-numeric/src/value/interval.hpp"

namespace morvex_numeric {

struct MinimalPolynomial {
  PolynomialFingerprint polynomial;
  uint32_t root_index = 0;  // which root of it
  friend bool operator==(const MinimalPolynomial&, const MinimalPolynomial&) = default;
};
struct AlgebraicPlaceholder {  // not tied to a polynomial yet
  friend bool operator==(AlgebraicPlaceholder, AlgebraicPlaceholder) = default;
};
using AlgebraicRepresentation = std::variant<MinimalPolynomial, AlgebraicPlaceholder>;

struct AlgebraicNumber {
  Interval isolating_interval;
  AlgebraicRepresentation representation;
  PolynomialFingerprint minimal_polynomial;

  Result<void> validate() const;
  AlgebraicNumber clone() const { return {isolating_interval.clone(), representation, minimal_polynomial}; }
  Result<AlgebraicNumber> try_clone_in(NumericContext& context) const;
  std::string structural_text() const;
  friend bool operator==(const AlgebraicNumber&, const AlgebraicNumber&) = default;
};

}  // namespace morvex_numeric
