/*
 * Builds NumericValues both directly and from text, then checks how they print, compare, copy,
 * answer queries and hash. The fixed list from one_of_each feeds the tests of structural text,
 * copying and domain tags. Those tests refer to its entries by position, so the order of the list
 * is part of what they expect. The table test instead parses its own texts with number() and looks
 * at rendering, the zero and one queries and the integer exponent.
 */
#include "morvex-numeric/src/value/number.hpp"

#include <gtest/gtest.h>

#include "morvex-numeric/src/value/algebraic.hpp"
#include "morvex-numeric/src/value/finite_field.hpp"
#include "morvex-numeric/src/value/modular.hpp"
#include "morvex-numeric/src/value/p_adic.hpp"
#include "morvex-numeric/tests/numbers.hpp"

using namespace morvex_numeric;

namespace {

// One value of each kind and form, with small parts.
std::vector<NumericValue> one_of_each() {
  const auto field = morvex_types::FieldId(2);
  std::vector<NumericValue> values;
  // These six take positions 0 to 5. The tests below split the list by index: the first four can
  // be cloned inline, and from position 5 on the rendered text is the structural one. A new entry
  // in the middle shifts those limits and both expected lists.
  for (const char* text : {"5", "-3/2", "1/1", "2.5", "decimal 1.5", "complex 1.0 -2.0"})
    values.push_back(number(text));
  values.push_back(Interval());
  values.push_back(Interval(Interval::Entire{IntervalDecoration::Trivial}));
  values.push_back(Interval(Interval::Bounded{1.0, 2.0, IntervalDecoration::Certain}));
  values.push_back(
      AlgebraicNumber{Interval::Bounded{1.0, 2.0, IntervalDecoration::Certain}, MinimalPolynomial{{9}, 1}, {9}});
  values.push_back(AlgebraicNumber{Interval::Entire{IntervalDecoration::Ill}, AlgebraicPlaceholder(), {}});
  values.push_back(ModularValue::new_interned(3, morvex_types::ModulusId(1)));
  values.push_back(ModularValue::new_embedded(3, Modulus::make(7).value()));
  FiniteFieldValue element{{}, field, {}};
  element.coefficients.push_back(5);
  values.push_back(std::move(element));
  values.push_back(PAdicValue{{1, 2}, 5, 3});
  return values;
}

}  // namespace

// The texts fix the stored form, not just the value. The entry 1/1 stays a Rational with
// denominator 1 instead of becoming an Integer. The decimal 1.5 is held as significand 3 with
// exponent -1, which is 3 * 2^-1, so the exponent counts powers of two.
TEST(NumericValue, TextsOfEveryKind) {
  const std::vector<std::string> expected = {
      "Integer(Integer { inner: MagnitudePair { mode: Limb1, limbs: [5] } })",
      "Rational(Rational { numer: Integer { inner: MagnitudePair { mode: Limb1, limbs: [3] } }, denom: Integer { "
      "inner: "
      "MagnitudePair { mode: Limb1, limbs: [2] } } })",
      "Rational(Rational { numer: Integer { inner: MagnitudePair { mode: Limb1, limbs: [1] } }, denom: Integer { "
      "inner: "
      "MagnitudePair { mode: Limb1, limbs: [1] } } })",
      "Real(Machine(2.5))",
      "Real(Decimal(Decimal { sign: Positive, significand: Natural { limbs: [3] }, exponent: -1, precision_bits: 53 "
      "}))",
      "Complex(Complex { re: Machine(1.0), im: Machine(-2.0), branch: Principal })",
      "Interval(Empty)",
      "Interval(Entire { decoration: Trivial })",
      "Interval(Bounded { lower: Machine(1.0), upper: Machine(2.0), decoration: Certain })",
      "Algebraic(AlgebraicNumber { minimal_polynomial: PolynomialFingerprint(9), isolating_interval: Bounded { lower: "
      "Machine(1.0), upper: Machine(2.0), decoration: Certain }, representation: MinimalPolynomial { polynomial: "
      "PolynomialFingerprint(9), root_index: 1 } })",
      "Algebraic(AlgebraicNumber { minimal_polynomial: PolynomialFingerprint(0), isolating_interval: Entire { "
      "decoration: "
      "Ill }, representation: Placeholder })",
      "Modular(ModularValue { residue: [3], binding: Interned(ModulusId(1)) })",
      "Modular(ModularValue { residue: [3], binding: Embedded(Modulus { limbs: [7] }) })",
      "FiniteField(FiniteFieldValue { field: FieldId(2), presentation: FieldPresentationId(0), repr: "
      "Coefficients([Integer "
      "{ inner: MagnitudePair { mode: Limb1, limbs: [5] } }]) })",
      "PAdic(PAdicValue { prime: Integer { inner: MagnitudePair { mode: Limb1, limbs: [5] } }, precision: 3, digits: "
      "[1, "
      "2] })",
  };
  const auto values = one_of_each();
  // This has to stop the test when it fails, because the loop reads expected[i] for every index of
  // values.
  ASSERT_EQ(values.size(), expected.size());
  for (size_t i = 0; i < values.size(); ++i) {
    EXPECT_EQ(values[i].structural_text(), expected[i]);
    // From the complex number on there is no shorter rendering, so both texts agree. The first
    // five entries render as plain numbers, and the table in RendersAndAnswersQueries covers that
    // form.
    if (i > 4) {
      EXPECT_EQ(values[i].to_render_string(), expected[i]);
    }
  }
}

// Compares a clone of each entry with the whole list, so equality has to respect form as well as
// content: the two modular values both hold residue 3 but differ in their binding, and the three
// intervals differ from each other.
TEST(NumericValue, CopiesEqualTheirOriginalAndNothingElse) {
  const auto values = one_of_each();
  for (size_t i = 0; i < values.size(); ++i) {
    NumericValue copy = values[i].clone();
    for (size_t j = 0; j < values.size(); ++j) EXPECT_EQ(copy == values[j], i == j) << i << " " << j;
    // The move empties copy on purpose; the check of its kind below reads the moved-from object.
    NumericValue taken = std::move(copy);
    EXPECT_EQ(taken, values[i]);
    // From position 4 on, a moved-from value has to report kind Integer. The first four are exempt
    // and may keep the kind they had.
    EXPECT_EQ(copy.kind() == NumericKind::Integer || i < 4, true) << "a moved-from number is whole";
    // Inline cloning works for 5, -3/2, 1/1 and 2.5 and gives nothing from the decimal on, the
    // same limit at 4 as above.
    EXPECT_EQ(values[i].clone_inline().has_value(), i < 4);
  }
  // Machine reals compare as IEEE doubles do: NaN differs from itself and the two zeros are equal.
  // Decimals compare with their sign, so their two zeros differ.
  EXPECT_FALSE(number("NaN") == number("NaN"));
  EXPECT_TRUE(number("0.0") == number("-0.0"));
  EXPECT_FALSE(number("decimal 0.0") == number("decimal -0.0"));
}

TEST(NumericValue, RendersAndAnswersQueries) {
  struct Row {
    const char *value, *text;
    bool zero, one, neg_one;
    // Empty where as_integer_exp has no answer. That covers whole numbers outside int64_t, such as
    // 2^63, and machine reals such as 3.0, while 7/1 does give 7.
    std::optional<int64_t> exponent;
  };
  // The rows sit at the edges: both ends of int64_t and the first values past them, 2^64 where a
  // second limb begins, a negative denominator (6/-4 reduces to -3/2), and zeros with a sign,
  // which render without it. A complex zero doesn't count as zero.
  for (const Row& row : {
           Row{"0", "0", true, false, false, 0},
           {"1", "1", false, true, false, 1},
           {"-1", "-1", false, false, true, -1},
           {"-9223372036854775808", "-9223372036854775808", false, false, false, INT64_MIN},
           {"9223372036854775808", "9223372036854775808", false, false, false, {}},
           {"18446744073709551616", "18446744073709551616", false, false, false, {}},
           {"7/1", "7", false, false, false, 7},
           {"1/1", "1", false, true, false, 1},
           {"-1/1", "-1", false, false, true, -1},
           {"6/-4", "-3/2", false, false, false, {}},
           {"3.0", "3", false, false, false, {}},
           {"-0.0", "0", true, false, false, {}},
           {"1.0", "1", false, true, false, {}},
           {"-1.0", "-1", false, false, true, {}},
           {"1e15", "1000000000000000", false, false, false, {}},
           {"1e-7", "0.0000001", false, false, false, {}},
           {"NaN", "NaN", false, false, false, {}},
           {"decimal 0.1", "0.1", false, false, false, {}},
           {"decimal 1.0", "1", false, true, false, {}},
           {"decimal -1.0", "-1", false, false, false, {}},
           {"decimal -0.0", "0", true, false, false, {}},
           {"complex 0.0 0.0",
            "Complex(Complex { re: Machine(0.0), im: Machine(0.0), branch: Principal })",
            false,
            false,
            false,
            {}},
       }) {
    const NumericValue value = number(row.value);
    EXPECT_EQ(value.to_render_string(), row.text);
    EXPECT_EQ(value.is_zero(), row.zero) << row.value;
    EXPECT_EQ(value.is_one(), row.one) << row.value;
    EXPECT_EQ(value.is_neg_one(), row.neg_one) << row.value;
    EXPECT_EQ(value.as_integer_exp(), row.exponent) << row.value;
  }
  EXPECT_EQ(show(NumericValue::rational_i64(4, 2)), "2");
  // The quotient is 2^63, one more than int64_t can hold, so negating the numerator as an int64_t
  // would overflow.
  EXPECT_EQ(show(NumericValue::rational_i64(INT64_MIN, -1)), "9223372036854775808");
  // A zero denominator and a non-finite double come back as errors, which show prints behind an
  // exclamation mark.
  EXPECT_EQ(show(NumericValue::rational_i64(1, 0)),
            "! MORVEX_DIVIDE_BY_ZERO details={domain=numeric, operation=rational_normalize}");
  EXPECT_EQ(show(NumericValue::decimal_from_f64(__builtin_inf())),
            "! MORVEX_NUMERIC_CONVERSION_FORBIDDEN details={domain=numeric, operation=non_finite_f64}");
}

TEST(NumericValue, DomainTags) {
  const uint64_t prime = 1099511628211;
  // The p-adic entry mixes in two details, one after the other: its precision 3 here, then the
  // digit character of its prime 5 in the last expected value. That second product exceeds 64 bits
  // and wraps, which is well defined for unsigned integers.
  const uint64_t five = 10 * prime + 3;
  // Forms of one kind share a tag where no detail is mixed in: both rationals have 2 and the three
  // intervals 6. The embedded modulus adds its limb 7 and the finite field its id 2, each after a
  // multiplication by prime.
  const std::vector<uint64_t> expected = {
      1, 2, 2, 3, 4, 5, 6, 6, 6, 7, 7, 8, 8 * prime + 7, 9 * prime + 2, five * prime + '5'};
  const auto values = one_of_each();
  // A value added to one_of_each needs its tag at the same position in expected, which is read by
  // index.
  for (size_t i = 0; i < values.size(); ++i) EXPECT_EQ(values[i].fingerprint_domain_tag(), expected[i]) << i;
}
