// Extensions for the tests, which are the only ones to place them.
#pragma once

#include <string>

#include "morvex-engine/src/domains/algebra/field_table.hpp"
#include "morvex-engine/tests/domains/algebra/outcomes.hpp"

namespace morvex_engine::algebra {

// The text lists coefficients from the constant term up, so "1 0 1" is x^2 + 1 and its three
// entries give degree 2. At least one coefficient is required, since the degree is the count less
// one.
inline FiniteFieldPolySpec finite_field(int characteristic, const std::string& polynomial) {
  FiniteFieldPolySpec spec{integers(polynomial), characteristic};
  spec.degree = static_cast<uint32_t>(spec.modulus.size() - 1);
  return spec;
}

inline NumberFieldSpec number_field(const std::string& polynomial, FieldId base = {}) {
  NumberFieldSpec spec{{}, rationals(polynomial), base};
  spec.degree = spec.relative_degree = static_cast<uint32_t>(spec.minimal_polynomial.size() - 1);
  return spec;
}

// Each text holds one coefficient in coordinates of the base, again lowest power first.
inline NumberFieldSpec tower(FieldId base, std::initializer_list<const char*> coefficients) {
  NumberFieldSpec spec{{}, {}, base, static_cast<uint32_t>(coefficients.size() - 1)};
  for (const char* coefficient : coefficients) spec.relative_polynomial.push_back(rationals(coefficient));
  // Only the first coefficient is measured, so it must be padded to the full length of the base:
  // {"-3 0", "0 0", "1 0"} has relative degree 2 over two coordinates, hence degree 4.
  spec.degree = spec.relative_degree * static_cast<uint32_t>(spec.relative_polynomial.front().size());
  return spec;
}

}  // namespace morvex_engine::algebra
