#include "morvex-engine/src/domains/polynomial/request.hpp"

#include <gtest/gtest.h>

namespace morvex_engine::polynomial {
namespace {

using namespace request;

TEST(PolynomialRequest, NamesItsPolynomialsInOrder) {
  const PolynomialRef a{1}, b{2}, c{3}, d{4};
  const ResumeGroebner stopped{{a, b, c}, d, {{0, 1}}};
  const std::pair<PolynomialRequest, std::vector<PolynomialRef>> cases[]{
      {{Normalize{b}}, {b}},
      {{Add{b, a}}, {b, a}},
      {{Mul{b, a}}, {b, a}},
      {{Div{b, a, 1}}, {b, a}},
      {{Gcd{b, a}}, {b, a}},
      {{Factor{b, 64, 10}}, {b}},
      {{Groebner{{{c, a, c}}}}, {c, a, c}},
      {{GroebnerF4{}}, {}},
      {{Eliminate{{{c, a}}}}, {c, a}},
      {{stopped}, {a, b, c, d}},
      {{ResumeGroebnerF4{{{a}, {}, {}}, {}, {}}}, {a}},
      {{request::ModularImage{b, {}}}, {b}},
      {{ReconstructModular{b, {}}}, {b}},
      {{CrtCombineModular{{c, b}, {}, {}}}, {c, b}},
  };
  for (const auto& [request, refs] : cases) EXPECT_EQ(refs_from_request(request), refs) << request.value.index();
}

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
