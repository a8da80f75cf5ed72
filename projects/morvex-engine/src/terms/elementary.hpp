// The sixteen elementary functions: exact values where there are some, machine numbers for five of them.
#pragma once

#include <optional>

#include "morvex-engine/src/runtime/values/arena.hpp"

namespace morvex_engine {

class Session;

// None: the application stays as it was asked.
std::optional<TermId> elementary_value(Session& session, ElementaryFunction function, TermId operand);

}  // namespace morvex_engine
