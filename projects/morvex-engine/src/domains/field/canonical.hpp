// Sums, products and inverses of field elements, and the canonical form of an element of each kind of field.
//
// Operands needn't be canonical. Their representation picks the arithmetic; whether it suits their field shows when the
// answer is made.
#pragma once

#include <vector>

#include "morvex-engine/src/domains/algebra/field_table.hpp"
#include "morvex-engine/src/domains/field/types.hpp"

namespace morvex_engine::field {

using algebra::field_element_invalid;
using algebra::FieldTable;

Result<FieldElement> canonical_rational(const FieldTable& table, FieldId field, Integer numerator, Integer denominator);
// In GF(p^n), the constant element.
Result<FieldElement> canonical_prime_residue(const FieldTable& table, FieldId field, Integer residue);
Result<FieldElement> canonical_extension_element(const FieldTable& table, FieldId field,
                                                 std::vector<Integer> coordinates);
Result<FieldElement> canonical_number_field_element(const FieldTable& table, FieldId field,
                                                    std::vector<Rational> coordinates);

Result<FieldElement> add_field_elements(const FieldTable& table, const FieldElement& a, const FieldElement& b,
                                        StepMeter meter = {});
Result<FieldElement> mul_field_elements(const FieldTable& table, const FieldElement& a, const FieldElement& b,
                                        StepMeter meter = {});
Result<FieldElement> inv_field_element(const FieldTable& table, const FieldElement& a, StepMeter meter = {});

}  // namespace morvex_engine::field
