/*
 * Refuses every optimisation request with a diagnostic that names the operation asked for, and
 * gives access to the diagnostic of a result.
 */
#include "morvex-engine/src/domains/optimization/result.hpp"

namespace morvex_engine::optimization {

// The pointer leads into this result, so it is valid only while the result lives and keeps its
// value.
const Diagnostic* OptimizationResult::diagnostic() const {
  if (const auto* failed = std::get_if<Failed>(&value)) return &failed->diagnostic;
  if (const auto* refused = std::get_if<Refused>(&value)) return &refused->diagnostic;
  return nullptr;
}

OptimizationResult execute_optimization(const OptimizationRequest& request) {
  // The view refers to a string literal, so it doesn't depend on the request.
  const std::string_view operation = std::visit([](const auto& kind) { return kind.operation; }, request.value);
  return {OptimizationResult::Refused{Diagnostic(DiagnosticCode::UnsupportedOperation)
                                          .detail("domain", "optimization")
                                          .detail("operation", operation)
                                          .detail("note", "bootstrap_contract_only")}};
}

}  // namespace morvex_engine::optimization
