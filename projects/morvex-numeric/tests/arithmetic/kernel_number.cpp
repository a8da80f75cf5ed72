/*
 * Tests the kernel's arithmetic mostly through tables of text: `check` parses the first operand,
 * `run` picks the operation by name, and the printed result must equal the answer in the row.
 * Refusals are printed too, with a leading "!", so they are tested like results. Values too long
 * or too special for a table are built in code. One test fills the heap to see which operations
 * report that and which throw, and empties it again.
 */
#include "morvex-numeric/src/arithmetic/kernel_number.hpp"

#include <gtest/gtest.h>

#include <cmath>

#include "morvex-numeric/src/policy/context.hpp"
#include "morvex-numeric/tests/numbers.hpp"

using namespace morvex_numeric;

namespace {

// The second operand stays text until an operation with two operands parses it, so rows for one
// operand can leave it empty. A misspelt name gives a text that matches no row's answer.
std::string run(std::string_view operation, const NumericValue& a, std::string_view b) {
  namespace k = kernel_number;
  if (operation == "neg") return show(k::neg(a));
  if (operation == "abs") return show(k::abs(a));
  if (operation == "sqrt") return show(k::sqrt(a));
  if (operation == "factorial") return show(k::factorial(a));
  if (operation == "lossy") return show(k::to_f64_lossy(a));
  if (operation == "add") return show(k::add(a, number(b)));
  if (operation == "mul") return show(k::mul(a, number(b)));
  if (operation == "div") return show(k::div(a, number(b)));
  if (operation == "pow") return show(k::pow(a, number(b)));
  if (operation == "compare") return show(k::compare(a, number(b)));
  return "no such operation";
}

struct Row {
  std::string_view operation, a, b, answer;
};

// EXPECT_EQ lets the remaining rows run after a mismatch, and the message names the row. The whole
// text has to match, including the details of a refusal.
void check(std::initializer_list<Row> rows) {
  for (const Row& row : rows) {
    EXPECT_EQ(run(row.operation, number(row.a), row.b), row.answer)
        << row.operation << "(" << row.a << ", " << row.b << ")";
  }
}

constexpr std::string_view not_lifted =
    "! MORVEX_UNSUPPORTED_OPERATION details={domain=numeric, operation=kernel_lift}";
constexpr std::string_view not_scaled =
    "! MORVEX_UNSUPPORTED_OPERATION details={domain=numeric, operation=complex_scale}";

}  // namespace

// An exact number may meet a double only if it has a fitting double itself. 9007199254740992 is
// 2^53 and passes; one more needs 54 bits and is refused, as 1/3 is. The double sum may still
// round: 2^53 + 1.0 gives 2^53 again. Division refuses a zero divisor of either sign, and does so
// for a complex number before it refuses the lift.
TEST(KernelNumber, ExactAndMachineNumbersMixOnlyWithoutError) {
  check({
      {"add", "1", "1/2", "3/2"},
      {"add", "1/2", "1/2", "1"},
      {"add", "1/6", "1/10", "4/15"},
      {"add", "3/1", "4/1", "7"},
      {"add", "9007199254740992", "1.0", "9007199254740992.0"},
      {"add", "9007199254740993", "1.0", "! MORVEX_PROMOTION_FAILED"},
      {"add", "1/4", "0.5", "0.75"},
      {"add", "0.5", "1/3", "! MORVEX_PROMOTION_FAILED"},
      {"add", "decimal 0.1", "0.2", "0.30000000000000004"},
      {"add", "inf", "-inf", "NaN"},
      {"mul", "2/3", "9/4", "3/2"},
      {"mul", "-3", "-4", "12"},
      {"div", "6", "3", "2"},
      {"div", "1", "-2", "-1/2"},
      {"div", "-2/3", "-4/9", "3/2"},
      {"div", "1.0", "-0.0", "! MORVEX_DIVIDE_BY_ZERO"},
      {"div", "complex 1.0 2.0", "0", "! MORVEX_DIVIDE_BY_ZERO"},
      {"div", "complex 1.0 2.0", "1", not_lifted},
      {"div", "1.0", "NaN", "NaN"},
      {"neg", "0.0", "", "-0.0"},
      {"neg", "decimal 1.5", "", "-1.5"},
      {"neg", "-9223372036854775808", "", "9223372036854775808"},
      {"abs", "-7/2", "", "7/2"},
  });
  // A decimal with no double near it turns its own sign.
  const NumericValue tiny = Decimal::from_dyadic_parts(Dyadic(MagnitudePair(3), -2000), 2);
  // The exponent -2000 lies far below 2^-1074, the smallest double, so a detour through double
  // would end at zero and lose the sign.
  EXPECT_NE(kernel_number::neg(tiny), tiny);
  EXPECT_EQ(kernel_number::neg(kernel_number::neg(tiny)), tiny);
  EXPECT_EQ(kernel_number::abs(kernel_number::neg(tiny)), tiny);
  EXPECT_EQ(kernel_number::abs(tiny), tiny);

  const NumericValue negative_nan = std::copysign(std::nan(""), -1.0);
  // NaN equals nothing and is not less than zero, so only the sign bit can show whether `abs`
  // worked.
  EXPECT_FALSE(std::signbit(*kernel_number::abs(negative_nan).get_if<double>()));
}

// A result whose imaginary part is zero comes back as a plain number: (1 + 2i)(1 - 2i) is 5.0. An
// exact 0 as factor gives an exact 0, and 0.0 gives 0.0, but infinity times 0 is refused as a NaN.
// A fraction may scale a complex number, yet not be added to one.
TEST(KernelNumber, ComplexValuesAreAddedAndMultiplied) {
  check({
      {"add", "complex 1.0 2.0", "1", "complex 2.0 2.0"},
      {"add", "0.5", "complex 1.0 2.0", "complex 1.5 2.0"},
      {"add", "complex 1.0 2.0", "complex 3.0 -2.0", "4.0"},
      {"add", "complex 1.0 2.0", "1/2", not_lifted},
      {"add", "complex 1.0 2.0", "9007199254740993", "! MORVEX_PROMOTION_FAILED"},
      {"mul", "complex 1.0 2.0", "complex 1.0 -2.0", "5.0"},
      {"mul", "complex 1.0 2.0", "0", "0"},
      {"mul", "complex 1.0 2.0", "0.0", "0.0"},
      {"mul", "complex 1.0 2.0", "complex 3.0 -1.0", "complex 5.0 5.0"},
      {"mul", "complex 1.5 -2.0", "2", "complex 3.0 -4.0"},
      {"mul", "1/2", "complex 1.0 -2.0", "complex 0.5 -1.0"},
      {"mul", "complex 1.0 2.0", "1152921504606846977",
       "! MORVEX_PROMOTION_FAILED details={domain=numeric, operation=complex_scale}"},
      {"mul", "complex inf 0.0", "0",
       "! MORVEX_NUMERIC_CONVERSION_FORBIDDEN details={domain=numeric, operation=complex_nan}"},
      {"neg", "complex 1.0 -2.0", "", "complex -1.0 2.0"},
      {"abs", "complex 3.0 -4.0", "", "5.0"},
  });
  const NumericValue with_decimal =
      Complex::try_new(std::move(*number("decimal 1.0").get_if<Decimal>()), 2.0, BranchPolicy::Principal).value();
  // The same factor 2 is accepted in the table above, where both parts are doubles; one Decimal
  // part is enough for a refusal.
  EXPECT_EQ(run("mul", with_decimal, "2"), not_scaled);
}

// "none" means that there is no order: for NaN, and for a complex number even when its imaginary
// part is zero. 18446744073709551615 is 2^64 - 1, whose 64 bits read as a signed number are -1,
// hence the comparison with -1.
TEST(KernelNumber, ComparesAcrossKinds) {
  check({
      {"compare", "1", "NaN", "none"},
      {"compare", "1/3", "0.5", "less"},
      {"compare", "-1/2", "1/3", "less"},
      {"compare", "7/2", "3", "greater"},
      {"compare", "-0.0", "0", "equal"},
      {"compare", "complex 1.0 0.0", "1", "none"},
      {"compare", "18446744073709551615", "-1", "greater"},
      {"lossy", "1/3", "", "0.3333333333333333"},
      {"lossy", "NaN", "", "NaN"},
      {"lossy", "complex 1.0 0.0", "", "none"},
  });
}

TEST(KernelNumber, LongNumbers) {
  const auto power = [](int64_t base, int64_t exponent) { return kernel_number::pow(base, exponent).value(); };
  const NumericValue googol = power(10, 100), huge = power(10, 400);
  // Both ways around the same numbers; the last decides between a fraction and an integer.
  EXPECT_EQ(kernel_number::div(kernel_number::mul(googol, huge).value(), huge).value(), googol);
  // 10 and 3 have no common factor, so nothing cancels and the result stays a fraction.
  const NumericValue fraction = kernel_number::div(googol, power(3, 200)).value();
  EXPECT_EQ(fraction.kind(), NumericKind::Rational);
  EXPECT_EQ(kernel_number::mul(fraction, power(3, 200)).value(), googol);
  // The fraction is about 4·10^4; next to 10^100 a double would lose it altogether, so only exact
  // sums bring it back.
  const NumericValue rest =
      kernel_number::add(kernel_number::add(fraction, googol).value(), kernel_number::neg(googol)).value();
  EXPECT_EQ(rest, fraction);
  EXPECT_EQ(show(kernel_number::pow(kernel_number::pow(fraction, 10).value(), number("1/10"))), show(fraction));
  EXPECT_EQ(show(kernel_number::sqrt(huge)), show(power(10, 200)));

  // 10^400 is beyond the largest double, about 1.8·10^308, so it cannot be compared with one or
  // turned into one.
  EXPECT_EQ(kernel_number::compare(huge, 1.0), std::nullopt);
  EXPECT_EQ(kernel_number::compare(googol, 1e100), std::strong_ordering::equal);  // compared as doubles
  EXPECT_EQ(kernel_number::compare(kernel_number::neg(huge), fraction), std::strong_ordering::less);
  EXPECT_EQ(kernel_number::to_f64_lossy(huge), std::nullopt);
  // 10^100 contains 5^100, which needs 233 bits, so no double holds it exactly. Comparing rounds
  // it, adding refuses it.
  EXPECT_EQ(show(kernel_number::add(googol, 1.0)), "! MORVEX_PROMOTION_FAILED");

  // Length, leading digits and digit sum stand in for the 35660 digits themselves.
  const std::string factorial = show(kernel_number::factorial(10000));
  EXPECT_EQ(factorial.size(), 35660u);
  EXPECT_TRUE(factorial.starts_with("28462596809170545189"));
  int digit_sum = 0;
  for (char digit : factorial) digit_sum += digit - '0';
  EXPECT_EQ(digit_sum, 149346);
  EXPECT_EQ(kernel_number::pow(2, 10000).value(), kernel_number::pow(number("1/2"), -10000).value());

  // The sums start with small parts and end with a denominator of more than 128 bits, so the
  // additions pass from short numbers to long ones.
  NumericValue harmonic = 0;
  for (int64_t n = 1; n <= 100; ++n)
    harmonic = kernel_number::add(harmonic, NumericValue::rational_i64(1, n).value()).value();
  EXPECT_EQ(show(harmonic), "14466636279520351160221518043104131447711/2788815009188499086581352357412492142272");
}

TEST(KernelNumber, AFullHeapIsRefusedWhereThereIsAWayToSaySo) {
  // 2^20 limbs of 8 bytes make 8 MiB, so what is left once a clone has failed cannot hold another
  // number of this size.
  const NumericValue large = Integer(Natural::from_limbs(std::vector<uint64_t>(1 << 20, 3)).value());
  std::vector<NumericValue> kept;
  EXPECT_THROW(for (;;) kept.push_back(large.clone()), HeapExhausted);
  // Only the start of the message is compared, since the amount after `got=` depends on how full
  // the heap is.
  const auto refused = [](const auto& outcome) {
    return !outcome &&
           outcome.error().to_string().starts_with("MORVEX_NUMERIC_RESOURCE_LIMIT details={domain=numeric, got=");
  };
  EXPECT_TRUE(refused(kernel_number::add(large, 1)));
  EXPECT_TRUE(refused(kernel_number::add(large, number("1/2"))));
  EXPECT_TRUE(refused(kernel_number::mul(large, 2)));
  EXPECT_TRUE(refused(kernel_number::div(large, 2)));
  // Even the first power is refused, although its value is the operand itself.
  EXPECT_TRUE(refused(kernel_number::pow(large, 1)));
  EXPECT_TRUE(refused(kernel_number::pow(large, 2)));
  // `neg` returns a plain value and has no refusal to give, so it throws.
  EXPECT_THROW(kernel_number::neg(large), HeapExhausted);
  // With the copies gone, the sum refused above succeeds.
  kept.clear();
  EXPECT_TRUE(kernel_number::add(large, 1));
}

// Zero to the power zero is refused, but another base gives an exact 1, even 2.5. A double with a
// whole value counts as a whole exponent, so 2 to the -1.0 is the exact 1/2. Fractional exponents
// need an exact root: -8 to the 2/3 is (-2)^2 = 4, and the root of 2 is refused unless base and
// exponent are doubles.
TEST(KernelNumber, PowersAndRootsAreExactOrRefused) {
  // 4294967298 is 2^32 + 2 and would turn into 2 if cut to 32 bits; -9223372036854775808 has no
  // positive counterpart in 64 bits. The root of 2/9 is "none" because 2 is no square, though 9
  // is. 20 is the last factorial that fits a signed 64-bit number.
  check({
      {"pow", "0", "0", "! MORVEX_DOMAIN_ERROR"},
      {"pow", "0.0", "0", "! MORVEX_DOMAIN_ERROR"},
      {"pow", "2.5", "0", "1"},
      {"pow", "2", "0.0", "1"},
      {"pow", "complex 1.0 2.0", "1", "complex 1.0 2.0"},
      {"pow", "complex 1.0 2.0", "2", not_lifted},
      {"pow", "4", "-1", "1/4"},
      {"pow", "0", "-1", "! MORVEX_DIVIDE_BY_ZERO"},
      {"pow", "0", "-3", "! MORVEX_DIVIDE_BY_ZERO"},
      {"pow", "2", "-1.0", "1/2"},
      {"pow", "2", "-3", "1/8"},
      {"pow", "-2/3", "3", "-8/27"},
      {"pow", "2", "10001", "! MORVEX_EXPONENT_OUT_OF_RANGE"},
      {"pow", "1/2", "4294967298", "! MORVEX_EXPONENT_OUT_OF_RANGE"},
      {"pow", "2", "-9223372036854775808", "! MORVEX_EXPONENT_OUT_OF_RANGE"},
      {"pow", "8", "1/3", "2"},
      {"pow", "-8", "1/3", "-2"},
      {"pow", "-8", "2/3", "4"},
      {"pow", "4", "-1/2", "1/2"},
      {"pow", "4/9", "3/2", "8/27"},
      {"pow", "8", "1/20001", "! MORVEX_EXPONENT_OUT_OF_RANGE details={domain=numeric, operation=int_nth_root}"},
      {"pow", "2", "1/2", "! MORVEX_UNSUPPORTED_OPERATION"},
      {"pow", "-4", "1/2", "! MORVEX_UNSUPPORTED_OPERATION"},
      {"pow", "2", "0.5", "! MORVEX_UNSUPPORTED_OPERATION"},
      {"pow", "2.0", "1/2", "! MORVEX_UNSUPPORTED_OPERATION"},
      {"pow", "2", "1/4294967296", "! MORVEX_DOMAIN_ERROR"},
      {"pow", "2.0", "0.5", "1.4142135623730951"},
      {"pow", "2.0", "3", "8.0"},
      {"pow", "2.0", "1152921504606846976", "! MORVEX_EXPONENT_OUT_OF_RANGE"},
      {"sqrt", "16", "", "4"},
      {"sqrt", "15", "", "none"},
      {"sqrt", "-4", "", "none"},
      {"sqrt", "9/4", "", "3/2"},
      {"sqrt", "2/9", "", "none"},
      {"sqrt", "-0.0", "", "-0.0"},
      {"sqrt", "-1.0", "", "none"},
      {"sqrt", "complex 1.0 0.0", "", not_lifted},
      {"factorial", "0", "", "1"},
      {"factorial", "20", "", "2432902008176640000"},
      {"factorial", "5/1", "", "120"},
      {"factorial", "10001", "", "! MORVEX_DOMAIN_ERROR"},
      {"factorial", "-1", "", "! MORVEX_DOMAIN_ERROR"},
      {"factorial", "5.0", "", "! MORVEX_TYPE_MISMATCH"},
      {"factorial", "5/2", "", "! MORVEX_TYPE_MISMATCH"},
      {"factorial", "-5/1", "", "! MORVEX_TYPE_MISMATCH"},
  });
}
