/*
 * Checks how number literals are read and how complex numbers made of doubles are printed. The
 * first test compares kind and value for texts that are accepted and then goes through those that
 * are refused, limits on length included. The second gives both parts of a number and expects its
 * text along with the class of its outermost operator.
 */
#include "dialects/zun-dialect-mathematica/src/number_literal.hpp"

#include <gtest/gtest.h>

#include "morvex-numeric/src/value/complex.hpp"

namespace zun_dialect_mathematica {
namespace {

using morvex_numeric::NumericKind;

TEST(NumberLiteral, Read) {
  using enum NumericKind;
  // Fractions are reduced, and 4/2 becomes an Integer. Whole numbers may have 30 digits, but the
  // parts of a fraction are narrower: -9223372036854775808 is accepted as a numerator, and
  // 9223372036854775808, one above the largest signed 64-bit number, is refused.
  const std::tuple<std::string_view, NumericKind, std::string_view> rows[] = {
      {"007", Integer, "7"},
      {" -12\u2003", Integer, "-12"},
      {"+5", Integer, "5"},
      {"123456789012345678901234567890", Integer, "123456789012345678901234567890"},
      {"6/4", Rational, "3/2"},
      {"4/2", Integer, "2"},
      {"3 / -6", Rational, "-1/2"},
      {"-9223372036854775808/6", Rational, "-4611686018427387904/3"},
      {"5.", Real, "5"},
      {"2.5E-3", Real, "0.0025"},
      {"1e400", Real, "inf"},
  };
  for (const auto& [text, kind, value] : rows) {
    const auto number = parse_number_literal(text);
    ASSERT_TRUE(number) << text;
    // The value alone wouldn't do: the real "5." is written as 5, just like the integer.
    EXPECT_EQ(number->kind(), kind) << text;
    EXPECT_EQ(number->to_render_string(), value);
  }
  for (const char* text :
       {"", " ", "-", "x", "1 2", "1/0", "1/2/3", "/2", "2/", "9223372036854775808/2", "1.2.3", "7e-"})
    EXPECT_FALSE(parse_number_literal(text)) << text;
  // Texts are limited, leading zeros aside.
  EXPECT_TRUE(parse_number_literal(std::string(1100000, '0') + "7"));
  // This is 1024 * 1024 + 1 digits. The text above is longer still but has a single digit that
  // counts.
  EXPECT_FALSE(parse_number_literal(std::string(1048577, '7')));
}

// What doubles leave of a whole number is printed as that number.
TEST(NumberLiteral, MachineComplex) {
  const std::tuple<double, double, std::string_view, NumberText> rows[] = {
      {0, 0, "0", NumberText::Plain},
      {0, 1, "I", NumberText::Plain},
      {0, -1, "-I", NumberText::Negative},
      {0, -2, "-2*I", NumberText::Product},
      {-1.5, 0, "-1.5", NumberText::Negative},
      {3, 1, "3 + I", NumberText::Sum},
      {3, -1, "3 - I", NumberText::Sum},
      {2, -0.5, "2 - 0.5*I", NumberText::Sum},
      {1e-13, 2, "2*I", NumberText::Product},
      {-1e-13, 1e-26, "-0.0000000000001", NumberText::Negative},
      {1e-13, -1e-13, "0.0000000000001 - 0.0000000000001*I", NumberText::Sum},
      {-0.0, 0, "0", NumberText::Plain},
      {3.0000000000001, 1e-13, "3", NumberText::Plain},
      {1e20, 1, "100000000000000000000 + I", NumberText::Sum},
  };
  for (const auto& [re, im, text, operators] : rows) {
    const morvex_numeric::NumericValue value = *morvex_numeric::Complex::try_new(re, im);
    EXPECT_EQ(render_number(value), text);
    EXPECT_EQ(number_text(value), operators) << text;
  }
}

}  // namespace
}  // namespace zun_dialect_mathematica
