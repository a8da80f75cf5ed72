// FieldRequest: register a field, compute in one, or ask for its record.
#pragma once

#include <variant>

#include "morvex-engine/src/domains/field/types.hpp"

namespace morvex_engine::field {

struct FieldRequest {
  struct PrimeField {
    Integer modulus;
  };
  struct Rationals {};
  struct Add {
    FieldElement left, right;
  };
  struct Mul {
    FieldElement left, right;
  };
  struct Inverse {
    FieldElement element;
  };
  struct Record {
    FieldId field;
  };

  std::variant<PrimeField, Rationals, Add, Mul, Inverse, Record> value;
};

}  // namespace morvex_engine::field
