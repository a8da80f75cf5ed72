// Groups, subgroups and their elements, as requests and answers name them.
#pragma once

#include <cstdint>
#include <optional>
#include <variant>
#include <vector>

#include "morvex-engine/src/names.hpp"
#include "morvex-numeric/src/value/integer.hpp"

namespace morvex_engine::group {

using morvex_numeric::Integer;
using morvex_types::AlgebraMapId;
using morvex_types::GroupId;
using morvex_types::GroupPresentationId;
using morvex_types::SubgroupId;

// The image of each point, not validated yet.
struct Permutation {
  std::vector<uint32_t> images;
  bool operator==(const Permutation&) const = default;
};

struct Handle {  // nothing can be computed with it
  uint64_t value;
  bool operator==(const Handle&) const = default;
};

using GroupElementRepr = std::variant<Permutation, Handle>;

struct GroupElement {
  GroupElementRepr repr;
  uint32_t presentation_kind = 0;  // an inverse keeps it; every other answer has 0
  GroupId group;
  GroupPresentationId presentation;
  bool operator==(const GroupElement&) const = default;
};

struct GroupDescriptor {  // every group is one of permutations
  uint32_t degree;
  bool operator==(const GroupDescriptor&) const = default;
};

struct GroupRecord {
  std::optional<Integer> order;
  GroupDescriptor descriptor;
  GroupId group;
  GroupPresentationId presentation;
  bool operator==(const GroupRecord&) const = default;
};

struct SubgroupRecord {
  SubgroupId id;
  GroupId parent;
  GroupId group;  // the subgroup as a group of its own
  AlgebraMapId inclusion;
  bool operator==(const SubgroupRecord&) const = default;
};

}  // namespace morvex_engine::group
