// GroupRequest: one of twelve questions about permutation groups.
#pragma once

#include <cstdint>
#include <variant>
#include <vector>

#include "morvex-engine/src/domains/group/types.hpp"

namespace morvex_engine::group {

struct GroupRequest {
  struct RegisterAbstract {  // always refused
    Integer order;
  };
  struct RegisterPermutationGroup {
    std::vector<Permutation> generators;
    uint32_t degree;
  };
  struct Order {
    GroupId group;
  };
  struct Multiply {  // `right` acts first
    GroupElement left, right;
  };
  struct Inverse {
    GroupElement element;
  };
  struct IsAbelian {
    GroupId group;
  };
  struct Subgroup {
    std::vector<Permutation> generators;
    GroupId parent;
  };
  struct IsNormal {
    SubgroupId subgroup;
  };
  struct Quotient {
    SubgroupId subgroup;
  };
  struct Homomorphism {
    std::vector<Permutation> images;  // one for each generator of the source
    GroupId source, target;
  };
  struct ApplyHomomorphism {
    GroupElement element;
    AlgebraMapId map;
  };
  struct ProjectQuotient {  // after Quotient was asked
    GroupElement element;
    SubgroupId subgroup;
  };

  std::variant<RegisterAbstract, RegisterPermutationGroup, Order, Multiply, Inverse, IsAbelian, Subgroup, IsNormal,
               Quotient, Homomorphism, ApplyHomomorphism, ProjectQuotient>
      value;
};

}  // namespace morvex_engine::group
