/*
 * Checks how raw terms become a canonical polynomial, through canonicalize_polynomial and through
 * a PolynomialBuilder fed term by term. Each outcome is compared as text: a polynomial or the word
 * for the error.
 */
#include "morvex-engine/src/domains/polynomial/builder.hpp"

#include <gtest/gtest.h>

#include "morvex-engine/tests/domains/polynomial/polynomials.hpp"

namespace morvex_engine::polynomial {
namespace {

using testing::Polynomials;

TEST(Canonicalize, MergesAndLeavesSingleCoefficientsAlone) {
  // Terms that merge are normalized and lone ones kept: over 7, 5y + 4y gives 2y, but 7 stays 7.
  // Z/6 only adds, so 5x + 4x is 9x.
  const struct {
    const char *domain, *terms, *canonical;
  } cases[] = {
      {"Z", "", "0"},
      {"Z", "2x + y + 3x - y + 0xy", "5x"},
      {"Z", "2/1 x + 2/1 y + 1/1 y + 0x", "2/1 x + 3y"},
      {"Z", "x - x + 2/1 x", "2x"},
      {"Z", "x + 1/2", "integer"},
      {"Q", "1/2 x + 1/3 + 1/2 x", "x + 1/3"},
      {"7", "7 - x + 5y + 4y + 3xy + 4xy", "-x + 2y + 7"},
      {"7", "x + 0/1", "finite_field_skeleton"},
      {"Z/6", "5x + 4x", "9x"},
      {"Z/6", "2/1", "finite_field_skeleton"},
  };
  for (const auto& each : cases) {
    Polynomials p;
    EXPECT_EQ(p.show(canonicalize_polynomial(p.raw(p.ring(each.domain, "xy"), each.terms), p.rings)), each.canonical);
  }
}

TEST(PolynomialBuilder, TheFirstWrongTermDecides) {
  Polynomials p;
  const RingId ring = p.ring("Q", "xy");
  PolynomialBuilder builder(ring);
  builder.push_term(1, {1, 0});
  builder.push_term(0, {1});
  builder.push_term(0.5, {0, 0});
  // The fault pushed first is reported, even though its coefficient is zero. It must not carry
  // over into the next build, where the reversed order gives the other word.
  EXPECT_EQ(p.show(builder.build(p.rings)), "canonicalize_exponent_length");
  builder.push_term(0.5, {0, 0});
  builder.push_term(0, {1});
  EXPECT_EQ(p.show(builder.build(p.rings)), "rational");
  EXPECT_EQ(p.show(PolynomialBuilder(RingId(1)).build(p.rings)), "unknown_ring");
}

}  // namespace
}  // namespace morvex_engine::polynomial
