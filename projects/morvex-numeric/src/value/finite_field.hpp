// FiniteFieldValue: an element of a registered finite field, as coefficients in the basis of one presentation.
#pragma once

#include <string>
#include <vector>

#include "morvex-numeric/src/value/integer.hpp"
#include "morvex-types/src/ids.hpp"

namespace morvex_numeric {

struct FiniteFieldValue {
  std::vector<Integer> coefficients;
  morvex_types::FieldId field;
  morvex_types::FieldPresentationId presentation;

  FiniteFieldValue clone() const;
  Result<FiniteFieldValue> try_clone_in(NumericContext& context) const;
  std::string structural_text() const;
  friend bool operator==(const FiniteFieldValue&, const FiniteFieldValue&) = default;
};

}  // namespace morvex_numeric
