/*
 * Inverts and multiplies elements of permutation groups, maps them along a homomorphism and
 * projects them to a quotient. Each operation checks that its operands belong to the right group,
 * turns their images into a RawPerm and pays the meter by their size. Every outcome goes through
 * canonical_permutation, which validates it against the group that it lands in and gives it that
 * group's presentation.
 */
#include "morvex-engine/src/domains/group/canonical.hpp"

namespace morvex_engine::group {
namespace {

Diagnostic mismatch() { return Diagnostic(DiagnosticCode::GroupMismatch).detail("domain", "group"); }

// The permutation of an operand that has to be one of `group`, paid for as one product.
Result<RawPerm> operand(const GroupTable& table, GroupId group, const GroupElement& element,
                        std::string_view if_a_handle, StepMeter meter) {
  // Tested before the representation, so an element of another group is a mismatch even if it
  // isn't a permutation.
  if (element.group != group) return mismatch();
  const auto* permutation = std::get_if<Permutation>(&element.repr);
  if (!permutation) return group_element_invalid(if_a_handle);
  RawPerm raw = TRY(raw_perm(permutation->images, table, group));
  // The price depends on the number of images, so it is paid once they are known to be valid.
  TRY(algebra::spend_on_products(meter, 1, static_cast<uint32_t>(raw.images.size())));
  return raw;
}

}  // namespace

Diagnostic group_element_invalid(std::string_view operation) {
  return algebra::group_failure(DiagnosticCode::GroupElementInvalid, operation);
}

Result<GroupElement> canonical_permutation(const GroupTable& table, GroupId group, std::vector<uint32_t> images,
                                           uint32_t presentation_kind) {
  TRY(table.ensure_computable(group));
  // Has to come before the images are moved into the element below.
  TRY(table.validate_permutation(group, images));
  const GroupPresentationId presentation = TRY(table.presentation_id(group));
  return GroupElement{Permutation{std::move(images)}, presentation_kind, group, presentation};
}

Result<RawPerm> raw_perm(algebra::Images images, const GroupTable& table, GroupId group) {
  if (!table.permutation_spec(group)) return group_element_invalid("not_permutation_group");
  TRY(table.validate_permutation(group, images));
  // A copy, so the result doesn't depend on the element that the images came from.
  return RawPerm{{images.begin(), images.end()}};
}

Result<GroupElement> inverse_group_element(const GroupTable& table, const GroupElement& element, StepMeter meter) {
  TRY(table.ensure_computable(element.group));
  // The element is held against its own group, so operand can't report a mismatch here.
  const RawPerm permutation = TRY(operand(table, element.group, element, "inverse_unsupported_repr", meter));
  // Hands on the operand's presentation_kind; the other operations name none and get the default.
  return canonical_permutation(table, element.group, RawPerm::inverse(permutation).images, element.presentation_kind);
}

Result<GroupElement> multiply_group_elements(const GroupTable& table, const GroupElement& left,
                                             const GroupElement& right, StepMeter meter) {
  TRY(table.ensure_computable(left.group));
  // Stricter than operand: two elements of one group but of different presentations don't multiply
  // either.
  if (left.group != right.group || left.presentation != right.presentation) return mismatch();
  const auto *first = std::get_if<Permutation>(&left.repr), *second = std::get_if<Permutation>(&right.repr);
  if (!first || !second) return group_element_invalid("multiply_repr_mismatch");
  const RawPerm a = TRY(raw_perm(first->images, table, left.group));
  const RawPerm b = TRY(raw_perm(second->images, table, left.group));
  // Paid once for the pair. Through operand, each factor would be charged.
  TRY(algebra::spend_on_products(meter, 1, static_cast<uint32_t>(a.images.size())));
  return canonical_permutation(table, left.group, TRY(RawPerm::compose(a, b)).images);
}

Result<GroupElement> apply_group_homomorphism(const GroupTable& table, AlgebraMapId map, const GroupElement& element,
                                              StepMeter meter) {
  const auto* record = table.maps().homomorphism(map);
  if (!record) return group_element_invalid("unknown_homomorphism");
  // That the homomorphism is registered isn't enough; it must be proven before it is applied.
  TRY(table.maps().map(map)->require_proven());
  const RawPerm permutation = TRY(operand(table, record->source, element, "homomorphism_not_permutation", meter));
  RawPerm image = TRY(table.apply_homomorphism(map, permutation.images));
  // The source and the target may act on different numbers of points. From 4 points to 3, operand
  // has paid for a product of size 4 and this pays for one of size 3.
  TRY(algebra::spend_on_products(meter, 1, static_cast<uint32_t>(image.images.size())));
  return canonical_permutation(table, record->target, std::move(image.images));
}

Result<GroupElement> project_quotient_element(const GroupTable& table, SubgroupId subgroup, const GroupElement& element,
                                              StepMeter meter) {
  const GroupId parent = TRY(table.subgroup_record(subgroup)).parent;
  const auto* record = table.maps().projection(subgroup);
  // The table is const here, so the quotient must have been registered beforehand.
  if (!record) return group_element_invalid("quotient_not_registered");
  TRY(table.maps().map(record->id)->require_proven());
  const RawPerm permutation = TRY(operand(table, parent, element, "quotient_not_permutation", meter));
  // The projection gets the meter itself, so nothing more is charged here for its result.
  return canonical_permutation(table, record->quotient,
                               TRY(table.project_quotient(subgroup, permutation, meter)).images);
}

}  // namespace morvex_engine::group
