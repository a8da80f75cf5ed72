/*
 * Compiles a term into a request that the plan shares and never changes, then runs it on the VM
 * with the given names bound in a newly opened frame.
 */
#include "morvex-engine/src/execution/parameterized.hpp"

#include "morvex-engine/src/diagnostics.hpp"
#include "morvex-engine/src/execution/compiler.hpp"
#include "morvex-engine/src/execution/vm.hpp"
#include "morvex-engine/src/runtime/session.hpp"

namespace morvex_engine {

Result<ParameterizedTermPlan> ParameterizedTermPlan::compile(Session& session, TermId term) {
  return ParameterizedTermPlan(TRY(compile_term(session, term)));
}

Result<ResultId> ParameterizedTermPlan::execute_with_locals(Session& session, std::span<const Local> locals) const {
  const RunScope scope(session, RunScope::Budget::Unlimited);
  // Tested before a frame is opened, so a refused run declares nothing.
  if (!scope.admitted()) return too_deep();
  session.frames.open();
  for (const auto& [name, term] : locals) session.frames.declare(name, LocalBinding::of(term));
  // The constants are those of the compiled program; only the locals differ between runs.
  const RunAnswer answer = TRY(execute_verified_cfg_on_vm(session, *request_, request_->program.constants));
  return materialize_verified_vm_outcome(session, answer, ResultLabel::Parameterized);
}

}  // namespace morvex_engine
