/*
 * Pins the fingerprints of rings and polynomials, both as fixed numbers and as hashes of byte
 * images written out by hand, and checks which inputs are refused. A change to the layout of an
 * image shows up here as a different number.
 */
#include "morvex-engine/src/domains/polynomial/fingerprint.hpp"

#include <gtest/gtest.h>

#include <cmath>

#include "base/src/hash.hpp"
#include "morvex-engine/tests/domains/polynomial/polynomials.hpp"

namespace morvex_engine::polynomial {
namespace {

using testing::Polynomials;

using namespace std::string_literals;

TEST(PolynomialFingerprint, FixedNumbers) {
  Polynomials p;
  const RingId ring = *p.rings.intern(CoefficientDomain::rational(), {SymbolId(7)}, MonomialOrder::lex());
  EXPECT_EQ(ring_fingerprint_for(ring, p.rings), 0x6420c1cf8ce815a6);
  PolynomialBuilder builder(ring);
  builder.push_term(3, {2});
  EXPECT_EQ(PolynomialFingerprint::from_polynomial(*builder.build(p.rings), p.rings), 0x36c9d10fcb5a66d1);
}

TEST(PolynomialFingerprint, ImageOfARingWithFieldAndNestedOrder) {
  Polynomials p;
  p.domain("5");
  const auto order =
      MonomialOrder::block({MonomialOrder::weighted({9}), MonomialOrder::elimination(1, MonomialOrder::graded_lex())});
  const std::string seven = "\0\1\14\0\0\0\1\0\0\0\7\0\0\0\0\0\0\0"s, field = "\1\0\0\0"s;
  const std::string rest = "\2\0\0\0x\0\0\0y\0\0\0\4\2\0\0\0\3\1\0\0\0\11\0\0\0\5\1\0\0\0\1"s;
  // Both images share the strings seven and rest. Only the one for 7 also holds field, which helps
  // to keep 7 and Z/7 apart.
  EXPECT_EQ(p.rings.get(p.ring("7", "xy", order))->fingerprint, fnv1a("MPR1\3" + seven + field + rest));
  EXPECT_EQ(p.rings.get(p.ring("Z/7", "xy", order))->fingerprint, fnv1a("MPR1\2" + seven + rest));
}

TEST(PolynomialFingerprint, WhatHasNoImage) {
  Polynomials p;
  CanonicalPolynomial polynomial = p.read(p.ring("Q", "x"), "x^2 + x + 1");
  const auto refused = [&] { return p.word(PolynomialFingerprint::from_polynomial(polynomial, p.rings).error()); };
  polynomial.terms[2].exponents.clear();
  EXPECT_EQ(refused(), "fingerprint_exponent_length");
  // The faults pile up, and each newer one is reported in place of the last: term 1 is looked at
  // before term 2, and the ring before the terms.
  polynomial.terms[1].coefficient = std::nan("");
  EXPECT_EQ(refused(), "fingerprint_coefficient_wire");
  polynomial.ring = RingId(5);
  EXPECT_EQ(refused(), "fingerprint_unknown_ring");
  // The fallback still gives a number, although the ring is unknown and two of the three terms are
  // broken.
  EXPECT_EQ(PolynomialFingerprint::fallback(polynomial), fnv1a("MPP0\5\0\0\0\3\0\0\0"s));
  EXPECT_EQ(p.word(ring_fingerprint_for(RingId(5), p.rings).error()), "cache_key_unknown_ring");
}

}  // namespace
}  // namespace morvex_engine::polynomial
