/*
 * Decides by the kind of ring whether a coefficient may stand in a polynomial. The value is only
 * looked at, never converted.
 */
#include "morvex-engine/src/domains/polynomial/coefficient_domain.hpp"

#include "morvex-engine/src/domains/polynomial/refusal.hpp"

namespace morvex_engine::polynomial {

Result<void> CoefficientDomain::admit(const morvex_numeric::NumericValue& coefficient) const {
  const bool is_integer = coefficient.get_if<morvex_numeric::Integer>();
  const auto* fraction = coefficient.get_if<morvex_numeric::Rational>();
  const auto admitted_if = [](bool admitted, std::string_view word) -> Result<void> {
    if (!admitted) return refusal(DiagnosticCode::NumericDomainMismatch, word);
    return {};
  };
  switch (kind) {
    case Kind::Integer:
      // 2/1 passes as an integer, 1/2 doesn't.
      return admitted_if(is_integer || (fraction && fraction->is_integer()), "integer");
    case Kind::Rational:
      return admitted_if(is_integer || fraction, "rational");
    case Kind::Modular:
    case Kind::FiniteField:
      // Fractions are refused here even with denominator 1, unlike over the integers.
      return admitted_if(is_integer, "finite_field_skeleton");
    case Kind::Approximate:
      break;
  }
  // Reached by approximate rings, which admit nothing.
  return admitted_if(false, "approximate");
}

}  // namespace morvex_engine::polynomial
