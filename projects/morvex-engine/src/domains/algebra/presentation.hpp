// The identifiers of the algebra tables, and the presentations: the form in which a group or a field was given.
//
// Every group and every field has one presentation, which has the same number.
#pragma once

#include <cstdint>
#include <variant>

#include "morvex-engine/src/names.hpp"
#include "morvex-numeric/src/value/integer.hpp"

namespace morvex_engine::algebra {

using morvex_numeric::Integer;
using morvex_types::AlgebraMapId;
using morvex_types::AutomorphismId;
using morvex_types::ExtensionId;
using morvex_types::FieldId;
using morvex_types::FieldPresentationId;
using morvex_types::GroupId;
using morvex_types::GroupPresentationId;
using morvex_types::SubgroupId;

// The labels of an extension are chosen by whoever places it; only its descriptor reports them.
struct FieldPresentationKind {
  struct Rationals {};
  struct PrimeField {
    Integer modulus;
  };
  struct PolynomialBasis {
    uint32_t label;
  };
  struct NumberField {
    uint32_t first_label, second_label;
  };
  struct NumberFieldTower {
    uint32_t label;
  };

  std::variant<Rationals, PrimeField, PolynomialBasis, NumberField, NumberFieldTower> value;
};

struct FieldPresentation {
  FieldPresentationKind kind;
  FieldPresentationId id;
  FieldId field;
};

// By permutations of the points below `degree`.
struct GroupPresentation {
  uint32_t degree;
  GroupPresentationId id;
  GroupId group;
};

}  // namespace morvex_engine::algebra
