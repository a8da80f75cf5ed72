// Stands in until the routines are written: each refuses, or gives its weakest answer.
#include "morvex-engine/src/domains/number_theory/congruence.hpp"
#include "morvex-engine/src/domains/number_theory/modular.hpp"

namespace morvex_engine::number_theory {
namespace {

Diagnostic refusal(std::string_view operation) {
  return Diagnostic(DiagnosticCode::UnsupportedOperation)
      .detail("domain", "number_theory")
      .detail("operation", operation)
      .detail("reason", "not_built");
}

}  // namespace

Result<Factorization> factor_integer(const Integer&, const FactorOptions&, StepMeter) {
  return refusal("factor_integer");
}

NumberTheoryResult execute_number_theory(const NumberTheoryRequest&, StepMeter) {
  return {NumberTheoryStatus::Failed, refusal("execute")};
}

}  // namespace morvex_engine::number_theory
