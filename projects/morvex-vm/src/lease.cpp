/*
 * Collects the managed heap at a safepoint, under an exclusive borrow, and reports a refused
 * borrow as a diagnostic.
 */
#include "morvex-vm/src/lease.hpp"

namespace morvex_vm {

using morvex_types::Diagnostic;
using morvex_types::DiagnosticCode;

morvex_types::Result<bool> ExecutionLease::enter_safepoint(bool forbidden) {
  // Tested before borrowing, so a heap borrowed elsewhere fails only safepoints where a collection
  // is due.
  if (forbidden || !heap_->controller().due()) return false;
  const auto borrow = morvex_gc::HeapBorrow::exclusive(*heap_);
  if (!borrow) {
    return Diagnostic(DiagnosticCode::UnsupportedOperation)
        .detail("component", "ExecutionLease")
        .detail("reason", "safepoint_collect_failed")
        .detail("gc_error", borrow.error().structural_text());
  }
  heap_->collect();
  return true;
}

}  // namespace morvex_vm
