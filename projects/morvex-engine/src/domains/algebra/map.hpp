// AlgebraMap: a map between two groups or two fields that keeps their structure, with the proof that it does.
#pragma once

#include <cstdint>
#include <variant>

#include "morvex-engine/src/domains/algebra/presentation.hpp"
#include "morvex-engine/src/domains/algebra/property.hpp"

namespace morvex_engine::algebra {

enum class MapKind : uint8_t { FieldAutomorphism, GroupHomomorphism, QuotientProjection, SubgroupInclusion };
enum class MapCheck : uint8_t { GeneratorRelations = 1, DegreeCheck = 2 };

using AlgebraObject = std::variant<FieldId, GroupId>;

struct AlgebraMap {
  PropertyState<std::monostate> proof;
  MapCheck check;  // what stands behind the proof
  AlgebraObject source, target;
  AlgebraMapId id;
  MapKind kind;

  Result<void> require_proven() const;
  bool operator==(const AlgebraMap&) const = default;
};

}  // namespace morvex_engine::algebra
