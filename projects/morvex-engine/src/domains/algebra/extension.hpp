// The defining data of fields that extend another. Polynomials have their lowest degree first.
#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

#include "morvex-engine/src/domains/algebra/presentation.hpp"
#include "morvex-engine/src/domains/algebra/property.hpp"
#include "morvex-numeric/src/value/rational.hpp"

namespace morvex_engine::algebra {

using morvex_numeric::Rational;

// GF(p^n) as F_p[x] modulo a monic polynomial of degree n.
struct FiniteFieldPolySpec {
  std::vector<Integer> modulus;
  Integer characteristic;
  uint32_t first_label = 0, second_label = 0;  // only the descriptor reports them
  uint32_t degree = 0;
};

// Q[x] modulo the monic `minimal_polynomial`; or a tower, `base`[y] modulo the monic `relative_polynomial`.
struct NumberFieldSpec {
  std::vector<std::vector<Rational>> relative_polynomial;  // each coefficient by its coordinates in `base`
  std::vector<Rational> minimal_polynomial;
  FieldId base;
  uint32_t relative_degree = 0;
  uint32_t degree = 0;  // over the rationals

  bool is_simple() const { return relative_degree == degree; }
};

struct FieldExtension {
  enum class Kind : uint8_t { FiniteFieldPolynomial, Other };

  Kind kind;
  uint32_t degree;
  PropertyState<bool> separable, normal;
  uint32_t label;  // the answer about its Galois group carries it
  FieldId field;
};

// A refusal of the field domain; most are named by one word.
inline Diagnostic field_failure(DiagnosticCode code) { return Diagnostic(code).detail("domain", "field"); }
inline Diagnostic field_failure(DiagnosticCode code, std::string_view operation) {
  return field_failure(code).detail("operation", operation);
}
inline Diagnostic field_element_invalid(std::string_view operation) {
  return field_failure(DiagnosticCode::FieldElementInvalid, operation);
}

}  // namespace morvex_engine::algebra
