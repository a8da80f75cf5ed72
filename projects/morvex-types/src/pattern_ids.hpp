// Identifiers of the definition layer's dispatch tables and of compiled rewrite rules.
#pragma once

#include "morvex-types/src/ids.hpp"

namespace morvex_types {

MORVEX_ID(DispatchTableId);
MORVEX_ID(CompiledRuleId);

}  // namespace morvex_types
