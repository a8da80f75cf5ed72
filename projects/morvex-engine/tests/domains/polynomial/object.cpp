#include "morvex-engine/src/domains/polynomial/object.hpp"

#include <gtest/gtest.h>

#include "morvex-engine/tests/domains/polynomial/polynomials.hpp"

namespace morvex_engine::polynomial {
namespace {

TEST(PolynomialObjectStore, WhatIsNotThereIsReportedOrLeftOut) {
  PolynomialObjectStore store;
  const RingTable rings;
  for (uint32_t ring = 0; ring < 3; ++ring) store.intern({{}, RingId(ring)}, rings);

  EXPECT_EQ(store.resolve_owning({2})->ring, RingId(2));
  EXPECT_EQ(store.resolve_owning({3}).error().to_string(),
            "MORVEX_UNSUPPORTED_OPERATION args={ref=3} details={domain=polynomial, reason=missing_polynomial_ref}");
  const PolynomialRef refs[]{{5}, {0}};
  EXPECT_EQ(object_refs_for(store, refs),
            (std::vector<ClaimArgument>{{store.entry({0})->fingerprint, ArgumentSort::Polynomial}}));
}

}  // namespace
}  // namespace morvex_engine::polynomial
