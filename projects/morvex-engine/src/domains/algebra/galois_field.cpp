/*
 * Reads proven properties of field extensions and builds the Galois group of a finite field
 * extension as a cyclic permutation group. Both property queries go through one lookup. For the
 * group, the extension is checked and the steps for its automorphisms are spent first; then the
 * group is interned in `groups`, and last the Frobenius powers are registered in `fields`.
 */
#include "morvex-engine/src/domains/algebra/galois_field.hpp"

#include <string>

#include "morvex-engine/src/diagnostics.hpp"

namespace morvex_engine::algebra {
namespace {

constexpr uint64_t automorphism_steps = 32;  // for the bytes that its map and its records take

// The member pointer picks the property. A property proven false is an answer, while one in any
// state but Proven is refused.
Result<bool> proven(const FieldTable& fields, ExtensionId id, PropertyState<bool> FieldExtension::*property) {
  const FieldExtension* extension = fields.extension(id);
  if (!extension) return unknown_extension(id);
  const auto* proof = std::get_if<PropertyState<bool>::Proven>(&(extension->*property).value);
  if (!proof) return unsupported_extension(id);
  return proof->value;
}

}  // namespace

Diagnostic galois_failure(DiagnosticCode code, std::string_view operation) {
  return Diagnostic(code).detail("domain", "galois").detail("operation", operation);
}

Diagnostic unknown_extension(ExtensionId extension) {
  return galois_failure(DiagnosticCode::FieldExtensionInvalid, "unknown_extension")
      .detail("extension_id", std::to_string(extension.value));
}

Diagnostic unsupported_extension(ExtensionId extension) {
  return galois_failure(DiagnosticCode::UnsupportedOperation, "extension_not_finite_field_polynomial")
      .detail("extension_id", std::to_string(extension.value));
}

Result<bool> is_extension_normal(const FieldTable& fields, ExtensionId extension) {
  return proven(fields, extension, &FieldExtension::normal);
}

Result<bool> is_extension_separable(const FieldTable& fields, ExtensionId extension) {
  return proven(fields, extension, &FieldExtension::separable);
}

Result<galois::GaloisGroup> galois_group_of_extension(FieldTable& fields, GroupTable& groups, ExtensionId id,
                                                      StepMeter meter) {
  const FieldExtension* extension = fields.extension(id);
  if (!extension) return unknown_extension(id);
  if (extension->kind != FieldExtension::Kind::FiniteFieldPolynomial || !fields.polynomial_spec(extension->field)) {
    return unsupported_extension(id);
  }
  const uint32_t degree = extension->degree;
  if (degree > max_held_points) return chain_too_large();
  // The constant is 64 bits wide, so the product can't overflow. Running out here leaves both
  // tables untouched.
  if (!meter.spend(degree * automorphism_steps)) return budget_exceeded();

  Permutation cycle;
  // Point i stands for the i-th Frobenius power, and one more Frobenius leads to i + 1, with the
  // n-th power back at the identity. Degree 3 gives the images 1, 2, 0, and degree 1 gives the
  // identity.
  for (uint32_t point = 0; point < degree; ++point) cycle.images.push_back((point + 1) % degree);
  // The group comes first, since only it can be refused.
  const GroupId group = TRY(groups.permutation_group(degree, {&cycle, 1}, meter));
  // Power 0 is the identity, so the powers below the degree are the whole group.
  for (uint32_t power = 0; power < degree; ++power) TRY(fields.register_frobenius_automorphism(id, power));
  return galois::GaloisGroup{id, {group}, extension->label};
}

}  // namespace morvex_engine::algebra
