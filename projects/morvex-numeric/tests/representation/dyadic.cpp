/*
 * Checks how binary fractions, a significand times a power of two, turn into doubles and into
 * decimals of a given precision. A table walks the borders of the double format through both the
 * exact and the rounding conversion, and random doubles then make the round trip. The decimal part
 * shows which significands are refused and that precision belongs to a decimal's identity.
 */
#include "morvex-numeric/src/representation/dyadic.hpp"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>

#include "base/src/random.hpp"
#include "morvex-numeric/src/representation/decimal.hpp"
#include "morvex-numeric/tests/numbers.hpp"

using namespace morvex_numeric;

namespace {

Dyadic dyadic(std::string_view significand, int64_t exponent) {
  // The significand is read as a signed integer first and then split, because try_new takes sign
  // and magnitude apart.
  const Integer value = integer(significand);
  return Dyadic::try_new(value.is_negative() ? Sign::Negative : Sign::Positive, value.magnitude(), exponent).value();
}

// Stands for a refused conversion in the table; no row expects a real infinity, so the two cannot
// be confused.
constexpr double infinity = std::numeric_limits<double>::infinity();

}  // namespace

TEST(Dyadic, ConvertsToADoubleExactlyOrRounded) {
  const double smallest = std::numeric_limits<double>::denorm_min(), largest = std::numeric_limits<double>::max();
  struct Row {
    std::string_view significand;
    int64_t exponent;
    double exact, rounded;  // infinity: none
  };
  // Exact subnormals are converted, but a value below the normal range that would need rounding is
  // refused by both conversions: 1 * 2^-1075 is half the smallest double and gives none. 2^53 + 1
  // lies midway between 2^53 and 2^53 + 2 and goes to 2^53, while 2^53 + 3 goes up to 2^53 + 4.
  // 2^54 - 1 rounds up to 2^54, so with exponent 970 it would reach 2^1024 and is refused.
  for (const Row& row : {
           Row{"12", 0, 12, 12},
           {"-3", -1, -1.5, -1.5},
           {"1", -1074, smallest, smallest},
           {"1", -1075, infinity, infinity},
           {"3", -1080, infinity, infinity},
           {"4503599627370495", -1074, 0x1p-1022 - smallest, 0x1p-1022 - smallest},
           {"1", 1023, 0x1p1023, 0x1p1023},
           {"1", 1024, infinity, infinity},
           {"9007199254740991", 971, largest, largest},
           {"9007199254740991", 972, infinity, infinity},
           {"9007199254740993", 0, infinity, 9007199254740992},  // a tie goes to the even neighbour
           {"9007199254740995", 0, infinity, 9007199254740996},
           {"18014398509481987", 0, infinity, 18014398509481988},  // above the middle
           {"18014398509481983", 0, infinity, 18014398509481984},  // carries into the next power of two
           {"18014398509481983", 970, infinity, infinity},
           {"340282366920938463463374607431768211455", 0, infinity, 0x1p128},
           {"18014398509481985", -1100, infinity, infinity},  // below the normal range
           {"1", std::numeric_limits<int64_t>::max(), infinity, infinity},
           {"1", std::numeric_limits<int64_t>::min(), infinity, infinity},
       }) {
    const Dyadic value = dyadic(row.significand, row.exponent);
    EXPECT_EQ(value.to_f64_exact().value_or(infinity), row.exact) << row.significand << " " << row.exponent;
    EXPECT_EQ(value.to_f64_round_nearest_even().value_or(infinity), row.rounded)
        << row.significand << " " << row.exponent;
  }
  Random random;
  for (int i = 0; i < 1000; ++i) {
    // Any 64 bits make some double, so infinities and NaNs turn up too and are skipped below.
    const double value = std::bit_cast<double>(random.one_in(2) ? random() : random.corner());
    if (!std::isfinite(value)) continue;
    const Dyadic parts = Dyadic::from_f64(value).value();
    EXPECT_TRUE(parts.validate());
    // Compared as bits, since == would accept 0.0 for -0.0.
    EXPECT_EQ(std::bit_cast<uint64_t>(*parts.to_f64_exact()), std::bit_cast<uint64_t>(value));
  }
}

TEST(Decimal, KeepsItsSignificandWithinThePrecision) {
  // The significand is 2^60 + 1, which is odd and needs its full 61 bits, so nothing can be
  // dropped to fit 53.
  EXPECT_EQ(Decimal::try_from_dyadic(dyadic("1152921504606846977", 0), 53).error().to_string(),
            "MORVEX_NUMERIC_PRECISION_LOSS details={domain=numeric, operation=precision_exceeds, precision_bits=53, "
            "significand_bits=61}");
  EXPECT_EQ(Decimal::try_from_dyadic(dyadic("1", 0), 0).error().to_string(),
            "MORVEX_NUMERIC_CONVERSION_FORBIDDEN details={domain=numeric, operation=precision_zero}");
  // Built by the constructor and not by try_new, to hand over a form with an even significand: 12
  // should stand as 3 * 2^2.
  EXPECT_EQ(Decimal::try_from_dyadic(Dyadic(MagnitudePair(12), 0), 53).error().to_string(),
            "MORVEX_NUMERIC_CONVERSION_FORBIDDEN details={domain=numeric, operation=not_normalized}");
  EXPECT_EQ(Decimal::try_from_dyadic(Dyadic(MagnitudePair(), 1), 53).error().to_string(),
            "MORVEX_NUMERIC_CONVERSION_FORBIDDEN details={domain=numeric, operation=zero_shape}");
  // The same value at another precision is a different decimal.
  EXPECT_FALSE(Decimal::try_from_dyadic(dyadic("3", 0), 53).value() ==
               Decimal::try_from_dyadic(dyadic("3", 0), 64).value());
}
