/*
 * Checks unsigned integers of any length, held as limbs with the least significant first. Small
 * tables follow carries across limbs and show how an operation asks its context for limbs and
 * looks at cancellation before it works. Later tests cover modular powers, halving, decimal text,
 * the byte format and the plain forms that end the process where a try_ form would return a
 * diagnostic.
 */
#include "morvex-numeric/src/value/natural.hpp"

#include <gtest/gtest.h>

#include "morvex-numeric/src/kernel/power.hpp"
#include "morvex-numeric/src/policy/context.hpp"
#include "morvex-numeric/tests/kernel/limbs.hpp"

namespace morvex_numeric {
namespace {

// The largest limb, 2^64 - 1; adding one to it is the shortest way to force a carry.
constexpr Limb full = ~Limb{0};

std::string show(const Result<Natural>& outcome) {
  return outcome ? outcome->structural_text() : "! " + outcome.error().to_string();
}

TEST(Natural, AddsAndMultipliesOneLimb) {
  // With B = 2^64, {full, full} is B^2 - 1. Adding B - 1 gives B^2 + B - 2, or {full - 1, 0, 1},
  // and multiplying by B - 1 gives B^3 - B^2 - B + 1, or {1, full, full - 1}. The sum of three
  // full limbs and 1 carries through to a fourth.
  const struct {
    std::vector<uint64_t> a;
    uint64_t v;
    std::vector<uint64_t> sum, product;
  } cases[] = {
      {{0}, 0, {0}, {0}},
      {{0}, 5, {5}, {0}},
      {{full}, 1, {0, 1}, {full}},
      {{full, full}, full, {full - 1, 0, 1}, {1, full, full - 1}},
      {{full, full, full}, 1, {0, 0, 0, 1}, {full, full, full}},
      {{0, 0, 1}, 0, {0, 0, 1}, {0}},
      {{1, 2, 3}, full, {0, 3, 3}, {full, full - 1, full - 1, 2}},
  };
  for (const auto& [a, v, sum, product] : cases) {
    const Natural natural = *Natural::from_limbs(a);
    EXPECT_EQ(Natural::add_u64(natural, v), *Natural::from_limbs(sum));
    EXPECT_EQ(Natural::mul_u64(natural, v), *Natural::from_limbs(product));
  }
}

// The request is an upper bound taken from the operand's length, not the size of the result: 1 + 1
// fits one limb but asks for two. Adding and multiplying ask for one limb more than the operand
// has, squaring for twice as many. Zero counts as no limbs when adding, and its product needs no
// budget.
TEST(Natural, AsksForLimbsByTheLengthOfItsOperand) {
  const auto limit = [](int got, int max) {
    return "! MORVEX_NUMERIC_RESOURCE_LIMIT details={domain=numeric, got=" + std::to_string(got) +
           ", kind=limbs, max=" + std::to_string(max) + "}";
  };
  // Lambdas without captures, so that they fit the same function pointer type as try_sqr in the
  // table.
  const auto add = [](const Natural& a, NumericContext& context) { return Natural::try_add_u64(a, 1, context); };
  const auto mul = [](const Natural& a, NumericContext& context) { return Natural::try_mul_u64(a, 2, context); };
  const struct {
    Result<Natural> (*operation)(const Natural&, NumericContext&);
    std::vector<uint64_t> operand;
    uint32_t budget;
    std::string answer;
  } cases[] = {
      {add, {0}, 0, limit(1, 0)},
      {add, {1}, 1, limit(2, 1)},
      {add, {1, 1}, 2, limit(3, 2)},
      {mul, {0}, 0, "Natural { limbs: [0] }"},
      {mul, {1}, 1, limit(2, 1)},
      {mul, {1, 1, 1}, 3, limit(4, 3)},
      {Natural::try_sqr, {1}, 1, limit(2, 1)},
      {Natural::try_sqr, {1, 1}, 3, limit(4, 3)},
      {Natural::try_sqr, {1, 1, 1}, 6, "Natural { limbs: [1, 2, 3, 2, 1] }"},
      {Natural::try_sqr, {uint64_t{1} << 32}, 2, "Natural { limbs: [0, 1] }"},
  };
  for (const auto& row : cases) {
    NumericContext context = NumericContext::assemble({}, row.budget, morvex_gc::GcHeap::shared_default());
    EXPECT_EQ(show(row.operation(*Natural::from_limbs(row.operand), context)), row.answer) << &row - cases;
    // Cancellation wins over the limb budget: rows that were refused for their size now report the
    // cancellation, as does the product of zero.
    context.cancel = true;
    EXPECT_EQ(show(row.operation(*Natural::from_limbs(row.operand), context)),
              "! MORVEX_NUMERIC_CANCELLED details={domain=numeric, kind=cancelled}");
  }
}

TEST(Natural, PowersModuloCheckTheirModulusFirst) {
  // Two zero limbs are still a zero modulus, although the slice is not empty.
  const std::vector<uint64_t> zero = {0, 0}, one = {1}, three = {3}, seven = {7}, ten = {10};
  NumericContext context = NumericContext::assemble({}, 1, morvex_gc::GcHeap::shared_default());
  EXPECT_EQ(show(Natural::try_mod_pow_limbs(ten, three, zero, context)),
            "! MORVEX_MODULUS_INVALID details={domain=numeric, operation=natural_mod_pow, reason=modulus_zero}");
  // Modulo 1 the power with exponent 0 is 0, not 1.
  EXPECT_EQ(show(Natural::try_mod_pow_limbs(ten, zero, one, context)), "Natural { limbs: [0] }");
  EXPECT_EQ(show(Natural::try_mod_pow_limbs(ten, zero, seven, context)), "Natural { limbs: [1] }");
  EXPECT_EQ(Natural::mod_pow(Natural(10), Natural(3), Natural(7)), Natural(6));
  // A budget that is lowered later takes effect on the next call with the same context.
  context.max_limbs = 0;
  EXPECT_EQ(Natural::try_mod_pow_limbs(ten, three, seven, context).error().code(),
            morvex_types::DiagnosticCode::NumericResourceLimit);
}

TEST(Natural, HalvesInPlace) {
  // The bit shifted out of a limb must enter the one below, and an emptied top limb must go: 2^128
  // takes three limbs, its half 2^127 only two.
  const std::vector<uint64_t> cases[][2] = {
      {{0}, {0}}, {{1}, {0}}, {{0, 1}, {uint64_t{1} << 63}}, {{0, 0, 1}, {0, uint64_t{1} << 63}}};
  for (const auto& [value, half] : cases) {
    Natural natural = *Natural::from_limbs(value);
    natural.div2();
    EXPECT_EQ(natural, *Natural::from_limbs(half));
  }
}

TEST(Natural, IsReadFromItsOwnText) {
  EXPECT_EQ(Natural::decimal_from_limbs({}), "0");
  // A sign is not accepted, not even for zero, and neither are spaces or separators. The last text
  // has a bad character after 40 digits, so a long valid start must not be enough.
  for (const char* text : {"", "+1", " 1", "1 ", "1_0", "-0", "1234567890123456789012345678901234567890x"})
    EXPECT_FALSE(Natural::parse(text)) << text;
  EXPECT_EQ(*Natural::parse("007"), Natural(7));

  const std::vector<uint64_t> ten = {10}, one = {1};
  // Nineteen decimal digits are the most that fit a limb whatever they are, so the lengths gather
  // around 19 and include multiples of it such as 38, 570 and 1216. A power of ten exposes a lost
  // zero, and the nines just below it a wrong length.
  for (const uint32_t zeros : {1, 18, 19, 20, 38, 76, 570, 700, 1216, 1217, 5000, 40000}) {
    const kernel::LimbVector power = kernel::pow(ten, zeros);
    EXPECT_EQ(Natural::decimal_from_limbs(power), "1" + std::string(zeros, '0')) << zeros;
    EXPECT_EQ(Natural::decimal_from_limbs(kernel::sub_n(power, one)), std::string(zeros, '9')) << zeros;
    EXPECT_EQ(*Natural::parse("000" + std::string(zeros, '9')), *Natural::from_limbs(kernel::sub_n(power, one)));
  }
  Random random;
  for (int round = 0; round < 300; ++round) {
    // Each tenth round may draw up to 500 limbs, to take long numbers through both directions.
    const Natural natural = *Natural::from_limbs(random_limbs(random, 1 + random.below(round % 10 == 0 ? 500 : 50)));
    ASSERT_EQ(*Natural::parse(natural.to_decimal_string()), natural);
  }
}

TEST(Natural, IsWrittenAsCountAndLimbs) {
  std::vector<uint8_t> bytes;
  Natural::wire_encode_limbs(std::vector<uint64_t>{0, 0}, bytes);
  Natural::wire_encode_limbs(std::vector<uint64_t>{0x0102, 1}, bytes);
  // Four bytes of count and eight bytes per limb, the lowest byte first. Zero limbs at the top are
  // not written, but zero itself keeps one limb, and the second call appends to the bytes of the
  // first.
  EXPECT_EQ(bytes, (std::vector<uint8_t>{1, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0,  //
                                         2, 0, 0, 0, 2, 1, 0, 0, 0, 0, 0, 0, 1, 0, 0, 0, 0, 0, 0, 0}));
}

// These forms have no way to report a failure, so a broken precondition stops the process with its
// message.
TEST(NaturalDeathTest, StopsAtABrokenPrecondition) {
  EXPECT_DEATH(Natural::sub(Natural(1), Natural(2)), "natural sub precondition or unbounded default");
  EXPECT_DEATH(Natural::div_rem(Natural(1), Natural()), "div_rem divisor non-zero and unbounded default");
  EXPECT_DEATH(Natural::mod_pow(Natural(1), Natural(1), Natural()), "mod_pow modulus non-zero and unbounded default");
}

}  // namespace
}  // namespace morvex_numeric
