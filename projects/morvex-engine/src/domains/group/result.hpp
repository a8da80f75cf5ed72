// The group provider. A request that is asked again gets the same answer, but for Subgroup and Homomorphism, which
// hand out a new identifier each time.
#pragma once

#include <variant>

#include "morvex-engine/src/domains/algebra/group_table.hpp"
#include "morvex-engine/src/domains/group/request.hpp"

namespace morvex_engine::group {

using algebra::GroupTable;

using GroupValue = std::variant<GroupRecord, GroupElement, bool, Integer, SubgroupRecord, AlgebraMapId>;

struct GroupResult : Result<GroupValue> {
  using Result::Result;
};

GroupResult execute_group_with_table_mut(const GroupRequest& request, GroupTable& table, StepMeter meter = {});
// Refuses what would register something.
GroupResult execute_group_with_table(const GroupRequest& request, const GroupTable& table, StepMeter meter = {});

}  // namespace morvex_engine::group
