// Rows of arithmetic, comparison, logic, predicates and the functions of one argument.
#pragma once

#include "morvex-engine/src/execution/execution_host/dispatch.hpp"

namespace morvex_engine {

constexpr void add_arithmetic(Dispatch&) {}

}  // namespace morvex_engine
