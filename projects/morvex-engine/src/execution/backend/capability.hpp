// A report on whether a module lies within what the register machine runs.
#pragma once

#include <cstdint>
#include <vector>

#include "morvex-engine/src/execution/ir/module.hpp"

namespace morvex_engine::execution::backend {

enum class VmCapabilityGap : uint8_t {
  RegionCount,           // not exactly one region
  UnsupportedConstruct,  // an operation or terminator that the machine doesn't have
  CodegenRejected,       // refused for another reason
};

struct VmCapabilityReport {
  std::vector<VmCapabilityGap> gaps;
  bool supported = false;
};

VmCapabilityReport analyze_vm_capability(const ir::ExecutionModule& module);

}  // namespace morvex_engine::execution::backend
