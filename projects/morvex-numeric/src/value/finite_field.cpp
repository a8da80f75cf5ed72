/*
 * Copies and prints finite field elements coefficient by coefficient, while the field and
 * presentation ids are carried over as they are. No reduction or check of the coefficients takes
 * place here.
 */
#include "morvex-numeric/src/value/finite_field.hpp"

namespace morvex_numeric {

FiniteFieldValue FiniteFieldValue::clone() const {
  FiniteFieldValue copy{{}, field, presentation};
  copy.coefficients.reserve(coefficients.size());
  for (const Integer& coefficient : coefficients) copy.coefficients.push_back(coefficient.clone());
  return copy;
}

Result<FiniteFieldValue> FiniteFieldValue::try_clone_in(NumericContext& context) const {
  FiniteFieldValue copy{{}, field, presentation};
  copy.coefficients.reserve(coefficients.size());
  // The first refusal ends the loop and is returned; the part of the copy built so far is
  // destroyed.
  for (const Integer& coefficient : coefficients) copy.coefficients.push_back(TRY(coefficient.try_clone_in(context)));
  return copy;
}

std::string FiniteFieldValue::structural_text() const {
  std::string text = "FiniteFieldValue { field: " + to_string(field) + ", presentation: " + to_string(presentation) +
                     ", repr: Coefficients([";
  // The separator is empty before the first coefficient only, so an empty list prints as
  // `Coefficients([])`.
  for (const char* separator = ""; const Integer& coefficient : coefficients) {
    text += separator + coefficient.structural_text();
    separator = ", ";
  }
  return text + "]) }";
}

}  // namespace morvex_numeric
