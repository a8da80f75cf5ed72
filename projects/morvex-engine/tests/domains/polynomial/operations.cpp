/*
 * Checks sums, differences and products of polynomials by written examples, against a naive
 * product, and at the limits on steps and size. Operands are read from text into the ring under
 * test, and the result or the failure is shown as text again, so both kinds of outcome fit into
 * one table.
 */
#include "morvex-engine/src/domains/polynomial/operations.hpp"

#include <gtest/gtest.h>

#include "morvex-engine/src/diagnostics.hpp"
#include "morvex-engine/tests/domains/polynomial/polynomials.hpp"

namespace morvex_engine::polynomial {
namespace {

using testing::Polynomials;

// One auto for three names compiles only while the three functions have the same type, and that
// also lets tables and loops hold them as values.
constexpr auto add = add_polynomial, sub = sub_polynomial, mul = mul_polynomial;

TEST(PolynomialOperations, Examples) {
  // A coefficient that no arithmetic touches keeps its written form: 2/1 x + y plus y keeps 2/1 x,
  // while times 1 turns 2/1 x into 2x. Modulo 7, 3x + 7 times -2x is -6x^2 - 14x, which is x^2
  // because -6 is 1 and -14 is 0. Over Z/6 adding or subtracting 0 and multiplying by 0 need no
  // coefficient arithmetic and succeed; 0 - x has to negate and fails.
  const struct {
    const char *domain, *a;
    decltype(add) operation;
    const char *b, *result;
  } cases[] = {
      {"Z", "x + 1", mul, "x - 1", "x^2 - 1"},
      {"Z", "2/1 x", mul, "1", "2x"},
      {"Z", "2/1 x + y", add, "y", "2/1 x + 2y"},
      {"Z", "2/1 x", sub, "3/1 y", "2/1 x - 3y"},
      {"Q", "0", sub, "x - 1/2", "-x + 1/2"},
      {"Q", "2/3 x + 4", mul, "3/2 y - 1/8", "xy - 1/12 x + 6y - 1/2"},
      {"Q", "x^4294967295", mul, "y", "x^4294967295 y"},
      {"Q", "x^4294967295 + 1", mul, "x + 1", "exponent_add"},
      {"7", "3x + 7", mul, "-2x", "x^2"},
      {"7", "x + 6", add, "6x + 1", "0"},
      {"7", "-x", sub, "y + 7", "-x + 6y"},
      {"Z/6", "0", add, "x", "x"},
      {"Z/6", "x", sub, "0", "x"},
      {"Z/6", "x", mul, "0", "0"},
      {"Z/6", "x", add, "x", "coefficient_domain_unsupported"},
      {"Z/6", "0", sub, "x", "coefficient_domain_unsupported"},
      {"Z/6", "x", mul, "x", "coefficient_domain_unsupported"},
  };
  for (const auto& each : cases) {
    Polynomials p;
    const RingId ring = p.ring(each.domain, "xy");
    EXPECT_EQ(p.show(each.operation(p.read(ring, each.a), p.read(ring, each.b), p.rings, {})), each.result) << each.a;
  }
}

TEST(PolynomialOperations, RefuseOperandsThatDoNotFit) {
  Polynomials p;
  const RingId ring = p.ring("Q", "xy");
  const CanonicalPolynomial x = p.read(ring, "x");
  // Each copy breaks one thing: narrow lacks the exponent of y, inexact has a floating-point
  // coefficient, and lost names a ring that the table does not hold.
  CanonicalPolynomial narrow = x.clone(), inexact = x.clone(), lost = x.clone();
  narrow.terms[0].exponents.pop_back();
  inexact.terms[0].coefficient = 0.5;
  lost.ring = RingId(7);
  for (auto operation : {add, sub, mul}) {
    // The second operand is zero, yet the rings have to agree before that could matter.
    EXPECT_EQ(p.show(operation(x, {{}, RingId(7)}, p.rings, {})), "ring_mismatch");
    // Both operands name the same ring, so the comparison of rings passes and the lookup is what
    // fails.
    EXPECT_EQ(p.show(operation(lost, lost, p.rings, {})), "unknown_ring");
    EXPECT_EQ(p.show(operation(x, inexact, p.rings, {})), "rational");
    EXPECT_EQ(p.show(operation(x, narrow, p.rings, {})),
              operation == add ? "canonicalize_exponent_length" : "exponent_length");
  }
}

TEST(PolynomialOperations, ProductIsTheSumOfTheProductsOfTerms) {
  Random random;
  Polynomials p;
  for (std::string_view domain :
       {"Z", "Q", "2", testing::word_prime.data(), testing::largest_word_prime.data(), testing::long_prime.data()}) {
    for (const auto& order : {MonomialOrder::lex(), MonomialOrder::graded_lex(), MonomialOrder::graded_reverse_lex(),
                              MonomialOrder::elimination(1, MonomialOrder::weighted({2, 0}))}) {
      const RingId ring = p.ring(domain, "xyz", order);
      const CoefficientRing* kernel = *p.rings.coefficient_kernel(ring);
      for (int round = 0; round < 8; ++round) {
        const CanonicalPolynomial a = p.random(ring, random, 20, 3), b = p.random(ring, random, 20, 3);
        // The reference answer: each pair of terms is pushed on its own, and the builder is left
        // to collect equal monomials and sort them.
        PolynomialBuilder plain(ring);
        for (const MonomialTerm& s : a.terms) {
          for (const MonomialTerm& t : b.terms) {
            plain.push_term(*kernel->mul(s.coefficient, t.coefficient),
                            *add_exponent_vectors(s.exponents, t.exponents));
          }
        }
        ASSERT_EQ(p.show(mul_polynomial(a, b, p.rings)), p.show(plain.build(p.rings)));
        // Adding b and taking it away again has to restore a, including terms that cancelled in
        // the sum.
        ASSERT_EQ(p.show(sub_polynomial(*add_polynomial(a, b, p.rings), b, p.rings)), p.show(a));
      }
    }
  }
}

TEST(PolynomialOperations, AProductIsPaidForAndCapped) {
  Polynomials p;
  const RingId ring = p.ring("Z", "x");
  PolynomialBuilder builder(ring);
  for (uint32_t power = 0; power < 3500; ++power) builder.push_term(1, {power});
  const CanonicalPolynomial powers = *builder.build(p.rings);
  std::optional<uint64_t> steps = 10'000;
  // The full product has 3500 times 3500, over 12 million, pairs of terms, far beyond 10,000
  // steps.
  EXPECT_EQ(mul_polynomial(powers, powers, p.rings, StepMeter(steps)).error(), budget_exceeded());

  builder.push_term(*Integer::pow_u32(UINT64_MAX, 10'000), {0});  // 80 kB
  // No meter is given, so size is the limit: the constant alone would put 80 kB into each of 3500
  // terms, some 280 MB.
  EXPECT_EQ(mul_polynomial(powers, *builder.build(p.rings), p.rings).error().to_string(),
            "MORVEX_POLYNOMIAL_TOO_LARGE details={domain=polynomial, operation=polynomial_too_large}");
}

}  // namespace
}  // namespace morvex_engine::polynomial
