// GroupTable: the permutation groups that a session knows, with their subgroups, quotients and homomorphisms.
//
// Identifiers count from 0. A group is interned by its degree and its list of generators, whose order matters;
// subgroups and homomorphisms get a new identifier each time. The table only grows, and a refusal leaves it as it was.
#pragma once

#include <compare>
#include <cstdint>
#include <map>
#include <optional>
#include <span>
#include <vector>

#include "base/src/stable_vector.hpp"
#include "morvex-engine/src/domains/algebra/bsgs.hpp"
#include "morvex-engine/src/domains/algebra/map_table.hpp"
#include "morvex-engine/src/domains/group/types.hpp"

namespace morvex_engine::algebra {

using group::GroupRecord;
using group::Permutation;
using group::SubgroupRecord;

struct PermutationGroupSpec {
  std::vector<RawPerm> generators;  // as they were given
  BsgsChain chain;
  GroupPresentation presentation;

  uint32_t degree() const { return presentation.degree; }
};

class GroupTable {
 public:
  Result<GroupId> permutation_group(uint32_t degree, std::span<const Permutation> generators, StepMeter meter = {});
  Result<SubgroupId> subgroup_from_generators(GroupId parent, std::span<const Permutation> generators,
                                              StepMeter meter = {});
  // The parent's action on the cosets of a normal subgroup, with one generator for each of the parent's.
  Result<GroupId> quotient_group(SubgroupId subgroup, StepMeter meter = {});
  Result<AlgebraMapId> homomorphism_from_generator_images(GroupId source, GroupId target,
                                                          std::span<const Permutation> images, StepMeter meter = {});

  size_t group_count() const { return groups_.size(); }
  size_t subgroup_count() const { return subgroups_.size(); }
  const MapTable& maps() const { return maps_; }
  // Null for a group that nobody made.
  const PermutationGroupSpec* permutation_spec(GroupId group) const;

  Result<GroupRecord> group_record(GroupId group) const;
  Result<GroupPresentationId> presentation_id(GroupId group) const;
  Result<SubgroupRecord> subgroup_record(SubgroupId subgroup) const;
  Result<Integer> order(GroupId group) const;
  Result<void> ensure_computable(GroupId group) const;
  // Against the degree only: not whether the group has it.
  Result<void> validate_permutation(GroupId group, Images images) const;

  Result<bool> is_normal_subgroup(SubgroupId subgroup, StepMeter meter = {}) const;
  // How a permutation of the parent moves the cosets. The subgroup needn't be normal.
  Result<RawPerm> project_quotient(SubgroupId subgroup, const RawPerm& element, StepMeter meter = {}) const;
  Result<RawPerm> apply_homomorphism(AlgebraMapId map, Images element) const;

 private:
  struct GroupInternKey {
    uint32_t degree;
    std::span<const RawPerm> generators;  // those of the stored group
    bool operator<(const GroupInternKey& other) const;
  };
  struct SubgroupEntry {
    SubgroupRecord record;
    std::optional<PermutationSet> cosets;  // once its quotient is registered
  };

  Result<const PermutationGroupSpec*> known(GroupId group) const;
  Result<GroupId> intern(uint32_t degree, std::vector<RawPerm> generators, StepMeter meter);

  StableVector<PermutationGroupSpec> groups_;
  std::map<GroupInternKey, GroupId> interned_;
  StableVector<SubgroupEntry> subgroups_;
  MapTable maps_;
};

Diagnostic unknown_group(GroupId group);
Diagnostic unknown_subgroup(SubgroupId subgroup);

}  // namespace morvex_engine::algebra
