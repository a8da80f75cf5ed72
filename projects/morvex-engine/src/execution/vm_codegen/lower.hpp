// From a verified module to a program of the register machine.
//
// The value with number n lives in register n, an operation becomes one instruction, and the arguments of an edge
// become moves behind the branch. What the machine can't run is refused with a word under "reason".
#pragma once

#include <cstdint>
#include <vector>

#include "morvex-engine/src/execution/ir/verify.hpp"
#include "morvex-types/src/result.hpp"
#include "morvex-vm/src/module.hpp"

namespace morvex_engine::execution::vm_codegen {

struct LoweredModule {
  morvex_vm::VmModule module;
  std::vector<std::vector<morvex_types::IndexSpec>> index_rows;  // the host's; `ApplyIndex` names one
  uint32_t result_slot = 0;                                      // of the last `Return`
};

morvex_types::Result<LoweredModule> try_lower_verified_cfg_module(const ir::VerifiedModule& module);

// Whether a module from anywhere would be lowered: well formed, and within what the machine can run.
morvex_types::Result<void> validate_vm_codegen_subset(const ir::ExecutionModule& module);

}  // namespace morvex_engine::execution::vm_codegen
