/*
 * Tests the three ways into exact numbers: literals, pairs of 64-bit values, and text read back as
 * a 64-bit value. A helper turns an optional Number into short text, so that the tables can state
 * results and refusals alike as strings.
 */
#include "morvex-types/src/wire/number.hpp"

#include <gtest/gtest.h>

namespace morvex_types::wire {
namespace {

// "n", "n/d", or "" for none.
std::string text(const std::optional<Number>& number) {
  if (!number) return "";
  if (const auto* integer = std::get_if<Integer>(&number->value)) return integer->digits;
  // std::get throws for a double, so this helper suits only numbers from exact sources.
  const auto& [numerator, denominator] = std::get<Rational>(number->value);
  return numerator + "/" + denominator;
}

// Literals stay unreduced, so "6/4" keeps its parts, and each part has its own sign. Blanks go
// from the ends of a part, Unicode ones included, but not from between sign and digits. Digits
// outside ASCII are refused.
TEST(WireNumber, ReadsExactLiterals) {
  const std::pair<std::string_view, std::string_view> cases[] = {
      {" +007 ", "7"},
      {"-0", "0"},
      {"-00012", "-12"},
      {"\u00a012\u3000", "12"},
      {"123456789012345678901234567890", "123456789012345678901234567890"},
      {" 3 / 4 ", "3/4"},
      {"6/4", "6/4"},
      {"6/-4", "6/-4"},
      {"-0/+01", "0/1"},
      {"1/0", ""},
      {"1/-0", ""},
      {"1/00", ""},
      {"/2", ""},
      {"1/", ""},
      {"/", ""},
      {"1/2/3", ""},
      {"", ""},
      {" ", ""},
      {"+", ""},
      {"-", ""},
      {"- 1", ""},
      {"+-1", ""},
      {"1.5", ""},
      {"1e3", ""},
      {"1 2", ""},
      {"\u0661", ""},
  };
  for (const auto& [literal, expected] : cases)
    EXPECT_EQ(text(Number::from_exact_literal(literal)), expected) << literal;
}

// The rows with INT64_MIN need a magnitude of 2^63, which a signed 64-bit number can't hold.
// INT64_MIN over 6 has the common divisor 2, which leaves 4611686018427387904 over 3.
TEST(WireNumber, ReducesFractions) {
  const struct {
    std::int64_t numerator, denominator;
    std::string_view expected;
  } cases[] = {
      {6, -4, "-3/2"},
      {4, 2, "2"},
      {0, -5, "0"},
      {-6, -4, "3/2"},
      {-7, 1, "-7"},
      {INT64_MIN, -1, "9223372036854775808"},
      {INT64_MIN, 1, "-9223372036854775808"},
      {3, INT64_MIN, "-3/9223372036854775808"},
      {INT64_MIN, INT64_MIN, "1"},
      {INT64_MIN, 6, "-4611686018427387904/3"},
      {0, INT64_MIN, "0"},
  };
  for (const auto& [numerator, denominator, expected] : cases) {
    EXPECT_EQ(text(Number::rational_i64(numerator, denominator).value()), expected);
  }
  EXPECT_EQ(Number::rational_i64(1, 0).error(), Diagnostic(DiagnosticCode::DivideByZero));
}

// Both ends of the range are read and their neighbours just outside refused. Leading zeros don't
// count towards the size.
TEST(WireNumber, ReadsSixtyFourBits) {
  const std::pair<std::string_view, std::optional<std::int64_t>> cases[] = {
      {"9223372036854775807", INT64_MAX},
      {"9223372036854775808", {}},
      {"-9223372036854775808", INT64_MIN},
      {"-9223372036854775809", {}},
      {" +00000000000000000000000000012 ", 12},
      {"-0", 0},
      {"", {}},
      {"+", {}},
      {"+-1", {}},
      {"1/2", {}},
      {"12x", {}},
  };
  for (const auto& [literal, expected] : cases) EXPECT_EQ(decimal_as_i64(literal), expected) << literal;
}

}  // namespace
}  // namespace morvex_types::wire
