// A failure as the host shows it.
#pragma once

#include <optional>
#include <string>

#include "morvex-types/src/diagnostic.hpp"

namespace zun_types {

struct ZunError {
  std::string message;
  std::optional<std::string> code;  // failures of a parser have none

  static ZunError from_diagnostic(morvex_types::Diagnostic diagnostic);
  bool operator==(const ZunError&) const = default;
};

}  // namespace zun_types
