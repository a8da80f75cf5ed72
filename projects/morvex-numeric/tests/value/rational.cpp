/*
 * Checks Rational against the laws of arithmetic on random values, and against fixed tables for
 * powers, conversion to double and cancellation. The random test compares the plain operations
 * with those that take a NumericContext, so the two families have to agree. The last test sets the
 * cancel flag of a context and expects it to win over other errors.
 */
#include "morvex-numeric/src/value/rational.hpp"

#include <gtest/gtest.h>

#include "base/src/random.hpp"
#include "morvex-numeric/src/policy/context.hpp"
#include "morvex-numeric/tests/numbers.hpp"

using namespace morvex_numeric;

namespace {

// The text has to be a whole number or a fraction, since any other kind leaves both pointers null.
// Whole numbers such as "0" arrive as Integer and get wrapped. The clone is needed because value
// ends with this function.
Rational rational(std::string_view text) {
  const NumericValue value = number(text);
  return value.get_if<Rational>() ? value.get_if<Rational>()->clone() : Rational(value.get_if<Integer>()->clone());
}

// Zero now and then, parts of one limb mostly, up to `limbs` limbs otherwise.
Rational random_rational(Random& random, uint64_t limbs) {
  const auto part = [&] {
    std::vector<uint64_t> magnitude(random.one_in(2) ? 1 : 1 + random.below(limbs));
    // Limbs below 20 make zeros and common factors frequent, so that reduction has work to do; the
    // corner and full-range limbs exercise carries.
    for (uint64_t& limb : magnitude)
      limb = random.one_in(3) ? random() : random.one_in(2) ? random.corner() : random.below(20);
    return Natural::from_limbs(std::move(magnitude)).value();
  };
  Integer denominator = part();
  // A zero denominator is no rational, so it becomes 1 before make sees it.
  if (denominator.is_zero()) denominator = 1;
  return Rational::make(Integer::from_mag_sign(part(), random.one_in(2)), std::move(denominator));
}

// The sign belongs to the numerator. Zero has to be 0/1 to pass, since gcd(0, d) is d.
void expect_lowest_terms(const Rational& value) {
  EXPECT_TRUE(value.denominator().is_positive());
  EXPECT_TRUE(Integer::gcd(value.numerator(), value.denominator()).is_one()) << value.to_wire_string();
}

}  // namespace

TEST(Rational, ArithmeticKeepsLowestTermsAndItsLaws) {
  Random random;
  NumericContext context = NumericContext::portable_default();
  for (int i = 0; i < 3000; ++i) {
    const Rational a = random_rational(random, 5), b = random_rational(random, 5);
    const Rational sum = Rational::add(a, b), product = Rational::mul(a, b);
    expect_lowest_terms(sum);
    expect_lowest_terms(product);
    EXPECT_EQ(Rational::sub(sum, b), a);
    // The order of two values has to match the sign of their difference.
    EXPECT_EQ(a <=> b, Rational::sub(a, b).numerator() <=> Integer(0));
    // Words and long numbers go different ways to the same answer.
    EXPECT_EQ(Rational::try_add(a, b, context).value(), sum);
    EXPECT_EQ(Rational::try_mul(a, b, context).value(), product);
    // Sums and products with zero are checked by now; just the division has to be skipped.
    if (b.is_zero()) continue;
    const Rational quotient = Rational::try_div(a, b).value();
    expect_lowest_terms(quotient);
    EXPECT_EQ(Rational::mul(quotient, b), a);
    EXPECT_EQ(Rational::try_div_ctx(a, b, context).value(), quotient);
  }
}

TEST(Rational, PowersAndTheirLimit) {
  const auto power = [](const char* base, uint32_t exponent) {
    auto result = Rational::pow_u32(rational(base), exponent);
    return result ? result->to_wire_string() : result.error().to_string();
  };
  // An exponent of 0 gives 1 even for base 0.
  EXPECT_EQ(power("0", 0), "1");
  EXPECT_EQ(power("0", 5), "0");
  EXPECT_EQ(power("-2/3", 3), "-8/27");
  // 10000 is the last exponent accepted. The next one fails whatever the size of the result, as
  // 1/2 shows.
  EXPECT_EQ(power("-1/1", 10000), "1");
  EXPECT_EQ(power("1/2", 10001), "MORVEX_EXPONENT_OUT_OF_RANGE");
}

TEST(Rational, ConvertsToDoubles) {
  // 10^400, beyond the largest double of about 1.8 * 10^308.
  const std::string huge = "1" + std::string(400, '0');
  struct Row {
    std::string value, exact, approximate;
  };
  // For 9007199254740993/2 the numerator is 2^53 + 1, which no double holds. It rounds to 2^53,
  // and half of that is 4503599627370496. Where a part is 10^400 the approximation gives none,
  // even for 1/10^400, which isn't turned into 0.
  for (const Row& row : {
           Row{"3/4", "0.75", "0.75"},
           {"5/1", "5.0", "5.0"},
           {"0/1", "0.0", "0.0"},
           {"1/3", "none", "0.3333333333333333"},
           {"1/18014398509481984", "none", "5.551115123125783e-17"},  // 2^54
           {"9007199254740993/2", "none", "4503599627370496.0"},      // the numerator rounds first
           {huge + "/1", "none", "none"},
           {huge + "/7", "none", "none"},
           {"1/" + huge, "none", "none"},
       }) {
    EXPECT_EQ(show(rational(row.value).try_to_f64_exact()), row.exact) << row.value;
    EXPECT_EQ(show(rational(row.value).to_f64_approximate()), row.approximate) << row.value;
  }
}

TEST(Rational, CancellationComesBeforeTheZeroDivisor) {
  NumericContext context = NumericContext::portable_default();
  const Rational half = rational("1/2"), zero;
  // While the flag is unset, the zero divisor is what gets reported.
  EXPECT_EQ(Rational::try_div_ctx(half, zero, context).error().to_string(),
            "MORVEX_DIVIDE_BY_ZERO details={domain=numeric, operation=rational_div}");
  // The flag stays set for the rest of the test, so the same division now reports the cancellation
  // instead. Addition, multiplication and cloning have to look at it too, even for operands this
  // small.
  context.cancel = true;
  const std::string cancelled = "MORVEX_NUMERIC_CANCELLED details={domain=numeric, kind=cancelled}";
  EXPECT_EQ(Rational::try_div_ctx(half, zero, context).error().to_string(), cancelled);
  EXPECT_EQ(Rational::try_add(half, zero, context).error().to_string(), cancelled);
  EXPECT_EQ(Rational::try_mul(half, zero, context).error().to_string(), cancelled);
  EXPECT_EQ(half.try_clone_in(context).error().to_string(), cancelled);
}
