// Runs one program from its first instruction until it returns, rejects or fails.
//
// Before each instruction the shared cancel flag and step budget are read, so that a run and every run started inside
// it stop within one instruction. The loop allocates nothing except when the register file grows. A run that failed
// undoes nothing: registers and the host's effects stay as they were.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string_view>
#include <utility>
#include <vector>

#include "morvex-types/src/diagnostic.hpp"
#include "morvex-types/src/result.hpp"
#include "morvex-vm/src/host.hpp"
#include "morvex-vm/src/module.hpp"

namespace morvex_vm {

class ExecutionLease;

using StepBudget = std::optional<uint64_t>;  // steps left; none: no limit

// The cells belong to the session's execution control and outlive the run; runs inside one another share them.
struct VmConfig {
  StepBudget* budget;
  const bool* cancel;
  uint8_t collection_policy = 0;  // 0 lets safepoints collect the heap
};

struct VmContext {
  ExecutionLease* lease = nullptr;
  uint64_t safepoints = 0;
  uint64_t collections = 0;
};

// How a run ended.
class VmOutcome {
 public:
  enum class Kind : uint8_t { Completed, Rejected, Suspended, Cancelled, BudgetExceeded, Faulted };

  VmOutcome(Kind kind) : kind_(kind) {}
  static VmOutcome faulted(morvex_types::Diagnostic diagnostic) {
    VmOutcome made(Kind::Faulted);
    made.fault_.emplace(std::move(diagnostic));
    return made;
  }

  Kind kind() const { return kind_; }
  const morvex_types::Diagnostic& diagnostic() const& { return *fault_; }  // of `Faulted` only
  morvex_types::Diagnostic&& diagnostic() && { return *std::move(fault_); }

 private:
  Kind kind_;
  std::optional<morvex_types::Diagnostic> fault_;
};

// The state of one run, to be read after it. Used again for another run, it keeps its memory.
struct Interpreter {
  std::vector<SlotValue> slots;
  std::optional<uint32_t> return_slot;
  uint64_t steps = 0;  // begun in this run, the refused one included
  uint32_t pc = 0;
  bool residual = false;  // some host operation gave an unevaluated form

  // The machine's own failures, each a word under "reason".
  static morvex_types::Diagnostic diagnostic(std::string_view reason);
};

struct VmExecutor {
  // Runs any program; one whose fingerprint doesn't fit ends as a fault. A failure comes from the host only.
  static morvex_types::Result<VmOutcome> execute_with_context(Interpreter& interpreter, const VmModule& module,
                                                              const VmConfig& config, VmHost& host, VmContext& context);

  // Runs a program whose fingerprint was tested before, with `constants` in place of its own.
  static morvex_types::Result<VmOutcome> execute_tested(Interpreter& interpreter, const VmModule& module,
                                                        std::span<const VmConstant> constants, const VmConfig& config,
                                                        VmHost& host, VmContext& context);
};

}  // namespace morvex_vm
