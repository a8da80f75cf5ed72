// How list operations work on their operands as terms, once they were no matrices for them.
#pragma once

#include <cstdint>
#include <vector>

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

// The items of a list, but not the arguments of an application. One step for each pays for looking at them.
Maybe<Terms> list_items(Session& session, TermId list);
// The same as integers; none as soon as one isn't an integer of 64 bits.
Maybe<std::vector<int64_t>> integer_items(Session& session, TermId list);

}  // namespace morvex_engine
