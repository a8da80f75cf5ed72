// The right of one run to collect the session's managed heap at a safepoint. The heap of a session never asks for a
// collection, so there safepoints only count. Terms need no pinning: their store never drops one.
#pragma once

#include "morvex-gc/src/heap/state.hpp"
#include "morvex-types/src/result.hpp"

namespace morvex_vm {

class ExecutionLease {
 public:
  explicit ExecutionLease(morvex_gc::HeapHandle heap) : heap_(std::move(heap)) {}

  // Whether a collection ran.
  morvex_types::Result<bool> enter_safepoint(bool forbidden);

 private:
  morvex_gc::HeapHandle heap_;
};

}  // namespace morvex_vm
