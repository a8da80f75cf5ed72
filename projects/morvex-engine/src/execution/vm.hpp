// One run of a compiled request on the register machine, from the session's state before it to the stored result.
#pragma once

#include <cstdint>
#include <span>

#include "morvex-engine/src/execution/compiled_request.hpp"
#include "morvex-engine/src/names.hpp"
#include "morvex-engine/src/runtime/results/store.hpp"
#include "morvex-vm/src/interpreter.hpp"

namespace morvex_engine {

class Session;

// What a run needs in the session, for the length of a C++ scope and taken down on every way out: execution control,
// nesting count, the store's view of the budget, and the local frames as they were.
//
// A control that is installed already stays, so that everything inside a request spends one budget and sees one cancel
// flag.
class RunScope {
 public:
  enum class Budget : uint8_t { Root, Unlimited };  // of a control made here

  RunScope(Session& session, Budget budget);
  RunScope(const RunScope&) = delete;
  RunScope& operator=(const RunScope&) = delete;
  ~RunScope();

  // False: too many requests are open inside one another, or the native stack is nearly used up.
  bool admitted() const;

 private:
  Session& session_;
  uint32_t frames_;
  bool owns_control_;
  std::optional<uint64_t>* outer_budget_;
};

struct RunAnswer {
  morvex_vm::SlotValue value;
  bool residual = false;  // something on the way stayed unevaluated
};

// Needs an open RunScope. `constants` stand in for the program's own.
Result<RunAnswer> execute_verified_cfg_on_vm(Session& session, const CompiledRequest& request,
                                             std::span<const morvex_vm::VmConstant> constants);

// The answer as a stored value and a result record. The outermost run's record has the doubt of all runs inside it. The
// stored result of a domain is returned as it stands.
Result<ResultId> materialize_verified_vm_outcome(Session& session, RunAnswer answer, ResultLabel label);

morvex_vm::VmConfig vm_config_from_session(const Session& session);  // needs an installed control

}  // namespace morvex_engine
