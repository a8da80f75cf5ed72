// The session's extension heads: every head name that is no built-in operator, user functions included.
#pragma once

#include <optional>
#include <string_view>

#include "morvex-ir/src/name_table.hpp"
#include "morvex-ir/src/operator/semantic.hpp"

namespace morvex_ir {

class ExtensionRegistry : NameTable<ExtensionOperatorId> {
 public:
  using NameTable::find;
  using NameTable::intern;
  using NameTable::size;

  // None for a built-in operator and for a private head.
  std::optional<std::string_view> name(ApplicationHead head) const {
    const auto id = head.extension();
    if (!id || !contains(*id)) return std::nullopt;
    return NameTable::name(*id);
  }
};

}  // namespace morvex_ir
