/*
 * Runs a compiled request on the session's register machine and turns the register it ends in into
 * a stored result. A RunScope has to be open first: it provides control and budget, and it counts
 * the nesting that tells the outermost run from those inside. Execution maps each way the machine
 * can stop to an answer or a diagnostic; materializing then makes a record with a term and a value
 * of the answer. Doubt gathers in the session across nested runs until the outermost one reads it.
 */
#include "morvex-engine/src/execution/vm.hpp"

#include "base/src/scope_guard.hpp"
#include "base/src/stack_guard.hpp"
#include "morvex-engine/src/diagnostics.hpp"
#include "morvex-engine/src/prices.hpp"
#include "morvex-engine/src/runtime/limits.hpp"
#include "morvex-engine/src/runtime/session.hpp"
#include "morvex-engine/src/terms/conversions.hpp"
#include "morvex-ir/src/build/builder.hpp"
#include "morvex-vm/src/host.hpp"
#include "morvex-vm/src/lease.hpp"

namespace morvex_engine {

using morvex_vm::SlotValue;
using morvex_vm::VmOutcome;

// A machine keeps its registers for the next run, unless one long list needed very many.
constexpr size_t kept_registers = 1 << 16;

RunScope::RunScope(Session& session, Budget budget)
    : session_(session),
      frames_(session.frames.depth()),
      owns_control_(!session.control),
      outer_budget_(session.terms.running_budget) {
  if (owns_control_) {
    session.control = SharedExecutionControl::new_root();
    if (budget == Budget::Unlimited) session.control->budget->reset();
  }
  session.terms.running_budget = session.control->budget.get();
  // A run inside must not clear the doubt, or it would wipe out what was raised before it.
  if (session.open_requests == 0) session.doubt = Doubt::None;
  ++session.open_requests;
}

RunScope::~RunScope() {
  --session_.open_requests;
  // The store lets go of the budget before the control that holds it may be destroyed.
  session_.terms.running_budget = outer_budget_;
  if (owns_control_) session_.control.reset();
  session_.frames.close_to(frames_);
}

// The constructor has counted this run already, so with a limit of N the Nth open request still
// passes. After a refusal the destructor takes the count back as usual.
bool RunScope::admitted() const { return session_.open_requests <= max_open_requests && !StackGuard::low(); }

morvex_vm::VmConfig vm_config_from_session(const Session& session) {
  const morvex_gc::GcController& heap = session.heap->controller();
  // Suppressing outranks deferring, and either outranks the heap's own mode.
  const uint8_t policy = heap.suppress_count != 0 ? 2 : heap.defer_count != 0 ? 1 : heap.mode;
  return {session.control->budget.get(), session.control->cancel.get(), policy};
}

Result<RunAnswer> execute_verified_cfg_on_vm(Session& session, const CompiledRequest& request,
                                             std::span<const morvex_vm::VmConstant> constants) {
  // The constants of a program can be term ids, which mean something only in the store it was
  // compiled for. A program of another store has to pass check_ref first.
  if (request.store != session.terms.id()) {
    TRY(session.terms.check_ref({request.store, TermId(), session.terms.generation()}));
  }
  if (!spend(session, place_steps(request.program.slot_count))) return budget_exceeded();
  const std::unique_ptr<morvex_vm::VmHost> host = session.make_host(session, request);
  morvex_vm::ExecutionLease lease(session.heap);
  morvex_vm::VmContext context{.lease = &lease};
  morvex_vm::Interpreter& machine = session.machine();
  // Runs on every way out, after the answer has been copied from its register, and before the
  // lease ends, because it is declared later.
  const OnExit shrink([&] {
    if (machine.slots.capacity() > kept_registers) machine.slots = std::vector<SlotValue>();
  });
  // Shows further down whether this run made any term: if the size goes from 500 to 501, term 500
  // is the one whose depth is looked at.
  const uint32_t old_terms = session.terms.size();
  const VmOutcome outcome = TRY(morvex_vm::VmExecutor::execute_tested(machine, request.program, constants,
                                                                      vm_config_from_session(session), *host, context));
  switch (outcome.kind()) {
    case VmOutcome::Kind::Completed:
      break;
    case VmOutcome::Kind::Rejected:
      return run_diagnostic("rejected");
    case VmOutcome::Kind::Suspended:
      return run_diagnostic("suspended");
    case VmOutcome::Kind::Cancelled:
      return run_diagnostic("cancelled");
    case VmOutcome::Kind::BudgetExceeded: {
      // The store ends a run that makes too deep a term by taking its steps away.
      const uint32_t terms = session.terms.size();
      const bool is_deep = terms > old_terms && session.terms.depth(TermId(terms - 1)) > max_form_levels;
      return is_deep ? too_deep() : budget_exceeded();
    }
    case VmOutcome::Kind::Faulted:
      return outcome.diagnostic();
  }
  // The register named by the machine goes first, because a program with several returns records
  // only one of them as its result slot.
  const uint32_t slot = machine.return_slot.value_or(request.result_slot);
  if (slot >= machine.slots.size() || !machine.slots[slot].defined()) return run_diagnostic("result_slot_empty");
  const SlotValue value = machine.slots[slot];
  // Whoever prints or copies a result relies on its depth.
  if (value.is(SlotValue::Kind::Term) && session.terms.depth(value.as_term()) > max_form_levels) return too_deep();
  if (machine.residual) session.raise_doubt(Doubt::Residual);
  return RunAnswer{value, machine.residual};
}

namespace {

// Residual is the only doubt that makes the status unknown and the coverage partial; any other
// doubt makes the answer approximate.
ResultRecord record_with(ResultLabel label, Doubt doubt) {
  if (doubt == Doubt::Residual) return ResultRecord(label, ResultStatus::Unknown, ResultCoverage::Partial);
  return ResultRecord(label, doubt == Doubt::None ? ResultStatus::Exact : ResultStatus::Approximate);
}

}  // namespace

Result<ResultId> materialize_verified_vm_outcome(Session& session, RunAnswer answer, ResultLabel label) {
  using Kind = SlotValue::Kind;
  const auto refuse = [](std::string_view reason) {
    return Diagnostic(DiagnosticCode::UnsupportedOperation)
        .detail("component", "materialize_verified_vm_outcome")
        .detail("reason", reason);
  };
  morvex_ir::TermBuilder terms(session.terms);
  const Doubt doubt = session.open_requests == 1 ? session.doubt : answer.residual ? Doubt::Residual : Doubt::None;
  ResultRecord record = record_with(label, doubt);
  TermId term;
  switch (answer.value.kind()) {
    case Kind::Empty:
      return refuse("vm_unexpected_slot_kind");
    case Kind::Result: {
      // How sure the answer of a domain is, the domain has said. A run inside knew only its own doubt.
      const ResultRecord* inner = session.results.get(answer.value.as_result());
      const bool lacks_doubt =
          session.open_requests == 1 && doubt != Doubt::None && inner->label == ResultLabel::Machine;
      // The same id goes back unless the outermost run has a doubt and the stored record is a
      // Machine one. Then a new record takes over its term and value, with the doubt added.
      if (!lacks_doubt) return answer.value.as_result();
      term = *inner->symbolic();
      record.set_value(*inner->value());
      break;
    }
    case Kind::Boolean:
      term = terms.boolean(answer.value.as_boolean());
      break;
    case Kind::Symbol:
      term = terms.symbol_id(answer.value.as_symbol());
      break;
    case Kind::Scope:
    case Kind::Unit:
      term = terms.null();
      break;
    case Kind::Term:
      term = answer.value.as_term();
      if (!session.terms.contains(term)) return refuse("vm_term_out_of_range");
      break;
    case Kind::Value:
      term = TRY(symbolic_term_from_value_id(session, answer.value.as_value()));
      record.set_value(answer.value.as_value());
      break;
  }
  record.set_symbolic(term);
  // Only the Value and Result cases have set a value by now; for the rest the term itself is
  // stored as the value.
  if (!record.value()) record.set_value(session.values.insert(term));
  return session.results.insert(std::move(record));
}

}  // namespace morvex_engine
