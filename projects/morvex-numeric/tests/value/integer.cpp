/*
 * Checks signed integers of any length: division, ring laws, conversion to machine numbers,
 * parsing, powers, roots, and behaviour when heap or stack is scarce. Fixed tables pin the
 * borders, and random values then test laws that tie the operations to each other, so no second
 * implementation is needed. The show overloads turn values, absent values and refusals into text,
 * which lets one table column expect any of them. Many operations come in a plain form and a try_
 * form with a context, and both must agree.
 */
#include "morvex-numeric/src/value/integer.hpp"

#include <gtest/gtest.h>
#include <pthread.h>

#include <cmath>

#include "morvex-numeric/src/policy/context.hpp"
#include "morvex-numeric/tests/kernel/limbs.hpp"

namespace morvex_numeric {
namespace {

using morvex_types::DiagnosticCode;

// For text that is known to be a number; value() throws when parsing gave nothing.
Integer integer(std::string_view text) { return Integer::parse(text).value(); }

std::string show(const Integer& value) { return value.to_decimal_string(); }
// Roots come with a flag that tells whether the power of the root gives the value back.
std::string show(const std::pair<Integer, bool>& root) { return show(root.first) + (root.second ? " exact" : ""); }
template <class T>
std::string show(const Result<T>& outcome) {
  return outcome ? show(*outcome) : "! " + outcome.error().to_string();
}
template <class T>
std::string show(const std::optional<T>& value) {
  return value ? show(*value) : "none";
}

const std::string two_64 = "18446744073709551616", two_128 = "340282366920938463463374607431768211456";

// Truncating division gives the remainder the sign of the dividend, while the Euclidean remainder
// is never negative. For -7 and 2 the first gives -3 and -1, the second -4 and 1. With a dividend
// of -5 and a divisor of 2^128 the Euclidean remainder is 2^128 - 5, longer than the dividend.
TEST(Integer, DividesWithTheSignsOfItsTwoConventions) {
  const struct {
    std::string a, b, quotient, remainder, euclidean;
  } cases[] = {
      {"7", "2", "3", "1", "1"},
      {"-7", "2", "-3", "-1", "1"},
      {"7", "-2", "-3", "1", "1"},
      {"-7", "-2", "3", "-1", "1"},
      {"-6", "3", "-2", "0", "0"},
      {"0", "-5", "0", "0", "0"},
      {"5", two_64, "0", "5", "5"},
      {"-5", two_128, "0", "-5", "340282366920938463463374607431768211451"},
      {"-" + two_128, two_64, "-" + two_64, "0", "0"},
      {"-" + two_128, "-3", "113427455640312821154458202477256070485", "-1", "2"},
  };
  NumericContext context = NumericContext::portable_default();
  for (const auto& row : cases) {
    const Integer a = integer(row.a), b = integer(row.b);
    EXPECT_EQ(show(Integer::div(a, b)), row.quotient) << row.a << " / " << row.b;
    EXPECT_EQ(show(Integer::rem(a, b)), row.remainder) << row.a << " / " << row.b;
    EXPECT_EQ(show(Integer::rem_euclid(a, b)), row.euclidean) << row.a << " / " << row.b;
    const auto [quotient, remainder] = *Integer::try_div_rem_euclid(a, b, context);
    EXPECT_EQ(show(remainder), row.euclidean);
    // The table lists no Euclidean quotient, so it is checked by putting the dividend together
    // again.
    EXPECT_EQ(Integer::add(Integer::mul(quotient, b), remainder), a);
  }
  const auto by_zero = [](std::string_view operation) {
    return "! MORVEX_NUMERIC_DIVISION_BY_ZERO details={domain=numeric, operation=" + std::string(operation) + "}";
  };
  // One dividend of a single limb and one of three, so that the zero divisor is met at both sizes.
  for (const Integer& a : {Integer(7), integer(two_128)}) {
    EXPECT_EQ(show(Integer::div(a, 0)), by_zero("div_rem_trunc"));
    EXPECT_EQ(show(Integer::rem(a, 0)), by_zero("div_rem_trunc"));
    EXPECT_EQ(show(Integer::rem_euclid(a, 0)), by_zero("div_rem_euclid"));
  }
}

// Magnitudes around the borders of the short paths, and long ones.
Integer random_integer(Random& random) {
  // Three draws in four stay short, where carries and borrows move a value between inline and heap
  // storage.
  auto limbs = random_limbs(random, 1 + random.below(random.one_in(4) ? 12 : 3));
  // Zero, one and two are mixed in on purpose, since random limbs would hardly ever produce them.
  // A zero drawn with a minus sign is harmless because from_mag_sign drops the sign.
  if (random.one_in(8)) limbs = {random.below(3)};
  return Integer::from_mag_sign(*Natural::from_limbs(std::move(limbs)), random.one_in(2));
}

TEST(Integer, KeepsTheLawsOfArithmetic) {
  Random random;
  NumericContext context = NumericContext::portable_default();
  for (int round = 0; round < 20000; ++round) {
    const Integer a = random_integer(random), b = random_integer(random), c = random_integer(random);
    const Integer sum = Integer::add(a, b), product = Integer::mul(a, b);
    // Subtracting undoes adding, so a wrong carry in one would have to be matched by the same
    // error in the other.
    ASSERT_EQ(Integer::sub(sum, b), a);
    ASSERT_EQ(Integer::sub(a, b), Integer::neg(Integer::sub(b, a)));
    ASSERT_EQ(Integer::mul(sum, c), Integer::add(Integer::mul(a, c), Integer::mul(b, c)));
    // Ties the comparison operators to the sign of the difference.
    ASSERT_EQ(Integer::sub(a, b).sign(), a < b ? Sign::Negative : a == b ? Sign::Zero : Sign::Positive);
    ASSERT_EQ(*Integer::try_add(a, b, context), sum);
    ASSERT_EQ(*Integer::try_sub(sum, b, context), a);
    ASSERT_EQ(*Integer::try_mul(a, b, context), product);
    ASSERT_EQ(*Integer::try_neg(a, context), Integer::neg(a));
    ASSERT_EQ(*Integer::try_abs(a, context), Integer::abs(a));
    ASSERT_EQ(integer(show(a)), a);
    const Integer divisor = Integer::gcd(a, b);
    ASSERT_FALSE(divisor.is_negative());
    ASSERT_EQ(*Integer::try_gcd(a, b, context), divisor);
    // Division needs a nonzero b, which also makes the common divisor nonzero for the lines that
    // follow.
    if (b.is_zero()) continue;
    ASSERT_TRUE(Integer::rem(a, divisor)->is_zero() && Integer::rem(b, divisor)->is_zero());
    const auto [quotient, remainder] = *Integer::div_rem_trunc(a, b);
    // Together these three fix the result: the parts give a again, the remainder is smaller than b
    // in magnitude, and it has the sign of a unless it is zero.
    ASSERT_EQ(Integer::add(Integer::mul(quotient, b), remainder), a);
    ASSERT_LT(Integer::abs(remainder), Integer::abs(b));
    ASSERT_TRUE(remainder.is_zero() || remainder.is_negative() == a.is_negative());
  }
}

TEST(Integer, ZeroHasNoSign) {
  // Zeros from different sources: parsing, construction, cancelling, multiplying, negating, a
  // quotient truncated from -1/2, and an even division.
  for (const Integer& zero : {integer("-0"), Integer::from_mag_sign(Natural(), true), Integer::add(-5, 5),
                              Integer::mul(-3, 0), Integer::neg(0), *Integer::div(-1, 2), *Integer::rem(-4, 2)}) {
    EXPECT_EQ(show(zero), "0");
    EXPECT_FALSE(zero.is_negative());
    // Header 0 is one inline limb without a sign, so these zeros do not differ in representation
    // either.
    EXPECT_EQ(zero.pair().header(), 0u);
  }
}

TEST(Integer, BecomesAMachineNumberWhereItFits) {
  // The exact conversion stops at a magnitude of 2^53: 2^63 is refused although a double can hold
  // it. The approximate one rounds to nearest, ties to even. Doubles near 2^65 are 2^13 apart, so
  // 2^65 + 4096 is a tie and falls to 2^65, while one more goes up.
  const struct {
    std::string value;
    std::optional<int64_t> signed_64;
    std::optional<uint64_t> unsigned_64;
    std::optional<double> exact, approximate;
  } cases[] = {
      {"0", 0, 0, 0.0, 0.0},
      {"-9223372036854775808", INT64_MIN, {}, {}, -0x1p63},
      {"9223372036854775808", {}, uint64_t{1} << 63, {}, 0x1p63},
      {"9007199254740992", 9007199254740992, 9007199254740992u, 0x1p53, 0x1p53},
      {"9007199254740993", 9007199254740993, 9007199254740993u, {}, 0x1p53},
      {"-9007199254740995", -9007199254740995, {}, {}, -0x1.0000000000002p53},
      {two_64, {}, {}, {}, 0x1p64},
      {"36893488147419107328", {}, {}, {}, 0x1p65},  // half a unit above 2^65
      {"36893488147419107329", {}, {}, {}, 0x1.0000000000001p65},
      {"-" + two_128, {}, {}, {}, -0x1p128},
  };
  for (const auto& row : cases) {
    const Integer value = integer(row.value);
    EXPECT_EQ(value.to_i64(), row.signed_64) << row.value;
    EXPECT_EQ(value.to_u64(), row.unsigned_64) << row.value;
    EXPECT_EQ(value.try_to_f64_exact(), row.exact) << row.value;
    EXPECT_EQ(value.to_f64_approximate(), row.approximate) << row.value;
  }
  EXPECT_EQ(integer(two_128).to_u128(), std::nullopt);
  // 2^128 - 1 is the largest value that fits, with 128 one bits.
  EXPECT_TRUE(Integer::sub(integer(two_128), 1).to_u128() == ~static_cast<unsigned __int128>(0));
  const auto power = [](uint32_t n) { return *Integer::pow_u32(2, n); };
  // The tie would go to the even neighbour 2^1024, which no finite double can hold, so there is no
  // result; one less rounds down to the largest double.
  const Integer above_all = Integer::sub(power(1024), power(970));  // half a unit above the largest double
  EXPECT_EQ(above_all.to_f64_approximate(), std::nullopt);
  EXPECT_EQ(Integer::sub(above_all, 1).to_f64_approximate(), 0x1.fffffffffffffp1023);
  EXPECT_EQ(power(5000).to_f64_approximate(), std::nullopt);
}

TEST(Integer, IsReadWithSignAndWhiteSpace) {
  // White space around the number is dropped, including non-ASCII spaces, but none may stand
  // between sign and digits or inside the digits.
  const std::pair<std::string_view, std::string_view> cases[] = {
      {" 12 ", "12"},  {"+5", "5"},     {"-007", "-7"}, {"\u00a0\u2003-3\u3000\n", "-3"},
      {"", "none"},    {"  ", "none"},  {"+", "none"},  {"-", "none"},
      {"+-1", "none"}, {"- 1", "none"}, {"1.", "none"}, {"1 2", "none"},
  };
  for (const auto& [text, value] : cases) EXPECT_EQ(show(Integer::parse(text)), value) << text;
}

// Exponents up to 10000 are allowed. Above that pow still answers for a zero base, while pow_u32
// refuses it, and a base of one is refused too although its power would be small.
TEST(Integer, PowersHaveALimit) {
  EXPECT_EQ(show(Integer::pow(0, 0)), "1");
  EXPECT_EQ(show(Integer::pow(0, 10001)), "0");
  EXPECT_EQ(show(Integer::pow_u32(0, 10001)), "none");
  EXPECT_EQ(show(Integer::pow(1, 10001)), "none");
  EXPECT_EQ(show(Integer::pow(2, -1)), "none");
  EXPECT_EQ(show(Integer::pow(2, integer(two_128))), "none");
  EXPECT_EQ(show(Integer::pow(-2, 3)), "-8");
  EXPECT_EQ(show(Integer::pow(10, 10000)), "1" + std::string(10000, '0'));
  EXPECT_EQ(show(Integer::pow_u32(-7, 1)), "-7");
  Random random;
  for (int round = 0; round < 100; ++round) {
    const Integer base = random_integer(random);
    const auto exponent = static_cast<uint32_t>(random.below(40));
    // Starting from one also covers exponent 0, for which the expected power is one whatever the
    // base, zero included.
    Integer product = 1;
    for (uint32_t i = 0; i < exponent; ++i) product = Integer::mul(product, base);
    ASSERT_EQ(*Integer::pow_u32(base, exponent), product);
  }
}

TEST(Integer, PowersModuloAreNeverNegative) {
  const auto refusal = [](std::string_view code, std::string_view reason) {
    return "! " + std::string(code) + " details={domain=numeric, operation=mod_pow, reason=" + std::string(reason) +
           "}";
  };
  // A bad modulus is reported ahead of a negative exponent, as the row with exponent -1 and
  // modulus -5 shows.
  const std::string bad_modulus = refusal("MORVEX_MODULUS_INVALID", "modulus_not_positive");
  // The answer lies between 0 and the modulus: (-2)^3 is -8, which gives 2 modulo 5 and 6 modulo
  // 7. Modulo 1 even an exponent of 0 gives 0. The last two rows share an answer because an even
  // exponent removes the sign.
  const struct {
    std::string base, exponent, modulus, answer;
  } cases[] = {
      {"4", "13", "497", "445"},
      {"-2", "3", "5", "2"},
      {"-2", "3", "7", "6"},
      {"5", "0", "1", "0"},
      {"0", "0", "7", "1"},
      {"2", "5", "0", bad_modulus},
      {"2", "-1", "-5", bad_modulus},
      {"2", "-1", "5", refusal("MORVEX_UNSUPPORTED_OPERATION", "negative_exponent_requires_modular_inverse")},
      {"3", "100", "340282366920938463463374607431768211297", "137198176105529391099388227111579164231"},
      {"-3", "100", "340282366920938463463374607431768211297", "137198176105529391099388227111579164231"},
  };
  for (const auto& row : cases)
    EXPECT_EQ(show(Integer::mod_pow(integer(row.base), integer(row.exponent), integer(row.modulus))), row.answer);
}

TEST(Integer, RootsAreRoundedDownAndKnowWhetherTheyAreExact) {
  const auto refusal = [](std::string_view reason) {
    return "! MORVEX_DOMAIN_ERROR details={domain=numeric, operation=int_nth_root, reason=" + std::string(reason) + "}";
  };
  const std::string out_of_range = "! MORVEX_EXPONENT_OUT_OF_RANGE details={domain=numeric, operation=int_nth_root}";
  // The index may not exceed 10000, except that the root of 1 is answered for 10001 too. Negative
  // values are refused even for odd indexes, so -8 has no cube root here, and index 0 is refused
  // even for the value 0. For 2^128 the root of index 127 is 2 without being exact, since 2^127 is
  // smaller, and index 129 leaves 1.
  const struct {
    std::string value;
    uint32_t index;
    std::string root;
  } cases[] = {
      {"27", 3, "3 exact"},
      {"26", 3, "2"},
      {"28", 3, "3"},
      {"16", 2, "4 exact"},
      {"17", 2, "4"},
      {"15", 2, "3"},
      {"5", 1, "5 exact"},
      {"0", 7, "0 exact"},
      {"1", 10001, "1 exact"},
      {"2", 10000, "1"},
      {"2", 10001, out_of_range},
      {"0", 0, refusal("zero_index")},
      {"-8", 3, refusal("negative")},
      {two_128, 2, two_64 + " exact"},
      {two_128, 128, "2 exact"},
      {two_128, 127, "2"},
      {two_128, 129, "1"},
  };
  for (const auto& row : cases)
    EXPECT_EQ(show(Integer::int_nth_root(integer(row.value), row.index)), row.root) << row.value << ", " << row.index;
  EXPECT_EQ(show(Integer::int_sqrt(-1)),
            "! MORVEX_DOMAIN_ERROR details={domain=numeric, operation=int_sqrt, reason=negative}");
  const Integer power = *Integer::pow_u32(10, 10000);
  EXPECT_EQ(show(Integer::int_nth_root(power, 10000)), "10 exact");
  EXPECT_EQ(show(Integer::int_sqrt(power)), "1" + std::string(5000, '0'));

  Random random;
  for (int round = 0; round < 2000; ++round) {
    const Integer root = Integer::abs(random_integer(random));
    // Indexes run from 2 to 7 in most rounds; each twentieth round draws from a wider range to
    // reach much longer powers.
    const auto index = static_cast<uint32_t>(2 + random.below(round % 20 == 0 ? 300 : 6));
    const Integer power = *Integer::pow_u32(root, index);
    // The neighbours below do not follow the pattern for 0 and 1: 0 - 1 is negative and refused,
    // and 1 - 1 has the exact root 0.
    if (root <= 1) continue;
    ASSERT_EQ(show(Integer::int_nth_root(power, index)), show(root) + " exact") << index;
    // One below a perfect power the root drops by one, and one above it stays but is no longer
    // exact, so an error of one in either direction is caught.
    ASSERT_EQ(show(Integer::int_nth_root(Integer::sub(power, 1), index)), show(Integer::sub(root, 1))) << index;
    ASSERT_EQ(show(Integer::int_nth_root(Integer::add(power, 1), index)), show(root)) << index;
  }
}

TEST(Integer, FullHeapIsAFailureThatPasses) {
  // Made before the heap is filled, since its own 248 limbs must find room.
  const Integer factor = *Integer::pow_u32(3, 10000);
  std::vector<Integer> kept;
  // Clones are kept until the heap refuses one, then the next smaller size fills the gaps that are
  // left. After the round with 4 limbs no room remains for a product of several hundred limbs.
  for (const size_t limbs : {1 << 20, 1 << 14, 1 << 8, 4}) {
    const Integer value(*Natural::from_limbs(std::vector<uint64_t>(limbs, 1)));
    try {
      for (;;) kept.push_back(value.clone());
    } catch (const HeapExhausted& full) {
      EXPECT_EQ(full.diagnostic.details().at("kind").to_string(), "arena_bytes");
    }
  }
  // The same condition reaches the caller as an exception from the plain form and as a returned
  // diagnostic from the try_ form.
  EXPECT_THROW(Integer::mul(factor, factor), HeapExhausted);
  NumericContext context = NumericContext::portable_default();
  const auto refused = Integer::try_mul(factor, factor, context);
  ASSERT_FALSE(refused);
  EXPECT_EQ(refused.error().code(), DiagnosticCode::NumericResourceLimit);
  EXPECT_EQ(refused.error().details().at("kind").to_string(), "arena_bytes");
  // Once the kept values are gone the same product must succeed, so a refusal leaves no lasting
  // damage in the heap.
  kept.clear();
  EXPECT_EQ(Integer::mul(factor, factor), *Integer::try_mul(factor, factor, context));
}

TEST(Integer, LongDivisionNeedsLittleStack) {
  pthread_attr_t attributes;
  pthread_attr_init(&attributes);
  // 256 KiB of stack against an operand of about 1.6 MB: working space taken from the stack in
  // proportion to the operand would overflow it. std::thread has no way to set this size, hence
  // pthreads.
  pthread_attr_setstacksize(&attributes, 256 << 10);
  pthread_t thread;
  bool right = false;
  // Captures nothing, so that it converts to the plain function pointer pthread_create takes; the
  // result goes back through the argument.
  const auto run = [](void* right) -> void* {
    // The number is 2^(64 * 200000). Modulo 2^64 + 1, 2^64 counts as -1, and its even power 200000
    // leaves 1.
    std::vector<uint64_t> limbs(200'001);
    limbs.back() = 1;
    const Integer power(*Natural::from_limbs(std::move(limbs)));
    *static_cast<bool*>(right) = Integer::rem(power, integer("18446744073709551617"))->is_one();
    return nullptr;
  };
  ASSERT_EQ(pthread_create(&thread, &attributes, run, &right), 0);
  // The flag may be read only after the join, as the thread writes it.
  pthread_join(thread, nullptr);
  pthread_attr_destroy(&attributes);
  EXPECT_TRUE(right);
}

}  // namespace
}  // namespace morvex_numeric
