// Stands in for the routines that are declared and not written yet.
#include "morvex-engine/src/domains/polynomial/groebner/buchberger.hpp"
#include "morvex-engine/src/domains/polynomial/groebner/elimination.hpp"
#include "morvex-engine/src/domains/polynomial/groebner/f4.hpp"
#include "morvex-engine/src/domains/polynomial/groebner/verify.hpp"

namespace morvex_engine::polynomial {
namespace {

// The refusal shared by the routines below. The operation name says which routine was called, and
// the reason detail sets this case apart from an operation that is unsupported because of its
// input.
Diagnostic not_built(std::string_view operation) {
  return refusal(DiagnosticCode::UnsupportedOperation, operation).detail("reason", "not_built");
}

}  // namespace

// The parameters have no names because nothing reads them: the refusal comes whatever the input,
// even for an empty list or an unknown ring. The list is taken by value, so polynomials moved into
// the call are gone afterwards although it failed.
Result<GroebnerComputation> compute_groebner_basis(std::vector<CanonicalPolynomial>, const RingTable&, uint32_t,
                                                   uint32_t, StepMeter) {
  return not_built("compute_groebner_basis");
}
Result<GroebnerComputation> compute_groebner_basis_f4(std::vector<CanonicalPolynomial>, const RingTable&, uint32_t,
                                                      uint32_t, StepMeter) {
  return not_built("compute_groebner_basis_f4");
}
Result<GroebnerComputation> compute_elimination_basis(std::vector<CanonicalPolynomial>, const RingTable&, uint32_t,
                                                      uint32_t, StepMeter) {
  return not_built("compute_elimination_basis");
}
// The frontier is taken by value too. A caller that wants to keep it after the refusal has to pass
// a copy.
Result<GroebnerComputation> resume_groebner_basis(GroebnerFrontier, const RingTable&, uint32_t, uint32_t, StepMeter) {
  return not_built("resume_groebner_basis");
}
Result<GroebnerComputation> resume_groebner_basis_f4(GroebnerFrontier, const RingTable&, uint32_t, uint32_t,
                                                     StepMeter) {
  return not_built("resume_groebner_basis_f4");
}
Result<GroebnerVerification> verify_groebner_basis(const std::vector<CanonicalPolynomial>&, const RingTable&,
                                                   StepMeter) {
  return not_built("verify_groebner_basis");
}

}  // namespace morvex_engine::polynomial
