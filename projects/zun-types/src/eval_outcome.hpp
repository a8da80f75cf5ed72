// The answer of one evaluation: how far it got, and where its result is kept.
#pragma once

#include <string>

#include "morvex-types/src/ids.hpp"

namespace zun_types {

struct EvalOutcome {
  std::string status, coverage;
  morvex_types::ResultId result;

  bool operator==(const EvalOutcome&) const = default;
};

}  // namespace zun_types
