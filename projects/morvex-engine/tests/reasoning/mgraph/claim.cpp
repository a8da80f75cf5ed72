/*
 * Pins witness references to fixed 64-bit numbers, so that a change in how evidence and origin are
 * turned into a reference shows up as a failure.
 */
#include "morvex-engine/src/reasoning/mgraph/claim.hpp"

#include <gtest/gtest.h>

namespace morvex_engine {
namespace {

using polynomial::PolynomialCacheOperation;

TEST(WitnessRef, IsTheSameInEveryRun) {
  const proposition::CalculusRelation derivative{CalculusRelationKind::DerivativeOf, TermId(3), SymbolId(4),
                                                 0x442EABB9B190B784, TermId(7)};
  // Both polynomial certificates share the inputs 1 and 2 and the value 5; they differ in the
  // operation and in whether work is given.
  const auto polynomial = [](PolynomialCacheOperation operation, std::optional<uint32_t> work) {
    return evidence::ExactPolynomial{{1, 2}, work, {operation, 5}};
  };
  struct {
    uint32_t origin;
    EvidenceCertificate certificate;
    uint64_t witness;
  } cases[]{
      {11, evidence::CalculusReplay{derivative}, 0x7bac3f442496d16b},
      {10, polynomial(PolynomialCacheOperation::Add, {}), 0x3a24014a421658fe},
      {10, polynomial(PolynomialCacheOperation::Groebner, 3), 0xed26ad5bafe8d38f},
  };
  for (const auto& [origin, certificate, witness] : cases) {
    const VerifiedClaim claim{.certificate = certificate, .origin = origin};
    EXPECT_EQ(witness_ref_from_evidence(claim).value, witness);
  }
}

}  // namespace
}  // namespace morvex_engine
