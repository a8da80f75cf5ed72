// CoefficientDomain: what the coefficients of a ring are.
#pragma once

#include <cstdint>
#include <optional>
#include <utility>

#include "morvex-engine/src/names.hpp"
#include "morvex-numeric/src/value/modular.hpp"
#include "morvex-numeric/src/value/number.hpp"

namespace morvex_engine::polynomial {

struct CoefficientDomain {
  // The numbers go into fingerprints. No ring has approximate coefficients.
  enum class Kind : uint8_t { Integer, Rational, Modular, FiniteField, Approximate = 255 };

  Kind kind;
  std::optional<morvex_numeric::Modulus> modulus;  // of Modular
  std::optional<morvex_types::FieldId> field;      // of FiniteField

  static CoefficientDomain integer() { return {Kind::Integer, {}, {}}; }
  static CoefficientDomain rational() { return {Kind::Rational, {}, {}}; }
  static CoefficientDomain modular(morvex_numeric::Modulus modulus) { return {Kind::Modular, std::move(modulus), {}}; }
  static CoefficientDomain finite_field(morvex_types::FieldId field) { return {Kind::FiniteField, {}, field}; }
  static CoefficientDomain approximate() { return {Kind::Approximate, {}, {}}; }

  bool is_integer_or_rational() const { return kind == Kind::Integer || kind == Kind::Rational; }
  // Whether a polynomial may have this coefficient. It then keeps it as it is: 2/1 stays a fraction, and nothing is
  // reduced by a modulus.
  Result<void> admit(const morvex_numeric::NumericValue& coefficient) const;
};

}  // namespace morvex_engine::polynomial
