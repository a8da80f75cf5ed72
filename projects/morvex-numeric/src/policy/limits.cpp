/*
 * Builds the diagnostics for exceeded limits, cancellation and heap errors. They all pass through
 * one helper that sets the domain and the kind, and limits with known counts add "got" and "max"
 * on top. Heap errors are translated into the same shape, so a caller meets one code whether a
 * budget or the heap refused.
 */
#include "morvex-numeric/src/policy/limits.hpp"

#include <string>

namespace morvex_numeric {

using morvex_gc::GcError;
using morvex_types::Diagnostic;
using morvex_types::DiagnosticCode;

namespace {

Diagnostic refusal(DiagnosticCode code, std::string_view kind) {
  return Diagnostic(code).detail("domain", "numeric").detail("kind", kind);
}

// The counts are texts, not numbers.
Diagnostic over_limit(std::string_view kind, std::uint64_t got, std::uint64_t max) {
  return refusal(DiagnosticCode::NumericResourceLimit, kind)
      .detail("got", std::to_string(got))
      .detail("max", std::to_string(max));
}

}  // namespace

Diagnostic resource_limit(std::string_view kind, std::uint64_t got, std::uint32_t max) {
  return over_limit(kind, got, max);
}

Diagnostic cancelled() { return refusal(DiagnosticCode::NumericCancelled, "cancelled"); }

Diagnostic gc_alloc_error(const GcError& error) {
  switch (error.kind) {
    case GcError::Kind::ArenaBytesLimit:
    // Both byte limits share the kind "arena_bytes", so the diagnostic doesn't tell which one was
    // hit.
    case GcError::Kind::ScratchBytesLimit:
      return over_limit("arena_bytes", error.first, error.second);
    case GcError::Kind::SegmentCountLimit:
      return over_limit("segments", error.first, error.second);
    case GcError::Kind::LimbLimit:
      return over_limit("limbs", error.first, error.second);
    // The remaining kinds keep the resource-limit code but give the error's message as "reason"
    // instead of two counts.
    default:
      return refusal(DiagnosticCode::NumericResourceLimit, "gc").detail("reason", error.message());
  }
}

}  // namespace morvex_numeric
