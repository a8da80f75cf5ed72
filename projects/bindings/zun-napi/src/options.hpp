// The options of everything that evaluates.
#pragma once

#include <optional>
#include <string>

#include "bindings/zun-napi/src/session_front.hpp"

namespace zun_napi {

struct EvaluateOptions {
  std::optional<std::string> strategy;  // "none" or "simplify"
};

session::Outcome<bool> asks_to_simplify(const EvaluateOptions& options);

}  // namespace zun_napi
