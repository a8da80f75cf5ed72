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

Result<ModularValue> mod_inverse(const Integer&, const Modulus&) { return refusal("mod_inverse"); }

NumberTheoryResult chinese_remainder(std::span<const Integer>, std::span<const Modulus>) {
  return {NumberTheoryStatus::Failed, refusal("chinese_remainder")};
}

ReconstructionOutcome rational_reconstruction(const Integer&, const Modulus&, const Integer*, const Integer*) {
  return std::unexpected(ReconstructionFailure::NoCandidate);
}

PrimalityOutcome primality_test(const Integer&, std::optional<uint32_t>, StepMeter) { return {std::monostate()}; }

Result<Factorization> factor_integer(const Integer&, const FactorOptions&, StepMeter) {
  return refusal("factor_integer");
}

NumberTheoryResult execute_number_theory(const NumberTheoryRequest&, StepMeter) {
  return {NumberTheoryStatus::Failed, refusal("execute")};
}

}  // namespace morvex_engine::number_theory
