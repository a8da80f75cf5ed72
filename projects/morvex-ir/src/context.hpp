// What terms need to be made and read. A session is one; tests and tools can do with this alone.
#pragma once

#include <cstdint>
#include <string_view>

#include "morvex-ir/src/operator.hpp"
#include "morvex-ir/src/store.hpp"

namespace morvex_ir {

struct TermContext {
  TermStore terms;
  ExtensionRegistry extensions;
  uint64_t fresh_names = 0;

  // A symbol that nobody has used: the name, "$" and the next number ("x$1").
  SymbolId fresh_symbol(std::string_view name);
};

}  // namespace morvex_ir
