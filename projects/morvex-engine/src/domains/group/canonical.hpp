// Elements of the groups in a GroupTable: making them from images, multiplying, inverting and mapping them.
//
// Making, multiplying and inverting test only that the images are a permutation of the group's degree, not that the
// group has it.
#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

#include "morvex-engine/src/domains/algebra/group_table.hpp"

namespace morvex_engine::group {

using algebra::GroupTable;
using algebra::RawPerm;

Result<GroupElement> canonical_permutation(const GroupTable& table, GroupId group, std::vector<uint32_t> images,
                                           uint32_t presentation_kind = 0);
Result<RawPerm> raw_perm(algebra::Images images, const GroupTable& table, GroupId group);

Result<GroupElement> inverse_group_element(const GroupTable& table, const GroupElement& element, StepMeter meter = {});
// `right` acts first.
Result<GroupElement> multiply_group_elements(const GroupTable& table, const GroupElement& left,
                                             const GroupElement& right, StepMeter meter = {});
Result<GroupElement> apply_group_homomorphism(const GroupTable& table, AlgebraMapId map, const GroupElement& element,
                                              StepMeter meter = {});
// An element of the quotient, which must be registered.
Result<GroupElement> project_quotient_element(const GroupTable& table, SubgroupId subgroup, const GroupElement& element,
                                              StepMeter meter = {});

Diagnostic group_element_invalid(std::string_view operation);

}  // namespace morvex_engine::group
