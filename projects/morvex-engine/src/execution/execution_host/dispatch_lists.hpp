// Rows of lists, matrices and what sums them up.
#pragma once

#include "morvex-engine/src/execution/execution_host/dispatch.hpp"

namespace morvex_engine {

constexpr void add_lists(Dispatch&) {}

}  // namespace morvex_engine
