#include "morvex-ir/src/context.hpp"

#include <string>

namespace morvex_ir {

SymbolId TermContext::fresh_symbol(std::string_view name) {
  // A fresh name of a fresh name is no longer than that one.
  const size_t number = name.find_last_not_of("0123456789");
  if (number != name.npos && number > 0 && number + 1 < name.size() && name[number] == '$')
    name = name.substr(0, number);
  const std::string base(name);
  std::string fresh;
  do {
    fresh = base + "$" + std::to_string(++fresh_names);
  } while (terms.symbols.find(fresh));
  return terms.symbols.intern(fresh);
}

}  // namespace morvex_ir
