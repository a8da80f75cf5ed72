// A failure as the host shows it.
#pragma once

#include <expected>
#include <optional>
#include <string>
#include <utility>

#include "morvex-types/src/diagnostic.hpp"

namespace zun_types {

struct ZunError {
  std::string message;
  std::optional<std::string> code;  // failures of a parser have none

  static ZunError from_diagnostic(morvex_types::Diagnostic diagnostic);
  bool operator==(const ZunError&) const = default;
};

// A failure of the host's own, which has no code.
inline std::unexpected<ZunError> refusal(std::string text) { return std::unexpected(ZunError{std::move(text), {}}); }

}  // namespace zun_types
