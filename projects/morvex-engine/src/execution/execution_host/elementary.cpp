// The sixteen elementary functions. What has no value stays as it was asked and marks the run.
#include "morvex-engine/src/terms/elementary.hpp"

#include "morvex-engine/src/execution/execution_host/dispatch_arithmetic.hpp"
#include "morvex-engine/src/execution/execution_host/execution_host.hpp"
#include "morvex-engine/src/runtime/session.hpp"

namespace morvex_engine {

Outcome apply_special_unary(ExecutionHost& host, SemanticOperator operation, Args slots) {
  Session& session = host.session();
  const std::vector<TermId> operands = TRY(host.slots_as_terms(slots));
  const auto value =
      operands.size() == 1 ? elementary_value(session, *operation.elementary(), operands[0]) : std::nullopt;
  const TermId term = value ? *value : push_semantic(session, operation, operands);
  // The root of Pi is a right answer, but an open one.
  if (!value || session.terms.is_application(term, SemanticOperator::Sqrt)) {
    return HostOutcome::residual(SlotValue::term(term));
  }
  return answer(term);
}

}  // namespace morvex_engine
