// The values that a body takes over an iterator: {n}, {i, n}, {i, a, b} or {i, a, b, s}.
#pragma once

#include "morvex-engine/src/execution/execution_host/outcome.hpp"

namespace morvex_engine {

class Session;

// None for an iterator of another shape. The body is evaluated for each value in order.
Maybe<std::vector<TermId>> table_values_session(Session& session, TermId body, TermId iterator);

}  // namespace morvex_engine
