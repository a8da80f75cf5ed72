// Elements of the fields in a FieldTable.
#pragma once

#include <variant>
#include <vector>

#include "morvex-engine/src/names.hpp"
#include "morvex-numeric/src/value/rational.hpp"

namespace morvex_engine::field {

using morvex_numeric::Integer;
using morvex_numeric::Rational;
using morvex_types::FieldId;
using morvex_types::FieldPresentationId;

struct Residue {  // in a prime field
  Integer value;
  bool operator==(const Residue&) const = default;
};
struct Coordinates {  // in the polynomial basis of GF(p^n)
  std::vector<Integer> values;
  bool operator==(const Coordinates&) const = default;
};
struct NumberFieldCoordinates {
  std::vector<Rational> values;
  bool operator==(const NumberFieldCoordinates&) const = default;
};
struct Opaque {  // every operation refuses it
  bool operator==(const Opaque&) const = default;
};

using FieldElementRepr = std::variant<Rational, Residue, Coordinates, NumberFieldCoordinates, Opaque>;

struct FieldElement {
  FieldElementRepr repr;
  FieldId field;
  FieldPresentationId presentation;
  bool operator==(const FieldElement&) const = default;
};

}  // namespace morvex_engine::field
