// From a verified module to a program of the register machine.
//
// The value with number n lives in register n, an operation becomes one instruction, and the arguments of an edge
// become moves behind the branch. What the machine can't run is refused with a word under "reason".
#pragma once

#include "morvex-engine/src/execution/compiled_request.hpp"
#include "morvex-engine/src/execution/ir/verify.hpp"
#include "morvex-engine/src/names.hpp"
#include "morvex-ir/src/store.hpp"

namespace morvex_engine::execution::vm_codegen {

// What the compiler calls: the program of a module whose terms all belong to the store.
Result<CompiledRequest> generate_program(const morvex_ir::TermStore& terms, const ir::VerifiedModule& module);

// The program alone, with no store set.
Result<CompiledRequest> try_lower_verified_cfg_module(const ir::VerifiedModule& module);

// Whether a module from anywhere would be lowered: well formed, and within what the machine can run.
Result<void> validate_vm_codegen_subset(const ir::ExecutionModule& module);

// Whether every term that the module names is one of the store.
Result<void> pin_module_terms(const morvex_ir::TermStore& terms, const ir::ExecutionModule& module);

}  // namespace morvex_engine::execution::vm_codegen
