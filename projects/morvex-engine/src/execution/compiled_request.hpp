// CompiledRequest: a request as the register machine runs it, as often as needed. Built by the compiler and not changed
// afterwards.
#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "morvex-engine/src/execution/ir/module.hpp"
#include "morvex-types/src/index_spec.hpp"
#include "morvex-vm/src/module.hpp"

namespace morvex_engine {

struct RuleParameters;

struct CompiledRequest {
  morvex_vm::VmModule program;
  std::vector<std::vector<morvex_types::IndexSpec>> index_specs;      // by row
  std::vector<execution::ir::ProviderCallDescriptor> provider_calls;  // by the instruction's number
  uint32_t result_slot = 0;
  uint64_t store = 0;                // the term store that the program's terms belong to
  bool matrix_surface_mode = false;  // of the session when it was compiled; the other mode needs another program

  std::shared_ptr<const RuleParameters> parameters;  // in the request of a rule: what each call fills in
};

}  // namespace morvex_engine
