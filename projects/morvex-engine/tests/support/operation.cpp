/*
 * Applies one built-in operator straight on an execution host and writes what comes back. apply
 * reads the call as a term, takes the operator from its head and the operands from its children,
 * and leaves the wording to write_outcome.
 */
#include "operation.hpp"

#include <vector>

#include "morvex-engine/src/execution/execution_host/execution_host.hpp"
#include "term_text.hpp"

namespace morvex_engine {
namespace {

std::string write(ExecutionHost& host, SlotValue slot) {
  // Flags are caught before slot_as_term, so that they stay apart from the terms True and False.
  if (slot.is(SlotValue::Kind::Boolean)) return slot.as_boolean() ? "true" : "false";
  const auto term = host.slot_as_term(slot);
  return term ? write_term(host.session(), *term) : "! " + term.error().to_string();
}

}  // namespace

std::string write_outcome(ExecutionHost& host, const Outcome& outcome) {
  if (!outcome) {
    const auto& details = outcome.error().details();
    const auto reason = details.find("reason");
    return "! " + (reason == details.end() ? outcome.error().to_string() : reason->second.to_string());
  }
  return (outcome->kind() == HostOutcome::Kind::Residual ? "residual " : "") + write(host, outcome->slot());
}

std::string apply(Session& session, std::string_view call) {
  const TermStore& terms = session.terms;
  const TermId term = read_term(session, call);
  std::vector<SlotValue> operands;
  for (TermId operand : terms.children(term)) {
    const auto flag = terms.boolean(operand);
    const auto name = terms.symbol(operand);
    // flag is an optional, so this asks whether the operand is a truth value at all; False goes in
    // as a flag too.
    operands.push_back(flag ? SlotValue::boolean(*flag) : name ? SlotValue::symbol(*name) : SlotValue::term(operand));
  }
  // Declared before the host, so that it outlives it.
  const CompiledRequest request;
  ExecutionHost host(session, request);
  return write_outcome(host, host.apply_semantic(terms.head(term)->semantic()->discriminant(), operands));
}

}  // namespace morvex_engine
