// How an operation works on its operands as terms, once they were no matrices for it.
#pragma once

#include "morvex-engine/src/execution/execution_host/execution_host.hpp"
#include "morvex-engine/src/runtime/session.hpp"

namespace morvex_engine {

// `compute` takes the session and the operands and gives a Maybe<TermId>. None: the operation stays as it was asked.
template <class F>
Outcome on_terms(ExecutionHost& host, SemanticOperator operation, Args slots, F&& compute) {
  Session& session = host.session();
  const std::vector<TermId> operands = TRY(host.slots_as_terms(slots));
  const std::optional<TermId> result = TRY(compute(session, Terms(operands)));
  return answer(result ? *result : push_semantic(session, operation, operands));
}

}  // namespace morvex_engine
