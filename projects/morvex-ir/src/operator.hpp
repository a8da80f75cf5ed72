// The session's extension heads: every head name that is no built-in operator, user functions included.
#pragma once

#include "morvex-ir/src/name_table.hpp"
#include "morvex-ir/src/operator/semantic.hpp"

namespace morvex_ir {

using ExtensionRegistry = NameTable<ExtensionOperatorId>;

}  // namespace morvex_ir
