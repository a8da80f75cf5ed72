// MapTable: the maps that a group table or a field table has made. Each table numbers its own, from 0.
//
// A map is stored once; the record of its kind names it by its identifier. Whoever registers a map has proven it.
// Nothing is removed, and a registration that runs out of memory leaves no trace. Lookups give null for "none".
#pragma once

#include <map>
#include <optional>
#include <utility>
#include <vector>

#include "base/src/stable_vector.hpp"
#include "morvex-engine/src/domains/algebra/map.hpp"
#include "morvex-engine/src/domains/algebra/permutation.hpp"

namespace morvex_engine::algebra {

// The graph of a homomorphism: every element of the source with its image.
class ElementTable {
 public:
  // Memory for `expected` entries is taken at once.
  ElementTable(uint32_t source_degree, uint32_t target_degree, size_t expected);

  uint32_t size() const { return elements_.size(); }
  Images element(uint32_t entry) const { return elements_[entry]; }
  Images image(uint32_t entry) const { return Images(images_).subspan(size_t{entry} * target_degree_, target_degree_); }
  std::optional<Images> image_of(Images element) const;
  // For an element that has no entry yet.
  void add(Images element, Images image);

  bool operator==(const ElementTable&) const = default;  // entry by entry

 private:
  PermutationSet elements_;
  uint32_t target_degree_;
  std::vector<uint32_t> images_;
};

struct GroupHomomorphismRecord {
  AlgebraMapId id;
  ElementTable images;
  GroupPresentationId source_presentation, target_presentation;
  GroupId source, target;
};

struct SubgroupInclusionRecord {
  AlgebraMapId id;
  SubgroupId subgroup;
  GroupPresentationId subgroup_presentation, parent_presentation;
  GroupId parent, subgroup_group;
};

struct QuotientProjectionRecord {
  AlgebraMapId id;
  SubgroupId subgroup;
  GroupPresentationId parent_presentation, quotient_presentation;
  GroupId parent, quotient;
};

struct FieldAutomorphismRecord {
  AlgebraMapId id;
  ExtensionId extension;
  FieldId field;
  uint32_t power;  // of the Frobenius map x → x^p
};

struct FieldEmbeddingRecord {
  AlgebraMapId id;
  FieldPresentationId source_presentation, target_presentation;
};

class MapTable {
 public:
  // A new map each time.
  AlgebraMapId register_group_homomorphism(GroupId source, GroupId target, GroupPresentationId source_presentation,
                                           GroupPresentationId target_presentation, ElementTable images);
  // These two make one map for each subgroup.
  AlgebraMapId register_subgroup_inclusion(SubgroupId subgroup, GroupId subgroup_group, GroupId parent,
                                           GroupPresentationId subgroup_presentation,
                                           GroupPresentationId parent_presentation);
  AlgebraMapId register_quotient_projection(SubgroupId subgroup, GroupId parent, GroupId quotient,
                                            GroupPresentationId parent_presentation,
                                            GroupPresentationId quotient_presentation);
  // One for each extension and power. The newest is also the embedding of the field into itself.
  AutomorphismId register_frobenius_automorphism(ExtensionId extension, FieldId field, FieldPresentationId presentation,
                                                 uint32_t power);

  size_t size() const { return maps_.size(); }
  const AlgebraMap* map(AlgebraMapId id) const;
  const GroupHomomorphismRecord* homomorphism(AlgebraMapId id) const;
  const SubgroupInclusionRecord* inclusion(SubgroupId subgroup) const;
  const QuotientProjectionRecord* projection(SubgroupId subgroup) const;
  const FieldAutomorphismRecord* automorphism(AutomorphismId id) const;
  const FieldEmbeddingRecord* embedding(FieldId source, FieldId target) const;

  std::optional<GroupId> quotient_group(SubgroupId subgroup) const;
  std::optional<GroupId> homomorphism_target(AlgebraMapId id) const;
  std::optional<Images> homomorphism_image(AlgebraMapId id, Images element) const;
  // Both are homomorphisms of this table, with the same source, target and element table.
  bool same_homomorphism(AlgebraMapId first, AlgebraMapId second) const;

 private:
  // The map that gets the next identifier; pushing it can't fail.
  AlgebraMap next_map(MapKind kind, AlgebraObject source, AlgebraObject target);

  StableVector<AlgebraMap> maps_;
  StableVector<FieldAutomorphismRecord> automorphisms_;
  std::map<std::pair<ExtensionId, uint32_t>, AutomorphismId> frobenius_powers_;
  std::map<std::pair<FieldId, FieldId>, FieldEmbeddingRecord> embeddings_;
  std::map<AlgebraMapId, GroupHomomorphismRecord> homomorphisms_;
  std::map<SubgroupId, SubgroupInclusionRecord> inclusions_;
  std::map<SubgroupId, QuotientProjectionRecord> projections_;
};

}  // namespace morvex_engine::algebra
