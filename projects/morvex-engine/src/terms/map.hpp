// Functions applied to the items of lists.
#pragma once

#include "morvex-engine/src/terms/outcome.hpp"

namespace morvex_engine {

class Session;

// Refuses what can't be called with one argument.
Result<TermId> map_apply_one(Session& session, TermId function, TermId argument);
// Applies the function to the items of every list, innermost lists first, and at last to the whole.
Result<TermId> map_all_recursive(Session& session, TermId function, TermId term);

}  // namespace morvex_engine
