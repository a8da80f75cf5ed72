// The field provider. Every element that it gives is in the canonical form of its field, and a request that is asked
// again gets the same answer.
#pragma once

#include <variant>

#include "morvex-engine/src/domains/algebra/field_table.hpp"
#include "morvex-engine/src/domains/field/request.hpp"

namespace morvex_engine::field {

using algebra::FieldRecord;
using algebra::FieldTable;

using FieldValue = std::variant<FieldElement, FieldRecord>;

struct FieldResult : Result<FieldValue> {
  using Result::Result;
};

FieldResult execute_field_with_table_mut(const FieldRequest& request, FieldTable& table, StepMeter meter = {});
// Refuses what would register a field.
FieldResult execute_field_with_table(const FieldRequest& request, const FieldTable& table, StepMeter meter = {});

}  // namespace morvex_engine::field
