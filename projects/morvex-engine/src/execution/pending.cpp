// Stands in for what isn't built yet: everything here refuses. Whoever writes a function takes it out.
#include "morvex-engine/src/domains/linear_algebra/value.hpp"
#include "morvex-engine/src/execution/reference/helpers/terms.hpp"
#include "morvex-engine/src/execution/run.hpp"
#include "morvex-vm/src/host.hpp"

namespace morvex_engine {

namespace {

// The diagnostic names the refusing function as its component, which tells the caller where the
// run stopped.
Diagnostic not_built(const char* function) {
  return Diagnostic(DiagnosticCode::UnsupportedOperation).detail("component", function).detail("reason", "not_built");
}

// Implements each operation of the VM's host interface by the same refusal, without looking at the
// arguments and without touching a session.
struct RefusingHost final : morvex_vm::VmHost {
  using Slot = morvex_vm::SlotValue;
  using Slots = morvex_vm::SlotArguments;
  using Outcome = morvex_vm::HostResult;

  // Names the factory and not the single operation, so a refused binding read and a refused
  // provider call give the same diagnostic.
  Outcome refuse() { return not_built("make_execution_host"); }
  Outcome apply_semantic(uint32_t, Slots) override { return refuse(); }
  Outcome call_provider(uint32_t, Slots) override { return refuse(); }
  Outcome read_binding(Slot) override { return refuse(); }
  Outcome write_binding(Slot, Slot, uint8_t, uint8_t) override { return refuse(); }
  Outcome enter_scope(std::optional<Slot>) override { return refuse(); }
  Outcome exit_scope(Slot) override { return refuse(); }
  Outcome construct_collection(uint32_t, uint32_t, Slots) override { return refuse(); }
  Outcome apply_index(uint32_t, Slot) override { return refuse(); }
  Outcome apply_store_index(uint32_t, Slot, Slot) override { return refuse(); }
  Outcome apply_extension(uint32_t, Slots) override { return refuse(); }
  Outcome register_rule_dispatch(Slot, uint32_t, Slot, Slot) override { return refuse(); }
  Outcome register_compiled_rule(uint32_t, uint32_t) override { return refuse(); }
};

}  // namespace

// Making the host succeeds whatever the session and request are. The refusal comes only when one
// of the host's operations is called.
std::unique_ptr<morvex_vm::VmHost> make_execution_host(Session&, const CompiledRequest&) {
  return std::make_unique<RefusingHost>();
}

// Refuses with a diagnostic, since its result type can carry one. The three conversions below can
// only answer none.
Result<TermId> symbolic_term_from_value_id(Session&, ValueId) { return not_built("symbolic_term_from_value_id"); }

// None for every value, and no reason goes with it.
std::optional<TermId> linear_algebra_value_symbolic_term(Session&, const linear_algebra::LinearAlgebraValue&) {
  return std::nullopt;
}

// None for every term, even one that spells out a matrix.
std::optional<linear_algebra::MatrixValue> term_to_rational_matrix_session(const morvex_ir::TermStore&, TermId) {
  return std::nullopt;
}

// Answers like the rational conversion above, for every term.
std::optional<linear_algebra::MatrixValue> term_to_exact_matrix_session(Session&, TermId) { return std::nullopt; }

}  // namespace morvex_engine
