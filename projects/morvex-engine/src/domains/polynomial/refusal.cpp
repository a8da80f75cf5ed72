/*
 * Builds the domain's diagnostics in layers: first the domain, then the operation, then what a
 * case adds, such as the number of an unknown ring.
 */
#include "morvex-engine/src/domains/polynomial/refusal.hpp"

#include <string>

namespace morvex_engine::polynomial {

Diagnostic refusal(DiagnosticCode code) { return Diagnostic(code).detail("domain", "polynomial"); }

Diagnostic refusal(DiagnosticCode code, std::string_view operation) {
  return refusal(code).detail("operation", operation);
}

Diagnostic ring_unknown(RingId ring) {
  return refusal(DiagnosticCode::UnsupportedOperation, "unknown_ring").detail("ring_id", std::to_string(ring.value));
}

}  // namespace morvex_engine::polynomial
