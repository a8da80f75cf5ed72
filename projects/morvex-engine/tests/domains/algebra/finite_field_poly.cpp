/*
 * Checks arithmetic on coefficient lists modulo a prime, and inversion in the extension field that
 * a modulus polynomial defines. Lists run from the constant term up. Each table row turns an
 * answer or a refusal into a short text, so both kinds of outcome share one comparison.
 */
#include "morvex-engine/src/domains/algebra/finite_field_poly.hpp"

#include <gtest/gtest.h>

#include "morvex-engine/tests/domains/algebra/fields.hpp"

namespace morvex_engine::algebra {
namespace {

Modulus modulo(int p) { return Modulus::make(p).value(); }

TEST(FiniteFieldCoordinates, Inverses) {
  // In the third row (1 + x)(2 + x) = 2 + 3x + x^2, which is 1 modulo 3 and x^2 + 1. The last
  // modulus, x^2 + 2, factors modulo 3 as (x + 1)(x - 1), so 1 + x shares a factor with it and has
  // no inverse.
  const std::tuple<int, const char*, const char*, const char*> cases[] = {
      {3, "1 0 1", "0 1", "[0 2]"},
      {3, "1 0 1", "2", "[2 0]"},
      {3, "1 0 1", "1 1", "[2 1]"},
      {2, "1 1 0 0 1", "0 1 0 1", "[0 0 1 1]"},
      {3, "1 0 1", "-1 3", "[2 0]"},  // the top coordinate is zero only modulo 3
      {3, "1 0 1", "0 0 0 1", "[0 1]"},
      {3, "1 0 1", "", "! DIVIDE_BY_ZERO field"},
      {3, "1 0 1", "3 0", "! DIVIDE_BY_ZERO field"},
      {3, "2 0 1", "1 1", "! MODULAR_INVERSE_MISSING field"},
  };
  for (const auto& [p, polynomial, a, want] : cases) {
    EXPECT_EQ(said(inv_coords(integers(a), finite_field(p, polynomial), modulo(p))), want) << a;
  }
}

TEST(FiniteFieldCoordinates, WhatIsTrimmedPaddedAndReduced) {
  const Modulus p = modulo(5);
  // Joins quotient and remainder into one text. A refusal is cut to 25 characters, just the length
  // of "! MODULAR_INVERSE_MISSING", which drops its details.
  const auto divide = [&](const char* a, const char* b) {
    const auto division = poly_div_rem(integers(a), integers(b), p);
    return division ? said(division->quotient) + said(division->remainder) : refusal(division).substr(0, 25);
  };
  // The lengths matter as much as the values: sums keep the longer operand's length, differences
  // and products lose leading zeros, and remainders of poly_mod are padded to the degree of the
  // modulus. Division by a zero polynomial gives an empty quotient and hands the dividend back
  // unreduced, as "7 0" shows.
  const std::pair<std::string, const char*> cases[] = {
      {said(canonical_coords(integers("6 -1"), 3, p)), "[1 4 0]"},
      {said(canonical_coords(integers("1 0 0 0"), 3, p)), "! FIELD_ELEMENT_INVALID field extension_coord_length"},
      {said(add_coords(integers("4"), integers("1 6"), p)), "[0 1]"},
      {said(add_coords(integers("4 6"), integers("2"), p)), "[1 1]"},
      {said(poly_mul({}, integers("1 1"), p)), "[]"},
      {said(poly_mul(integers("2 0"), integers("3"), p)), "[1]"},
      {said(poly_sub(integers("1 2"), integers("1 2"), p)), "[0]"},
      {said(poly_sub(integers("1 7"), integers("2"), p)), "[4 7]"},
      {said(poly_mod(integers("7"), integers("2 0 0 1"), p)), "[2 0 0]"},
      {said(poly_mod(integers("0 0 0 0 1 0"), integers("2 0 0 1"), p)), "[0 3 0]"},
      {divide("1 0 0 1", "1 2"), "[2 1 3][4]"},
      {divide("4 0 1", "1 1"), "[4 1][0]"},
      {divide("1 0", "1 1"), "[0][1]"},
      {divide("7 0", "0 0"), "[][7 0]"},
      {divide("1 1", "1 0"), "! MODULAR_INVERSE_MISSING"},
  };
  for (size_t row = 0; const auto& [got, want] : cases) {
    SCOPED_TRACE(row++);
    EXPECT_EQ(got, want);
  }
}

}  // namespace
}  // namespace morvex_engine::algebra
