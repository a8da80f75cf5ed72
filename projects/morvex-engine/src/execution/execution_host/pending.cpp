// Stands in for what isn't built yet. Whoever writes a function takes it out.
#include "morvex-engine/src/execution/execution_host/execution_host.hpp"
#include "morvex-engine/src/execution/reference/helpers/apply.hpp"
#include "morvex-engine/src/runtime/session.hpp"

namespace morvex_engine {

namespace {
Diagnostic not_built(const char* function) { return host_diagnostic("not_built").detail("function", function); }
}  // namespace

Maybe<TermId> try_apply_callable(Session&, TermId, Terms) { return not_built("try_apply_callable"); }
Outcome ExecutionHost::apply_index(uint32_t, SlotValue) { return not_built("apply_index"); }
Outcome ExecutionHost::apply_store_index(uint32_t, SlotValue, SlotValue) { return not_built("apply_store_index"); }

}  // namespace morvex_engine
