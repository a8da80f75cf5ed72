// Built-in operators and the names they are typed and printed with. The two directions aren't inverse: "SameQ" is
// typed, "Identical" is printed.
#pragma once

#include <optional>
#include <string_view>

#include "morvex-ir/src/operator/semantic.hpp"

namespace zun_dialect_mathematica {

std::optional<morvex_ir::SemanticOperator> surface_to_semantic(std::string_view name);
std::string_view semantic_to_surface(morvex_ir::SemanticOperator semantic);

}  // namespace zun_dialect_mathematica
