// The names that a term or a request takes from outside, and what it does with them.
#pragma once

#include <functional>
#include <vector>

#include "morvex-engine/src/names.hpp"
#include "morvex-engine/src/runtime/embedded.hpp"

namespace morvex_engine {
class Session;
}

namespace morvex_engine::execution::compiler {

// Calls back at each place where a name is free in the term, embedded requests included. True: one of them gives a
// function a rule.
bool for_free_names(const Session& session, TermId term, const std::function<void(SymbolId, NameUse)>& see);

struct FreeNames {
  std::vector<FreeName> names;  // each once, in order of their first places
  // The request, or one embedded in it, gives a function a rule. One that it declares itself counts only if the rule
  // changes something outside.
  bool defines = false;
};
// What a request declares or counts with isn't free in it. Refused only when requests are nested too deeply.
Result<FreeNames> free_names(const Session& session, const MorvexRequest& request);

}  // namespace morvex_engine::execution::compiler
