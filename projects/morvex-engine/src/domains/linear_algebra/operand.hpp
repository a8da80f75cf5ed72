// MatrixOperand: a matrix named in a request, by its reference or by a name that is bound to one.
#pragma once

#include <functional>
#include <optional>
#include <variant>

#include "morvex-engine/src/domains/linear_algebra/object_ref.hpp"
#include "morvex-engine/src/names.hpp"

namespace morvex_engine::linear_algebra {

// The matrix that a name is bound to.
using MatrixLookup = std::function<std::optional<MatrixRef>(SymbolId)>;

struct MatrixOperand {
  std::variant<MatrixRef, SymbolId> value;

  MatrixOperand(MatrixRef ref = {}) : value(ref) {}
  MatrixOperand(SymbolId name) : value(name) {}
  bool operator==(const MatrixOperand&) const = default;

  // A reference that `lookup` gives is returned untested.
  Result<MatrixRef> resolve_ref(const MatrixObjectStore& store, const MatrixLookup& lookup) const;
  Result<MatrixValue> resolve_value(const MatrixObjectStore& store, const MatrixLookup& lookup) const;
};

}  // namespace morvex_engine::linear_algebra
