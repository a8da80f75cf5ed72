/*
 * Answers questions about a field extension by testing the request for one kind after another and
 * handing its extension to the algebra functions over the field table. Only the question for a
 * group also needs the group table and the meter.
 */
#include "morvex-engine/src/domains/galois/compute.hpp"

#include "morvex-engine/src/domains/algebra/galois_field.hpp"

namespace morvex_engine::galois {

GaloisResult execute_galois_with_tables(const GaloisRequest& request, algebra::FieldTable& fields,
                                        algebra::GroupTable& groups, StepMeter meter) {
  if (const auto* asked = std::get_if<GaloisRequest::IsExtensionNormal>(&request.value)) {
    return TRY(algebra::is_extension_normal(fields, asked->extension));
  }
  if (const auto* asked = std::get_if<GaloisRequest::IsExtensionSeparable>(&request.value)) {
    return TRY(algebra::is_extension_separable(fields, asked->extension));
  }
  if (const auto* asked = std::get_if<GaloisRequest::IsGalois>(&request.value)) {
    // Galois means separable and normal. An extension that isn't separable is answered with no at
    // once, so normality isn't tested and can't fail the request.
    if (!TRY(algebra::is_extension_separable(fields, asked->extension))) return false;
    return TRY(algebra::is_extension_normal(fields, asked->extension));
  }
  if (const auto* asked = std::get_if<GaloisRequest::GaloisGroupOfExtension>(&request.value)) {
    return TRY(algebra::galois_group_of_extension(fields, groups, asked->extension, meter));
  }
  // The two questions about polynomials and the one about a fixed field end here, refused under
  // their own name.
  return algebra::galois_failure(DiagnosticCode::UnsupportedOperation, request.name());
}

}  // namespace morvex_engine::galois
