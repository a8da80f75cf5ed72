/*
 * Checks arithmetic in number fields, with elements given as rational coordinates from the
 * constant term up. A simple field needs one modulus; a tower adds a polynomial over the base, and
 * its elements are flat lists holding one block of base coordinates for each power of the upper
 * root. Fixed tables cover values and refusals, and random elements are multiplied by their
 * inverses.
 */
#include "morvex-engine/src/domains/algebra/number_field.hpp"

#include <gtest/gtest.h>

#include "base/src/random.hpp"
#include "morvex-engine/tests/domains/algebra/fields.hpp"

namespace morvex_engine::algebra {
namespace {

const std::string invalid = "! FIELD_ELEMENT_INVALID field ", by_zero = "! DIVIDE_BY_ZERO field";

TEST(NumberFieldCoordinates, SimpleFields) {
  const auto root = rationals("-2 0 1"), cube_root = rationals("-2 0 0 1");
  // Modulo x^2 - 2, x^2 + x^4 becomes 2 + 4 = 6. For the cube root, (x - 1)(x^2 + x + 1) = x^3 - 1
  // = 1 gives the inverse of 1 1 1. Modulo x^2 - 1 the element x - 1 is a zero divisor. A list
  // that is too long is refused even when its extra coordinate is zero.
  const std::pair<std::string, std::string> cases[] = {
      {said(poly_mod_q(rationals("1 2"), root)), "[1 2]"},
      {said(poly_mod_q(rationals("0 0 1 0 1 0"), root)), "[6 0]"},
      {said(poly_mod_q({}, root)), "[0 0]"},
      {said(poly_mul_q(rationals("1 0"), rationals("1"))), "[1 0]"},
      {said(poly_mul_q({}, rationals("1 2"))), "[]"},
      {said(poly_sub_q(rationals("1 2"), rationals("1 2"))), "[]"},
      {said(poly_sub_q(rationals("1"), rationals("0 3"))), "[1 -3]"},
      {said(mul_nf_coords(rationals("0 1"), rationals("0 1"), root)), "[2 0]"},
      {said(inv_nf_coords(rationals("0 1"), root)), "[0 1/2]"},
      {said(inv_nf_coords(rationals("-3/4 0 0"), cube_root)), "[-4/3 0 0]"},
      {said(inv_nf_coords(rationals("1 1 1"), cube_root)), "[-1 1 0]"},
      {said(inv_nf_coords(rationals("0 0"), root)), by_zero},
      {said(inv_nf_coords({}, root)), by_zero},
      {said(inv_nf_coords(rationals("-1 1"), rationals("-1 0 1"))), invalid + "nf_not_invertible"},
      {said(canonical_nf_coords(rationals("1 2"), 3)), "[1 2 0]"},
      {said(canonical_nf_coords(rationals("1 2 3 0"), 3)), invalid + "nf_coord_length"},
  };
  for (size_t row = 0; const auto& [got, want] : cases) {
    SCOPED_TRACE(row++);
    EXPECT_EQ(got, want);
  }
}

// Sparse elements make the degrees of the remainders fall by more than one.
TEST(NumberFieldCoordinates, AnElementTimesItsInverseIsOne) {
  Random random;
  for (const size_t degree : {1, 2, 3, 7, 20, 60}) {
    for (const uint64_t sparseness : {1, 4}) {
      std::vector<Rational> m(degree + 1), a(degree), one(degree);
      // Irreducible by Eisenstein's criterion.
      for (Rational& coefficient : m) coefficient = Integer(random.one_in(sparseness) ? 2 * random.between(-4, 4) : 0);
      // Set after the random coefficients, which are all even: 6 is divisible by 2 but not by 4,
      // and the leading 1 is odd, as the criterion asks.
      m.front() = Integer(6), m.back() = Rational::one(), one.front() = Rational::one();
      for (Rational& coordinate : a) coordinate = Integer(random.one_in(sparseness) ? random.between(-9, 9) : 0);
      // Keeps the element from being zero, however sparse it is, and brings in a fraction.
      a[random.below(degree)] = std::move(rationals("-5/3").front());
      EXPECT_EQ(said(mul_nf_coords(a, inv_nf_coords(a, m).value(), m)), said(one)) << said(a) << " modulo " << said(m);
    }
  }
}

TEST(NumberFieldCoordinates, Towers) {
  const auto root = rationals("-2 0 1");
  // The square root of 3 is new over a base that has the square root of 2. The second polynomial
  // asks for the root of 2 again and so splits, which leaves zero divisors.
  const NumberFieldSpec three = tower({}, {"-3 0", "0 0", "1 0"}), two = tower({}, {"-2 0", "0 0", "1 0"});
  // Relative degree 1: the upper root equals the base's root, so an element has just two
  // coordinates.
  const NumberFieldSpec linear = tower({}, {"0 -1", "1 0"});
  const Tower field{root, three.relative_polynomial}, split{root, two.relative_polynomial};
  const Tower flat{root, linear.relative_polynomial};
  // In the first tower, 0 1 1 0 is the sum of the roots of 2 and 3, with their difference as
  // inverse, since 3 - 2 = 1. In the split one, the same coordinates times y - root are y^2 - 2 =
  // 0. The last two rows show that zero is recognised before the length is checked.
  const std::pair<std::string, std::string> cases[] = {
      {said(mul_relative_nf_coords(rationals("0 0 0 1"), rationals("0 0 0 1"), field)), "[6 0 0 0]"},
      {said(mul_relative_nf_coords(rationals("0 1"), rationals("1 1"), flat)), "[2 1]"},
      {said(mul_relative_nf_coords(rationals("0 0 0 1"), rationals("0 0 1"), field)), invalid + "relative_mul_length"},
      {said(inv_relative_nf_coords(rationals("0 0 1 0"), field)), "[0 0 1/3 0]"},
      {said(inv_relative_nf_coords(rationals("0 1 1 0"), field)), "[0 -1 1 0]"},
      {said(inv_relative_nf_coords(rationals("0 1 1 0"), split)), invalid + "nf_singular"},
      {said(inv_relative_nf_coords(rationals("1"), field)), invalid + "relative_mul_length"},
      {said(inv_relative_nf_coords(rationals("0"), field)), by_zero},
  };
  for (size_t row = 0; const auto& [got, want] : cases) {
    SCOPED_TRACE(row++);
    EXPECT_EQ(got, want);
  }
}

}  // namespace
}  // namespace morvex_engine::algebra
