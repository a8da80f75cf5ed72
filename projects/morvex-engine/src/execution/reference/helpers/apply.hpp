// Applying functions that are terms.
#pragma once

#include "morvex-engine/src/execution/execution_host/outcome.hpp"

namespace morvex_engine {

class Session;

// Calls a pure function, or an operator f[] with one argument, and evaluates the call. None for any other term and for
// a wrong number of arguments.
Maybe<TermId> try_apply_callable(Session& session, TermId function, Terms arguments);

}  // namespace morvex_engine
