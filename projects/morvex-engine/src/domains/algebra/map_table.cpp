/*
 * Files maps between groups or fields, each as an AlgebraMap in maps_ and as a record of its kind,
 * under the key by which it is looked up. A register method takes a draft from next_map, files the
 * record and pushes the draft last. The draft's identifier is the current size of maps_, so it has
 * to be pushed before another is drawn. ElementTable holds a homomorphism element by element.
 */
#include "morvex-engine/src/domains/algebra/map_table.hpp"

#include <cassert>

namespace morvex_engine::algebra {
namespace {

// Null when the key is missing. A std::map keeps its entries in place, so the pointer outlives
// later insertions, but not the erasure of its own entry.
template <class Key, class Record>
const Record* record_of(const std::map<Key, Record>& records, const Key& key) {
  const auto found = records.find(key);
  return found == records.end() ? nullptr : &found->second;
}

}  // namespace

// The images lie end to end in one vector, each target_degree numbers long.
ElementTable::ElementTable(uint32_t source_degree, uint32_t target_degree, size_t expected)
    : elements_(source_degree, expected), target_degree_(target_degree) {
  images_.reserve(expected * target_degree);
}

// The number that elements_ gives an element is also the number of its image.
std::optional<Images> ElementTable::image_of(Images element) const {
  if (const auto entry = elements_.find(element)) return image(*entry);
  return std::nullopt;
}

// Both lists grow by one entry together, which keeps their numbers in step. element_table looks an
// element up first, so none is added twice.
void ElementTable::add(Images element, Images image) {
  assert(image.size() == target_degree_);
  elements_.add(element);
  images_.insert(images_.end(), image.begin(), image.end());
}

// Only drafts the map: nothing is stored until the caller pushes it. Room is made now, before the
// caller files a record that names the new identifier.
AlgebraMap MapTable::next_map(MapKind kind, AlgebraObject source, AlgebraObject target) {
  maps_.make_room();
  // An inclusion sends each permutation to itself, so equal degrees stand behind it. The other
  // kinds cite the relations of the generators, and the text and the MapCheck are chosen by the
  // same flag.
  const bool by_degree = kind == MapKind::SubgroupInclusion;
  return {{PropertyState<std::monostate>::Proven{{by_degree ? "degree_check" : "generator_relations"}, {}}},
          by_degree ? MapCheck::DegreeCheck : MapCheck::GeneratorRelations,
          source,
          target,
          AlgebraMapId(static_cast<uint32_t>(maps_.size())),
          kind};
}

// No earlier map is looked for, so equal images registered twice get two identifiers, which
// same_homomorphism can compare.
AlgebraMapId MapTable::register_group_homomorphism(GroupId source, GroupId target,
                                                   GroupPresentationId source_presentation,
                                                   GroupPresentationId target_presentation, ElementTable images) {
  AlgebraMap made = next_map(MapKind::GroupHomomorphism, source, target);
  homomorphisms_.insert(
      {made.id, {made.id, std::move(images), source_presentation, target_presentation, source, target}});
  return maps_.push_back(std::move(made)).id;
}

AlgebraMapId MapTable::register_subgroup_inclusion(SubgroupId subgroup, GroupId subgroup_group, GroupId parent,
                                                   GroupPresentationId subgroup_presentation,
                                                   GroupPresentationId parent_presentation) {
  // A subgroup has one inclusion, and a repeated call returns it whatever the other arguments are.
  if (const auto* known = inclusion(subgroup)) return known->id;
  AlgebraMap made = next_map(MapKind::SubgroupInclusion, subgroup_group, parent);
  inclusions_.insert(
      {subgroup, {made.id, subgroup, subgroup_presentation, parent_presentation, parent, subgroup_group}});
  return maps_.push_back(std::move(made)).id;
}

AlgebraMapId MapTable::register_quotient_projection(SubgroupId subgroup, GroupId parent, GroupId quotient,
                                                    GroupPresentationId parent_presentation,
                                                    GroupPresentationId quotient_presentation) {
  if (const auto* known = projection(subgroup)) return known->id;
  AlgebraMap made = next_map(MapKind::QuotientProjection, parent, quotient);
  // Filing this record is what makes quotient_group answer for the subgroup from now on.
  projections_.insert({subgroup, {made.id, subgroup, parent_presentation, quotient_presentation, parent, quotient}});
  return maps_.push_back(std::move(made)).id;
}

AutomorphismId MapTable::register_frobenius_automorphism(ExtensionId extension, FieldId field,
                                                         FieldPresentationId presentation, uint32_t power) {
  // The power is taken as it stands and not reduced by the degree, so for degree 3 the powers 0
  // and 3 would be filed apart.
  if (const auto* known = record_of(frobenius_powers_, {extension, power})) return *known;
  AlgebraMap made = next_map(MapKind::FieldAutomorphism, field, field);
  const AutomorphismId id(static_cast<uint32_t>(automorphisms_.size()));
  automorphisms_.make_room();
  // Of the two entries that need memory one is made aside, so that both are filed or none.
  decltype(embeddings_) embedding{{{field, field}, {made.id, presentation, presentation}}};
  // The last step that needs memory for an entry. If it fails, nothing has been filed yet.
  frobenius_powers_.insert({{extension, power}, id});
  // merge skips a key that is already present, so the old entry has to go first. After the powers
  // 0, 1 and 2 the embedding of the field in itself names the map of power 2.
  embeddings_.erase({field, field});
  embeddings_.merge(embedding);
  // Its index must equal the `id` already filed under the power.
  automorphisms_.push_back({made.id, extension, field, power});
  maps_.push_back(std::move(made));
  return id;
}

const AlgebraMap* MapTable::map(AlgebraMapId id) const { return id.value < maps_.size() ? &maps_[id.value] : nullptr; }

// Null also for a map of another kind, since homomorphisms alone are filed here.
const GroupHomomorphismRecord* MapTable::homomorphism(AlgebraMapId id) const { return record_of(homomorphisms_, id); }

const SubgroupInclusionRecord* MapTable::inclusion(SubgroupId subgroup) const {
  return record_of(inclusions_, subgroup);
}

const QuotientProjectionRecord* MapTable::projection(SubgroupId subgroup) const {
  return record_of(projections_, subgroup);
}

const FieldAutomorphismRecord* MapTable::automorphism(AutomorphismId id) const {
  return id.value < automorphisms_.size() ? &automorphisms_[id.value] : nullptr;
}

const FieldEmbeddingRecord* MapTable::embedding(FieldId source, FieldId target) const {
  return record_of(embeddings_, {source, target});
}

std::optional<GroupId> MapTable::quotient_group(SubgroupId subgroup) const {
  const auto* record = projection(subgroup);
  return record ? std::optional(record->quotient) : std::nullopt;
}

std::optional<GroupId> MapTable::homomorphism_target(AlgebraMapId id) const {
  const auto* record = homomorphism(id);
  return record ? std::optional(record->target) : std::nullopt;
}

// Empty both when the identifier has no homomorphism and when the element isn't in its source.
std::optional<Images> MapTable::homomorphism_image(AlgebraMapId id, Images element) const {
  const auto* record = homomorphism(id);
  return record ? record->images.image_of(element) : std::nullopt;
}

// Source and target are compared as well, because the same table can serve two targets, such as a
// group and a larger one that contains it. Two unknown identifiers aren't the same homomorphism,
// even when they are equal.
bool MapTable::same_homomorphism(AlgebraMapId first, AlgebraMapId second) const {
  const auto *a = homomorphism(first), *b = homomorphism(second);
  return a && b && a->source == b->source && a->target == b->target && a->images == b->images;
}

}  // namespace morvex_engine::algebra
