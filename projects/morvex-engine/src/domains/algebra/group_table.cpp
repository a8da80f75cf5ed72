// Whatever can be refused, or can run out of steps, is done before an identifier is taken.
#include "morvex-engine/src/domains/algebra/group_table.hpp"

#include <algorithm>
#include <string>

#include "morvex-engine/src/diagnostics.hpp"
#include "morvex-engine/src/domains/algebra/subgroup.hpp"

namespace morvex_engine::algebra {
namespace {

// Bounds the elements in the table of one homomorphism, beside the bound that max_held_points sets
// on their points.
constexpr uint64_t max_table_entries = uint64_t{1} << 20;
constexpr uint64_t lookup_steps = 8;  // a large element table doesn't fit the processor's cache
// What a record with its map and their places in the tables takes, counted as points.
constexpr uint64_t record_points = 64;
// The same for the vector that holds a generator.
constexpr uint64_t vector_points = sizeof(RawPerm) / sizeof(uint32_t);

// Copies the permutations in their order, and the first bad one refuses the whole list. The images
// are checked against the degree before any step is spent on them.
Result<std::vector<RawPerm>> validated(std::span<const Permutation> permutations, uint32_t degree, StepMeter meter) {
  std::vector<RawPerm> valid;
  for (const Permutation& permutation : permutations) {
    TRY(validate_images(permutation.images, degree));
    TRY(spend_on_products(meter, 1, degree));
    valid.push_back({permutation.images});
  }
  return valid;
}

// Stops at the first permutation outside the group and refuses with the caller's own word. An
// empty list passes.
Result<void> require_members(const BsgsChain& group, std::span<const RawPerm> permutations, std::string_view failure,
                             StepMeter meter) {
  for (const RawPerm& permutation : permutations) {
    if (!TRY(group.contains(permutation, meter))) return subgroup_error(failure);
  }
  return {};
}

// Walks the source from its identity by the generators and their inverses, and the target alongside by their images.
// The images give a homomorphism exactly when every way to an element arrives with the same image. The size of the
// source isn't refused beforehand, since a short relation may fail long before the table is full.
Result<ElementTable> element_table(const PermutationGroupSpec& source, uint32_t target_degree,
                                   std::span<const RawPerm> images, StepMeter meter) {
  std::vector<std::pair<RawPerm, RawPerm>> moves;
  for (size_t i = 0; i < images.size(); ++i) {
    moves.emplace_back(source.generators[i], images[i]);
    std::pair inverses(RawPerm::inverse(source.generators[i]), RawPerm::inverse(images[i]));
    // A generator and image that are both their own inverses would give the same move twice. The
    // whole pair is compared, so a swap sent to a 3-cycle keeps both moves, and the walk finds the
    // conflict.
    if (inverses != moves.back()) moves.push_back(std::move(inverses));
  }

  const uint64_t entry_points = uint64_t{source.degree()} + target_degree;
  // The order of the source is enough room for every element, so the table fills up early only
  // where another limit is lower. An order beyond 64 bits leaves the choice to those limits, and
  // the inner max avoids a division by zero when both degrees are 0.
  const uint64_t capacity = std::min({max_table_entries, max_held_points / std::max<uint64_t>(entry_points, 1),
                                      source.chain.order().to_u64().value_or(UINT64_MAX)});
  ElementTable table(source.degree(), target_degree, capacity);
  // Runs before each add, so that the table doesn't outgrow its capacity and each entry is paid
  // for before it is stored.
  const auto make_room = [&]() -> Result<void> {
    if (table.size() == capacity) return group_failure(DiagnosticCode::NumericResourceLimit, "homomorphism_too_large");
    return spend_on_kept_points(meter, entry_points + 2);  // with its two slots of the index
  };

  TRY(make_room());
  RawPerm element = RawPerm::identity(source.degree()), image = RawPerm::identity(target_degree);
  table.add(element.images, image.images);
  // The table is its own queue: entries are visited in the order they were added, while new ones
  // join the end. The walk is over when no product is new.
  for (uint32_t next = 0; next < table.size(); ++next) {
    for (const auto& [generator, its_image] : moves) {
      TRY(spend_on_products(meter, 1, source.degree()));
      TRY(spend_on_products(meter, 1, target_degree));
      if (!meter.spend(lookup_steps)) return budget_exceeded();
      // Both products are composed in the same order, which makes the image of a product the
      // product of the images. The two buffers are reused for each move.
      compose_into(element.images, table.element(next), generator.images);
      compose_into(image.images, table.image(next), its_image.images);
      if (const std::optional<Images> known = table.image_of(element.images)) {
        // For a swap sent to the 3-cycle 1, 2, 0, the first move files the swap with that image.
        // The inverse move reaches the swap again with 2, 0, 1, and the relation fails.
        if (!std::ranges::equal(*known, image.images)) return subgroup_error("homomorphism_relation_failed");
      } else {
        TRY(make_room());
        table.add(element.images, image.images);
      }
    }
  }
  return table;
}

Diagnostic unsupported(std::string_view operation, std::string_view key, uint32_t identifier) {
  return group_failure(DiagnosticCode::UnsupportedOperation, operation).detail(key, std::to_string(identifier));
}

}  // namespace

Diagnostic unknown_group(GroupId group) { return unsupported("unknown_group", "group_id", group.value); }

Diagnostic unknown_subgroup(SubgroupId subgroup) {
  return unsupported("unknown_subgroup", "subgroup_id", subgroup.value);
}

// The degree has to take part, since trivial groups of different degrees can share the empty list
// of generators.
bool GroupTable::GroupInternKey::operator<(const GroupInternKey& other) const {
  if (degree != other.degree) return degree < other.degree;
  return std::ranges::lexicographical_compare(generators, other.generators);
}

// A known key returns before a chain is built, so asking again for the same generators costs no
// steps here. The generators must have been validated by the caller.
Result<GroupId> GroupTable::intern(uint32_t degree, std::vector<RawPerm> generators, StepMeter meter) {
  // The vector keeps its memory when it moves into the record.
  const GroupInternKey key{degree, generators};
  if (const auto found = interned_.find(key); found != interned_.end()) return found->second;
  BsgsChain chain = TRY(BsgsChain::from_generators(generators, degree, meter));
  // Two generators of degree 5, for example, are charged 64 + 2 · (vector_points + 5) points.
  TRY(spend_on_kept_points(meter, record_points + generators.size() * (vector_points + degree)));

  const GroupId group(static_cast<uint32_t>(groups_.size()));
  // Room is made before the key is filed, because a key without its group would later yield an
  // identifier past the end of groups_.
  groups_.make_room();
  interned_.emplace(key, group);
  // The group's identifier is its index here, and its presentation gets the same number.
  groups_.push_back({std::move(generators), std::move(chain), {degree, GroupPresentationId(group.value), group}});
  return group;
}

Result<GroupId> GroupTable::permutation_group(uint32_t degree, std::span<const Permutation> generators,
                                              StepMeter meter) {
  return intern(degree, TRY(validated(generators, degree, meter)), meter);
}

Result<SubgroupId> GroupTable::subgroup_from_generators(GroupId parent, std::span<const Permutation> generators,
                                                        StepMeter meter) {
  const PermutationGroupSpec* whole = TRY(known(parent));
  std::vector<RawPerm> valid = TRY(validated(generators, whole->degree(), meter));
  // Testing the generators is enough, since products and inverses of members are members.
  TRY(require_members(whole->chain, valid, "generator_not_in_parent", meter));
  TRY(spend_on_kept_points(meter, record_points));

  // Done before the group is interned, so that the subgroup's own place is ready when its
  // identifier is taken.
  subgroups_.make_room();
  // The parent's own generators in the same order give back the parent's group under a new
  // subgroup identifier. `whole` is used again after this, so groups_ must keep its elements in
  // place when it grows.
  const GroupId group = TRY(intern(whole->degree(), std::move(valid), meter));
  const SubgroupId subgroup(static_cast<uint32_t>(subgroups_.size()));
  const AlgebraMapId inclusion = maps_.register_subgroup_inclusion(
      subgroup, group, parent, groups_[group.value].presentation.id, whole->presentation.id);
  subgroups_.push_back({{subgroup, parent, group, inclusion}, std::nullopt});
  return subgroup;
}

Result<GroupId> GroupTable::quotient_group(SubgroupId subgroup, StepMeter meter) {
  if (const std::optional<GroupId> quotient = maps_.quotient_group(subgroup)) return *quotient;
  // For a normal subgroup the action on the cosets is the quotient itself. This call also refuses
  // an unknown subgroup, which the indexing below depends on.
  if (!TRY(is_normal_subgroup(subgroup, meter))) return group_failure(DiagnosticCode::GroupNotNormal, "quotient");
  SubgroupEntry& entry = subgroups_[subgroup.value];
  const PermutationGroupSpec& parent = groups_[entry.record.parent.value];
  const BsgsChain& chain = groups_[entry.record.group.value].chain;
  // The number of cosets becomes the degree of the quotient. The symmetric group on 3 points has 2
  // cosets of its subgroup of order 3, so its quotient permutes 2 points.
  PermutationSet cosets = TRY(coset_representatives(parent.chain, chain, meter));
  std::vector<RawPerm> generators = TRY(quotient_generators(cosets, parent.generators, chain, meter));
  TRY(spend_on_kept_points(meter, record_points));

  const GroupId quotient = TRY(intern(cosets.size(), std::move(generators), meter));
  maps_.register_quotient_projection(subgroup, entry.record.parent, quotient, parent.presentation.id,
                                     groups_[quotient.value].presentation.id);
  // Kept for project_quotient, so that it numbers the cosets as the quotient's generators do. The
  // reference is still good, since nothing here adds to subgroups_.
  entry.cosets = std::move(cosets);
  return quotient;
}

Result<AlgebraMapId> GroupTable::homomorphism_from_generator_images(GroupId source, GroupId target,
                                                                    std::span<const Permutation> images,
                                                                    StepMeter meter) {
  const PermutationGroupSpec* from = TRY(known(source));
  const PermutationGroupSpec* to = TRY(known(target));
  const std::vector<RawPerm> valid = TRY(validated(images, to->degree(), meter));
  // Images are matched to the source's generators by position, so element_table needs exactly one
  // for each.
  if (valid.size() != from->generators.size()) return subgroup_error("generator_image_count");
  TRY(require_members(to->chain, valid, "image_not_in_target", meter));
  TRY(spend_on_products(meter, valid.size(), from->degree()));  // the inverses of the generators
  // The table is complete, and the relations with it, before the map is registered. A failure
  // therefore leaves no map behind.
  ElementTable table = TRY(element_table(*from, to->degree(), valid, meter));
  TRY(spend_on_kept_points(meter, record_points));
  return maps_.register_group_homomorphism(source, target, from->presentation.id, to->presentation.id,
                                           std::move(table));
}

// Groups aren't removed, so each identifier below the count has its group.
const PermutationGroupSpec* GroupTable::permutation_spec(GroupId group) const {
  return group.value < groups_.size() ? &groups_[group.value] : nullptr;
}

// Turns the null into a refusal that TRY can pass on.
Result<const PermutationGroupSpec*> GroupTable::known(GroupId group) const {
  if (const PermutationGroupSpec* spec = permutation_spec(group)) return spec;
  return unknown_group(group);
}

Result<GroupRecord> GroupTable::group_record(GroupId group) const {
  const PermutationGroupSpec* spec = TRY(known(group));
  return GroupRecord{spec->chain.order().clone(), {spec->degree()}, group, spec->presentation.id};
}

Result<GroupPresentationId> GroupTable::presentation_id(GroupId group) const {
  return TRY(known(group))->presentation.id;
}

Result<SubgroupRecord> GroupTable::subgroup_record(SubgroupId subgroup) const {
  if (subgroup.value >= subgroups_.size()) return unknown_subgroup(subgroup);
  return subgroups_[subgroup.value].record;
}

Result<Integer> GroupTable::order(GroupId group) const { return TRY(known(group))->chain.order().clone(); }

// Each group in the table is stored with its chain, so being known is enough.
Result<void> GroupTable::ensure_computable(GroupId group) const {
  if (permutation_spec(group)) return {};
  return unsupported("abstract_descriptor_not_computable", "group_id", group.value);
}

Result<void> GroupTable::validate_permutation(GroupId group, Images images) const {
  return validate_images(images, TRY(known(group))->degree());
}

// The parent is represented by its generators, since a subgroup that conjugation by each of them
// preserves is normal. subgroup_record checks the identifier before it is used as an index.
Result<bool> GroupTable::is_normal_subgroup(SubgroupId subgroup, StepMeter meter) const {
  const SubgroupRecord record = TRY(subgroup_record(subgroup));
  return is_normal(groups_[record.parent.value].generators, groups_[record.group.value].chain, meter);
}

Result<RawPerm> GroupTable::project_quotient(SubgroupId subgroup, const RawPerm& element, StepMeter meter) const {
  const SubgroupRecord record = TRY(subgroup_record(subgroup));
  const BsgsChain &parent = groups_[record.parent.value].chain, &chain = groups_[record.group.value].chain;
  // A permutation from outside the parent could carry a coset to something that isn't one of the
  // parent's cosets.
  TRY(require_members(parent, {&element, 1}, "element_not_in_parent", meter));
  if (const auto& kept = subgroups_[subgroup.value].cosets) return action_on_cosets(*kept, chain, element, meter);
  // Before the quotient is registered the cosets are computed for each call and dropped, as a
  // const method can't keep them.
  const PermutationSet cosets = TRY(coset_representatives(parent, chain, meter));
  return action_on_cosets(cosets, chain, element, meter);
}

// The same refusal covers an identifier that isn't a homomorphism's and an element that isn't in
// its source. The image is copied out of the table.
Result<RawPerm> GroupTable::apply_homomorphism(AlgebraMapId map, Images element) const {
  const std::optional<Images> image = maps_.homomorphism_image(map, element);
  if (!image) return subgroup_error("unknown_preimage");
  return RawPerm{{image->begin(), image->end()}};
}

}  // namespace morvex_engine::algebra
