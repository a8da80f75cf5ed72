#include "morvex-ir/src/context.hpp"

#include <string>

namespace morvex_ir {

SymbolId TermContext::fresh_symbol(std::string_view name) {
  std::string fresh;
  do {
    fresh = std::string(name) + "$" + std::to_string(++fresh_names);
  } while (terms.symbols.find(fresh));
  return terms.symbols.intern(fresh);
}

}  // namespace morvex_ir
