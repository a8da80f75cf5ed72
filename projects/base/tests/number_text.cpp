/*
 * Pins the three text forms and the parser to fixed cases, and runs random doubles against the C
 * library. What is printed must read back as the same value, both here and with strtod, and the
 * three rounded places must match those of snprintf.
 */
#include "base/src/number_text.hpp"

#include <gtest/gtest.h>

#include <bit>
#include <cfloat>
#include <cmath>
#include <cstdlib>
#include <limits>

#include "base/src/random.hpp"

namespace {

constexpr double infinity = std::numeric_limits<double>::infinity();

TEST(NumberText, ThreeForms) {
  // The columns differ where their rules do. For 1e23 the plain form pads the shortest digits with
  // zeros, while the fixed form shows the stored value, 99999999999999991611392. The tie 0.0625
  // goes to the even 0.062.
  const struct {
    double value;
    std::string plain, structural, fixed3;
  } cases[] = {
      {0.0, "0", "0.0", "0.000"},
      {-0.0, "0", "-0.0", "-0.000"},
      {-2, "-2", "-2.0", "-2.000"},
      {12.5, "12.5", "12.5", "12.500"},
      {0.1, "0.1", "0.1", "0.100"},
      {0.0625, "0.0625", "0.0625", "0.062"},
      {0.0001, "0.0001", "0.0001", "0.000"},
      {1e-7, "0.0000001", "1e-7", "0.000"},
      {-1.5e-7, "-0.00000015", "-1.5e-7", "-0.000"},
      {1e15, "1000000000000000", "1000000000000000.0", "1000000000000000.000"},
      {0x1p53, "9007199254740992", "9007199254740992.0", "9007199254740992.000"},
      {1e16, "10000000000000000", "1e16", "10000000000000000.000"},
      {1e23, "1" + std::string(23, '0'), "1e23", "99999999999999991611392.000"},
      {0x1p70, "1180591620717411300000", "1.1805916207174113e21", "1180591620717411303424.000"},
      {std::nan(""), "NaN", "NaN", "NaN"},
      {infinity, "inf", "inf", "inf"},
      {-infinity, "-inf", "-inf", "-inf"},
  };
  for (const auto& [value, plain, structural, fixed3] : cases) {
    EXPECT_EQ(plain_text(value), plain);
    EXPECT_EQ(structural_text(value), structural);
    EXPECT_EQ(fixed3_text(value), fixed3);
  }
  // A sign, 309 digits before the point, then the point and three places.
  EXPECT_EQ(fixed3_text(-DBL_MAX).size(), 1 + 309 + 4u);
  // The digits that tell a float from its neighbours are fewer than a double's.
  EXPECT_EQ(plain_text(0.5019608f), "0.5019608");
  // 2^24 is just past the whole numbers that plain_text converts through an integer, so its text
  // comes from the shortest digits.
  EXPECT_EQ(plain_text(16777216.0f), "16777216");
  EXPECT_EQ(plain_text(1e10f), "10000000000");
}

TEST(NumberText, ReadsBack) {
  Random random;
  for (int i = 0; i < 20000; ++i) {
    // Random bits reach every size, subnormals included. Infinities and NaN are skipped, and NaN
    // wouldn't even equal itself.
    const auto value = std::bit_cast<double>(random());
    if (!std::isfinite(value)) continue;
    for (const std::string& text : {plain_text(value), structural_text(value)}) {
      // Compared by value, so "0" may stand for -0.0, whose sign plain_text drops.
      ASSERT_EQ(parse_double(text), value) << text;
      ASSERT_EQ(std::strtod(text.c_str(), nullptr), value) << text;
    }
  }
}

TEST(NumberText, ThreePlacesAreRounded) {
  Random random;
  // Odd sixteenths are ties at the third place: 3/16 = 0.1875 must become 0.188. The scaled draws
  // reach up to 2^54, past the 2^52 where fixed3_text changes its method, and down to values that
  // print as 0.000.
  for (int i = 0; i < 200000; ++i) {
    // Of every size that has places, and exactly between two texts.
    const double value = random.one_in(4)
                             ? static_cast<double>(random.between(-1 << 20, 1 << 20)) / 16
                             : std::ldexp(static_cast<double>(random()), static_cast<int>(random.between(-80, -10)));
    char expected[64];
    std::snprintf(expected, sizeof expected, "%.3f", value);
    ASSERT_EQ(fixed3_text(value), expected);
  }
}

TEST(NumberText, ParsesLiterals) {
  // An empty value means that the text must be refused. In the long cases zeros and exponent
  // offset each other: a 1 after 400 zeros is 10^-401, so e400 makes it 0.1 and e800 makes it
  // 10^399, which is infinity.
  const struct {
    std::string text;
    std::optional<double> value;
  } cases[] = {
      {"12", 12},
      {"+1.5", 1.5},
      {".5", 0.5},
      {"-5.", -5},
      {"2.5E-3", 0.0025},
      {"1e+10", 1e10},
      {"007.0", 7},
      {"9007199254740993.0", 9007199254740992},
      {"1e400", infinity},
      {"-1e400", -infinity},
      {"1e-400", 0.0},
      {"-0.0", -0.0},
      {"0e999999999999999999999", 0.0},
      {"1e999999999999999999999", infinity},
      {"1e-999999999999999999999", 0.0},
      {"0." + std::string(400, '0') + "1", 0.0},
      {"0." + std::string(400, '0') + "1e400", 0.1},
      {"1" + std::string(400, '0'), infinity},
      {"0." + std::string(400, '0') + "1e800", infinity},
      {"1" + std::string(400, '0') + "e-800", 0.0},
      {"4.9406564584124654e-324", 4.9406564584124654e-324},
      {"", {}},
      {"+", {}},
      {".", {}},
      {"-.e1", {}},
      {"1e", {}},
      {"1e+", {}},
      {"+-1", {}},
      {"1.2.3", {}},
      {"2.5i", {}},
      {" 1.5", {}},
      {"1.5 ", {}},
      {"inf", {}},
      {"nan", {}},
      {"-infinity", {}},
      {"0x1p3", {}},
      {"1,5", {}},
  };
  for (const auto& [text, value] : cases) {
    const auto parsed = parse_double(text);
    EXPECT_EQ(parsed, value) << text;
    // Zeros of either sign compare equal, so the sign needs its own check.
    if (value && parsed) {
      EXPECT_EQ(std::signbit(*parsed), std::signbit(*value)) << text;
    }
  }
}

}  // namespace
