// The session's symbols. A symbol term carries the id, never the text.
#pragma once

#include "morvex-ir/src/name_table.hpp"
#include "morvex-types/src/ids.hpp"

namespace morvex_ir {

using morvex_types::SymbolId;
using SymbolTable = NameTable<SymbolId>;

}  // namespace morvex_ir
