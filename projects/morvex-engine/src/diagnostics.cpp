/*
 * Builds failure values and leaves it to the caller to return them. Apart from the index failure
 * all share the code UnsupportedOperation, so only their details tell them apart: runs carry a
 * component, stages a domain.
 */
#include "morvex-engine/src/diagnostics.hpp"

namespace morvex_engine {

Diagnostic invalid_index_diagnostic(int64_t index, std::optional<uint64_t> length) {
  Diagnostic made = Diagnostic(DiagnosticCode::InvalidIndex).arg("index", index);
  // Without a known length the failure carries the index alone.
  return length ? std::move(made).arg("length", *length) : made;
}

Diagnostic run_diagnostic(std::string_view reason) {
  return Diagnostic(DiagnosticCode::UnsupportedOperation)
      .detail("component", "execute_verified_cfg_on_vm")
      .detail("reason", reason);
}

Diagnostic budget_exceeded() { return run_diagnostic("budget_exceeded"); }

Diagnostic too_deep() { return run_diagnostic("too_deep"); }

Diagnostic rejected_statement(std::string_view head) { return run_diagnostic("rejected").detail("statement", head); }

Diagnostic stage_failure(std::string_view stage, std::string_view reason) {
  return Diagnostic(DiagnosticCode::UnsupportedOperation).detail("domain", stage).detail("reason", reason);
}

}  // namespace morvex_engine
