/*
 * Lets a caller insist on a map whose proof state is Proven, and otherwise refuses with the map's
 * identifier.
 */
#include "morvex-engine/src/domains/algebra/map.hpp"

#include <string>

namespace morvex_engine::algebra {

Result<void> AlgebraMap::require_proven() const {
  if (std::holds_alternative<PropertyState<std::monostate>::Proven>(proof.value)) return {};
  return Diagnostic(DiagnosticCode::UnsupportedOperation)
      .detail("domain", "algebra")
      .detail("operation", "map_not_proven")
      .detail("map_id", std::to_string(id.value));
}

}  // namespace morvex_engine::algebra
