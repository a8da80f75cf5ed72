// Rows of applied functions, rules, patterns and algebra.
#pragma once

#include "morvex-engine/src/execution/execution_host/dispatch.hpp"

namespace morvex_engine {

constexpr void add_functions(Dispatch&) {}

}  // namespace morvex_engine
