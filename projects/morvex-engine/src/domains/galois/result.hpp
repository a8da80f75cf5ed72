// What the Galois provider answers: yes or no, or a group.
#pragma once

#include <cstdint>
#include <optional>
#include <variant>

#include "morvex-engine/src/names.hpp"

namespace morvex_engine::galois {

struct GaloisComputation {  // how a Galois group is given: as one of the group table
  morvex_types::GroupId group;
  bool operator==(const GaloisComputation&) const = default;
};

struct GaloisGroup {
  std::optional<morvex_types::ExtensionId> extension;
  GaloisComputation group;
  uint32_t label;  // that of the extension
  bool operator==(const GaloisGroup&) const = default;
};

using GaloisValue = std::variant<bool, GaloisGroup>;

struct GaloisResult : Result<GaloisValue> {
  using Result::Result;
};

}  // namespace morvex_engine::galois
