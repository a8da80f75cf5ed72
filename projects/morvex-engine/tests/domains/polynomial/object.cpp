/*
 * Checks the store that keeps polynomials under small references, and the making of ideals.
 * Interning content that is already there gives back its old reference, while new content gets the
 * next number. An ideal takes its ring from its generators, so there must be at least one and they
 * must agree.
 */
#include "morvex-engine/src/domains/polynomial/object.hpp"

#include <gtest/gtest.h>

#include "morvex-engine/tests/domains/polynomial/polynomials.hpp"

namespace morvex_engine::polynomial {
namespace {

TEST(PolynomialObjectStore, WhatIsNotThereIsReportedOrLeftOut) {
  PolynomialObjectStore store;
  const RingTable rings;
  // These are three zero polynomials that differ in nothing but the ring, and the empty table
  // knows none of the rings.
  for (uint32_t ring = 0; ring < 3; ++ring) store.intern({{}, RingId(ring)}, rings);

  EXPECT_EQ(store.resolve_owning({2})->ring, RingId(2));
  EXPECT_EQ(store.resolve_owning({3}).error().to_string(),
            "MORVEX_UNSUPPORTED_OPERATION args={ref=3} details={domain=polynomial, reason=missing_polynomial_ref}");
  // Reference 5 was never handed out and drops out of the answer without a failure.
  const PolynomialRef refs[]{{5}, {0}};
  EXPECT_EQ(object_refs_for(store, refs),
            (std::vector<ClaimArgument>{{store.entry({0})->fingerprint, ArgumentSort::Polynomial}}));
}

TEST(PolynomialObjectStore, TellsPolynomialsApartByContent) {
  testing::Polynomials p;
  const RingId ring = *p.rings.intern(CoefficientDomain::rational(), {SymbolId(7)}, MonomialOrder::lex());
  const auto square = [](RingId ring, uint64_t coefficient) {
    CanonicalPolynomial polynomial{{}, ring};
    polynomial.terms.push_back({coefficient, {2}});
    return polynomial;
  };
  PolynomialObjectStore store;
  // The second round interns the same four polynomials and has to find 0 to 3 again, telling the
  // colliding ones apart by their terms.
  for (int round : {0, 1}) {
    uint64_t next = 0;
    // The two have the same fingerprint; in a ring that nobody made, all with one term have.
    for (RingId each : {ring, RingId(9)}) {
      for (uint64_t coefficient : {15135175020637752977u, 6002613680595541519u}) {
        EXPECT_EQ(store.intern(square(each, coefficient), p.rings).value, next++) << round;
      }
    }
  }
  EXPECT_EQ(store.entry({0})->fingerprint, 0x0a768a72debf22a3);
  // A fingerprint that is taken is passed over for the next number, so this one ends in a4 after
  // a3.
  EXPECT_EQ(store.entry({1})->fingerprint, 0x0a768a72debf22a4);
  EXPECT_EQ(store.entry({3})->fingerprint, store.entry({2})->fingerprint + 1);
}

TEST(Ideal, HasGeneratorsOfOneRing) {
  const auto outcome = [](std::initializer_list<uint32_t> rings) {
    std::vector<CanonicalPolynomial> generators;
    for (uint32_t ring : rings) generators.push_back({{}, RingId(ring)});
    const Result<Ideal> ideal = Ideal::make(std::move(generators));
    return ideal ? to_string(ideal->ring) : testing::Polynomials::word(ideal.error());
  };
  EXPECT_EQ(outcome({3, 3}), "RingId(3)");
  EXPECT_EQ(outcome({}), "ideal_empty_generators");
  EXPECT_EQ(outcome({3, 3, 4}), "ideal_ring_mismatch");
}

}  // namespace
}  // namespace morvex_engine::polynomial
