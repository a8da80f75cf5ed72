/*
 * Answers questions about a subgroup from its chain and from generators of the parent.
 * coset_representatives searches from H through the cosets and returns them sorted; coset_index
 * and action_on_cosets then find elements in that set, and quotient_generators does so for a list
 * of generators. It all rests on least_in_coset, which gives equal results for elements of one
 * coset. So the representatives must come from the same subgroup that is passed along with them.
 */
#include "morvex-engine/src/domains/algebra/subgroup.hpp"

#include <algorithm>
#include <cassert>

namespace morvex_engine::algebra {
namespace {

Diagnostic too_large() { return group_failure(DiagnosticCode::NumericResourceLimit, "quotient_too_large"); }

Result<RawPerm> paid_product(Images a, Images b, StepMeter meter) {
  // Paid before the memory is taken and the work done.
  TRY(spend_on_products(meter, 1, static_cast<uint32_t>(a.size())));
  RawPerm product{std::vector<uint32_t>(a.size())};
  compose_into(product.images, a, b);
  return product;
}

// Sorts views into the given set, which must stay as it is until the copies are made.
PermutationSet in_ascending_order(const PermutationSet& permutations) {
  std::vector<Images> members;
  for (uint32_t number = 0; number < permutations.size(); ++number) members.push_back(permutations[number]);
  std::ranges::sort(members, std::ranges::lexicographical_compare);
  PermutationSet sorted(permutations.degree(), members.size());
  for (Images member : members) sorted.add(member);
  return sorted;
}

}  // namespace

// Conjugation keeps products, so the generators of H stand for all of it.
Result<bool> is_normal(std::span<const RawPerm> parent_generators, const BsgsChain& subgroup, StepMeter meter) {
  const std::vector<const RawPerm*> generators = subgroup.strong_generators(0);
  // The trivial subgroup is normal in every group.
  if (generators.empty()) return true;
  for (const RawPerm& g : parent_generators) {
    const RawPerm inverse = RawPerm::inverse(g);
    for (const RawPerm* h : generators) {
      const RawPerm left = TRY(paid_product(g.images, h->images, meter));
      const RawPerm conjugate = TRY(paid_product(left.images, inverse.images, meter));
      // Testing g∘h∘g⁻¹ is enough: both groups are finite, so a conjugate of H that lies in H is
      // all of H.
      if (!TRY(subgroup.contains(conjugate, meter))) return false;
    }
  }
  return true;
}

// The generators of G lead from H to every coset.
Result<PermutationSet> coset_representatives(const BsgsChain& parent, const BsgsChain& subgroup, StepMeter meter) {
  const uint32_t degree = parent.degree();
  // The index of H in G. One that doesn't fit 64 bits becomes the largest number, which the next
  // line refuses.
  const uint64_t count = TRY(Integer::div(parent.order(), subgroup.order())).to_u64().value_or(UINT64_MAX);
  // The count is compared first, which keeps its product with the degree from overflowing.
  if (count > max_cosets || count * degree > max_held_points) return too_large();
  TRY(spend_on_kept_points(meter, count * degree));

  const std::vector<const RawPerm*> generators = parent.strong_generators(0);
  PermutationSet reached(degree, count);
  // The identity is the least of all permutations, so it represents H without a reduction.
  reached.add(RawPerm::identity(degree).images);
  // The set is also the queue: `next` walks through it while new cosets are added at its end. The
  // search stops once the count is reached, without moving the remaining cosets.
  for (uint32_t next = 0; reached.size() < count; ++next) {
    assert(next < reached.size());
    for (const RawPerm* g : generators) {
      // The view of the representative is taken afresh for each generator, so none is held while
      // the set grows.
      RawPerm moved = TRY(paid_product(g->images, reached[next], meter));
      const RawPerm least = TRY(subgroup.least_in_coset(std::move(moved), meter));
      if (!reached.find(least.images)) reached.add(least.images);
    }
  }
  return in_ascending_order(reached);
}

Result<std::optional<uint32_t>> coset_index(const PermutationSet& representatives, const BsgsChain& subgroup,
                                            RawPerm element, StepMeter meter) {
  const RawPerm least = TRY(subgroup.least_in_coset(std::move(element), meter));
  return representatives.find(least.images);
}

// Entry i is the number of the coset that g makes of coset i. Take all permutations of 3 points
// and the H that swaps points 1 and 2: the representatives are 012, 102 and 201, and g = 102 gives
// the action 1, 0, 2.
Result<RawPerm> action_on_cosets(const PermutationSet& representatives, const BsgsChain& subgroup, const RawPerm& g,
                                 StepMeter meter) {
  RawPerm action;
  action.images.reserve(representatives.size());
  for (uint32_t coset = 0; coset < representatives.size(); ++coset) {
    RawPerm moved = TRY(paid_product(g.images, representatives[coset], meter));
    const std::optional<uint32_t> image = TRY(coset_index(representatives, subgroup, std::move(moved), meter));
    // With g in the parent, the moved coset is one of those listed.
    assert(image);
    action.images.push_back(*image);
  }
  return action;
}

Result<std::vector<RawPerm>> quotient_generators(const PermutationSet& representatives,
                                                 std::span<const RawPerm> parent_generators, const BsgsChain& subgroup,
                                                 StepMeter meter) {
  // The actions hold one point for each generator and coset; too many are refused before any is
  // computed.
  if (parent_generators.size() * representatives.size() > max_held_points) return too_large();
  std::vector<RawPerm> actions;
  for (const RawPerm& g : parent_generators) {
    actions.push_back(TRY(action_on_cosets(representatives, subgroup, g, meter)));
  }
  return actions;
}

}  // namespace morvex_engine::algebra
