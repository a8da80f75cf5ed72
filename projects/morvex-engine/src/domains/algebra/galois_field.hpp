// What is known of the extensions in a FieldTable, and the Galois group of those of finite fields.
#pragma once

#include "morvex-engine/src/domains/algebra/field_table.hpp"
#include "morvex-engine/src/domains/algebra/group_table.hpp"
#include "morvex-engine/src/domains/galois/result.hpp"

namespace morvex_engine::algebra {

// Both answer only what is proven, and refuse otherwise.
Result<bool> is_extension_normal(const FieldTable& fields, ExtensionId extension);
Result<bool> is_extension_separable(const FieldTable& fields, ExtensionId extension);

// For degree n the powers of the Frobenius map: n automorphisms in `fields`, and the group of one n-cycle in `groups`.
Result<galois::GaloisGroup> galois_group_of_extension(FieldTable& fields, GroupTable& groups, ExtensionId extension,
                                                      StepMeter meter = {});

// A refusal of the Galois domain, named by one word.
Diagnostic galois_failure(DiagnosticCode code, std::string_view operation);
Diagnostic unknown_extension(ExtensionId extension);
Diagnostic unsupported_extension(ExtensionId extension);

}  // namespace morvex_engine::algebra
