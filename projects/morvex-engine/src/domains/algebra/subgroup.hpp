// A subgroup H of a permutation group G: whether it is normal, its cosets x∘H, and how G moves them.
//
// A coset is represented by its least element, images compared from the front, and cosets are numbered in the
// ascending order of these. So H itself is coset 0. No whole group is ever listed. All arguments have one degree, H
// lies in G, and so does every element.
#pragma once

#include <bit>
#include <cstdint>
#include <optional>
#include <span>
#include <string_view>
#include <vector>

#include "morvex-engine/src/domains/algebra/bsgs.hpp"

namespace morvex_engine::algebra {

// The chain of a quotient holds a permutation of the cosets for each coset, one index, and the generators that it
// keeps. Each of those at least doubles the group.
inline constexpr uint32_t max_cosets = 8192;
static_assert(uint64_t{max_cosets} * (max_cosets + std::bit_width(max_cosets)) <= max_chain_points);

Result<bool> is_normal(std::span<const RawPerm> parent_generators, const BsgsChain& subgroup, StepMeter meter = {});

// Too many are refused from the two orders, before any work.
Result<PermutationSet> coset_representatives(const BsgsChain& parent, const BsgsChain& subgroup, StepMeter meter = {});
// None for an element outside the parent.
Result<std::optional<uint32_t>> coset_index(const PermutationSet& representatives, const BsgsChain& subgroup,
                                            RawPerm element, StepMeter meter = {});
// The permutation of the cosets that takes r∘H to g∘r∘H. It keeps products.
Result<RawPerm> action_on_cosets(const PermutationSet& representatives, const BsgsChain& subgroup, const RawPerm& g,
                                 StepMeter meter = {});
// The action of each generator, in their order.
Result<std::vector<RawPerm>> quotient_generators(const PermutationSet& representatives,
                                                 std::span<const RawPerm> parent_generators, const BsgsChain& subgroup,
                                                 StepMeter meter = {});

inline Diagnostic subgroup_error(std::string_view operation) {
  return group_failure(DiagnosticCode::GroupElementInvalid, operation);
}

}  // namespace morvex_engine::algebra
