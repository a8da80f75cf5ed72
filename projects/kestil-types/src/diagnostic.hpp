// The plotting library's record of a failure: a code, a message for people, and facts in the order they were
// attached. The first check that fails makes it, and everybody above passes it on as it stands:
//
//   return std::unexpected(Diagnostic(ErrorCode::EmptyData, "列 `x` 为空").with_param("column", "x"));
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <expected>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "base/src/try.hpp"

namespace kestil_types {

enum class ErrorCode : std::uint8_t {
  EmptyData,             // nothing to work on
  UnknownColumn,         // a column, node or parent that isn't there
  ColumnLengthMismatch,  // lengths that must agree and don't
  MissingMapping,        // a geometry lacks a channel
  InvalidLayer,          // a plot without layers
  UnsupportedSpec,       // a valid request that the library doesn't draw
  ValidationFailed,      // content that can't be right
  RenderFailed,          // a scene that can't be drawn
  UnsupportedTarget,     // a renderer was given another's target
};

constexpr std::string_view as_str(ErrorCode code) {
  constexpr std::array<std::string_view, 9> names = {
      "kestil_empty_data",        "kestil_unknown_column", "kestil_column_length_mismatch",
      "kestil_missing_mapping",   "kestil_invalid_layer",  "kestil_unsupported_spec",
      "kestil_validation_failed", "kestil_render_failed",  "kestil_unsupported_target",
  };
  return names[static_cast<std::size_t>(code)];
}

struct [[nodiscard]] Diagnostic {
  ErrorCode code;
  std::string message;
  std::vector<std::pair<std::string, std::string>> params;  // a key may come twice

  Diagnostic(ErrorCode code, std::string message) : code(code), message(std::move(message)) {}

  Diagnostic with_param(std::string key, std::string value) && {
    params.emplace_back(std::move(key), std::move(value));
    return std::move(*this);
  }
  bool operator==(const Diagnostic&) const = default;
};

template <class T>
using Result = std::expected<T, Diagnostic>;

}  // namespace kestil_types
