/*
 * Looks for the first obstacle that keeps a module from running on the register machine, and stops
 * there, so a report has at most one gap. A module without a gap is supported.
 */
#include "morvex-engine/src/execution/backend/capability.hpp"

#include <algorithm>

#include "morvex-engine/src/execution/vm_codegen/lower.hpp"

namespace morvex_engine::execution::backend {
namespace {

bool has_unsupported_construct(const ir::BasicBlock& block) {
  const auto opaque = [](const ir::Operation& operation) {
    return operation.kind == ir::OperationKind::OpaquePayload || operation.kind == ir::OperationKind::OpaqueUnary;
  };
  return std::holds_alternative<ir::Switch>(block.terminator) ||
         std::holds_alternative<ir::Suspend>(block.terminator) || std::ranges::any_of(block.ops, opaque);
}

}  // namespace

VmCapabilityReport analyze_vm_capability(const ir::ExecutionModule& module) {
  // Also makes sure that the first region exists, which the next check reads.
  if (module.regions.size() != 1) return {.gaps = {VmCapabilityGap::RegionCount}};
  if (std::ranges::any_of(module.regions[0].blocks, has_unsupported_construct)) {
    return {.gaps = {VmCapabilityGap::UnsupportedConstruct}};
  }
  // Comes last, so that a refusal here means a reason that the checks above don't name.
  if (!vm_codegen::validate_vm_codegen_subset(module)) return {.gaps = {VmCapabilityGap::CodegenRejected}};
  return {.gaps = {}, .supported = true};
}

}  // namespace morvex_engine::execution::backend
