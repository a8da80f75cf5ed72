// Stands in for the routines on one variable and on images that are declared and not written yet.
#include "morvex-engine/src/domains/polynomial/factor.hpp"
#include "morvex-engine/src/domains/polynomial/modular_image.hpp"
#include "morvex-engine/src/domains/polynomial/univariate.hpp"

namespace morvex_engine::polynomial {
namespace {

using morvex_numeric::Modulus;
using Polynomial = CanonicalPolynomial;

// Shared by the routines below. It names the domain and the reason but no operation, and a
// Diagnostic converts to whichever Result a routine returns.
Diagnostic not_built() { return refusal(DiagnosticCode::UnsupportedOperation).detail("reason", "not_built"); }

}  // namespace

// The provider looks up both operands before it calls, so a failed lookup is reported ahead of
// this refusal.
Result<UnivariateDivisionValue> div_univariate(const Polynomial&, const Polynomial&, uint8_t, const RingTable&,
                                               StepMeter) {
  return not_built();
}
Result<Polynomial> gcd_univariate(const Polynomial&, const Polynomial&, const RingTable&, StepMeter) {
  return not_built();
}
Result<PolynomialFactorization> factor_univariate(const Polynomial&, const RingTable&, uint32_t, uint32_t, StepMeter) {
  return not_built();
}
Result<ModularImage> map_polynomial_mod_prime(const Polynomial&, RingId, const RingTable&, StepMeter) {
  return not_built();
}
// The provider asks for the modulus before it reconstructs, so a ReconstructModular request ends
// here and doesn't reach the next routine.
Result<Modulus> modulus_of_finite_field_ring(RingId, const RingTable&) { return not_built(); }
Result<Polynomial> reconstruct_polynomial_from_modular_image(const Polynomial&, const Modulus&, RingId,
                                                             const RingTable&, StepMeter) {
  return not_built();
}
// The provider has copied and paid for the images by now, so a spent budget is reported first.
Result<Polynomial> crt_combine_and_reconstruct_finite_field_polys(std::span<const Polynomial>, RingId, RingId,
                                                                  const RingTable&, StepMeter) {
  return not_built();
}

}  // namespace morvex_engine::polynomial
