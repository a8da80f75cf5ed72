// Whether a module is well formed. Everything that runs was verified once.
#pragma once

#include "morvex-engine/src/execution/ir/module.hpp"
#include "morvex-types/src/result.hpp"

namespace morvex_engine::execution::ir {

// The first rule that the module breaks, as the detail "reason"; the module is only read.
morvex_types::Result<void> verify_module(const ExecutionModule& module);

// A module that passed `verify_module`, and that nobody can change any more.
class VerifiedModule {
 public:
  static morvex_types::Result<VerifiedModule> verify(ExecutionModule module);
  // The same for a module that was just built: stores its fingerprint.
  static morvex_types::Result<VerifiedModule> seal(ExecutionModule module);

  const ExecutionModule& operator*() const { return module_; }
  const ExecutionModule* operator->() const { return &module_; }

 private:
  explicit VerifiedModule(ExecutionModule module) : module_(std::move(module)) {}
  ExecutionModule module_;
};

}  // namespace morvex_engine::execution::ir
