#include "morvex-engine/src/domains/polynomial/value.hpp"

#include <algorithm>
#include <array>

namespace morvex_engine::polynomial {
namespace {

using VerifiedState = algebra::PropertyState<std::monostate>::Proven;

constexpr const char* independent_verifier = "groebner_independent_verifier";

}  // namespace

std::string_view as_str(PolynomialFactorizationCompleteness completeness) {
  static constexpr std::array<std::string_view, 4> names{"Complete", "Probable", "Partial", "ResourceLimited"};
  return names[static_cast<size_t>(completeness)];
}

PolynomialFactorizationCompleteness PolynomialFactorization::completeness() const {
  using enum PolynomialFactorizationCompleteness;
  if (degree_limited || round_limited) return ResourceLimited;
  if (has_residual) return Partial;
  const auto has = [&](auto test) {
    return std::ranges::any_of(components, test, &PolynomialFactorComponent::certainty);
  };
  if (has([](uint8_t certainty) { return certainty == 1; })) return Probable;
  if (has([](uint8_t certainty) { return certainty > 1; })) return Partial;
  return Complete;
}

void GroebnerCertificate::mark_verified() {
  property_state.value = VerifiedState{algebra::PropertyWitness::placeholder(independent_verifier), {}};
}

bool GroebnerCertificate::is_verified() const {
  const auto* state = std::get_if<VerifiedState>(&property_state.value);
  return verified && state && state->witness.text == independent_verifier;
}

}  // namespace morvex_engine::polynomial
