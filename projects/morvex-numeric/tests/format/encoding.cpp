/*
 * Fixes the byte layout of encoded numeric values, kind by kind, and the reasons for which a value
 * is refused. Rows of values and expected texts are gathered first, then each value is encoded,
 * turned into hex and compared. Multi-byte fields are little-endian, and a magnitude is a
 * four-byte limb count followed by eight-byte limbs.
 */
#include "morvex-numeric/src/format/encoding.hpp"

#include <gtest/gtest.h>

#include "morvex-numeric/src/value/algebraic.hpp"
#include "morvex-numeric/src/value/finite_field.hpp"
#include "morvex-numeric/src/value/modular.hpp"
#include "morvex-numeric/src/value/p_adic.hpp"
#include "morvex-numeric/tests/numbers.hpp"

using namespace morvex_numeric;

namespace {

// Kind, sign, payload and precision: "0 2 01000000 0500000000000000"; blanks in the expected text don't count.
std::string encoded(const NumericValue& value) {
  const auto wire = NumericValueWire::encode(value);
  // A refusal is shown by its reason alone; the error must carry that detail, as the lookup isn't
  // checked.
  if (!wire) return std::get<std::string>(wire.error().details().find("reason")->second.value());
  static constexpr char digits[] = "0123456789abcdef";
  std::string text = std::to_string(wire->kind_code) + std::to_string(wire->sign_code) + ":";
  for (uint8_t byte : wire->payload) text += {digits[byte >> 4], digits[byte & 15]};
  return text + (wire->precision ? "p" + std::to_string(*wire->precision) : "");
}

}  // namespace

TEST(Encoding, BytesOfEveryKind) {
  const auto interval = [](Real lower, Real upper) {
    return Interval(Interval::Bounded{std::move(lower), std::move(upper), IntervalDecoration::Defined});
  };
  std::vector<std::pair<NumericValue, std::string>> rows;
  // Blanks are taken out here once, so the rows can set off their fields.
  const auto row = [&rows](NumericValue value, std::string expected) {
    std::erase(expected, ' ');
    rows.emplace_back(std::move(value), std::move(expected));
  };
  // Zero still takes one limb. The sign code after the kind is 0 for zero, 1 for positive and 2
  // for negative integers.
  row(0, "00: 01000000 0000000000000000");
  row(-5, "02: 01000000 0500000000000000");
  row(number("18446744073709551616"), "01: 02000000 0000000000000000 0100000000000000");
  row(number("-1/2"), "12: 01000000 0100000000000000 01000000 0200000000000000");
  // A machine real keeps sign code 0, even when negative: the sign is the top bit of the double,
  // hence the 80 in the last byte.
  row(-0.0, "20: 00 0000000000000080 p53");
  row(number("inf"), "20: 00 000000000000f07f p53");
  row(number("NaN"), "real_machine_nan");
  // The fields are sign, coefficient 3, exponent -1 and precision 0x35 = 53, and 3 * 2^-1 is 1.5.
  row(number("decimal -1.5"), "22: 01 01000000 0300000000000000 ffffffffffffffff 35000000 p53");
  row(number("decimal -0.0"), "22: 01 01000000 0000000000000000 0000000000000000 35000000 p53");
  row(number("complex 1.0 2.0"), "30: 00 00 00 000000000000f03f 00 00 0000000000000040");
  row(Interval(), "40: 00");
  row(Interval(Interval::Entire{IntervalDecoration::Trivial}), "40: 01 02");
  row(interval(1.0, 2.0), "40: 02 01 00 00 000000000000f03f 00 00 0000000000000040");
  row(interval(1.0, __builtin_nan("")), "real_machine_nan");
  row(AlgebraicNumber{Interval::Entire{IntervalDecoration::Certain}, MinimalPolynomial{{9}, 1}, {9}},
      "50: 01 0900000000000000 01000000 01 00");
  row(AlgebraicNumber{Interval::Entire{IntervalDecoration::Certain}, AlgebraicPlaceholder(), {}},
      "50: 00 0000000000000000 00000000 01 00");
  // The polynomial's id is 9 and the number refers to 8, so the two contradict each other.
  row(AlgebraicNumber{Interval::Entire{IntervalDecoration::Certain}, MinimalPolynomial{{9}, 1}, {8}},
      "algebraic_inconsistent");
  row(AlgebraicNumber{{}, AlgebraicPlaceholder(), {}}, "algebraic_inconsistent");
  FiniteFieldValue element{{}, morvex_types::FieldId(2), morvex_types::FieldPresentationId(3)};
  // An element needs at least one coefficient. The clone keeps the original for the next row,
  // which adds one.
  row(element.clone(), "finite_field_empty");
  element.coefficients.push_back(-5);
  row(std::move(element), "60: 02000000 03000000 01000000 02 01000000 0500000000000000");
  row(ModularValue::new_embedded(0, Modulus::make(7).value()),
      "70: 01000000 0000000000000000 01000000 0700000000000000");
  row(ModularValue::new_interned(3, {}), "modular_interned");
  row(PAdicValue{{1, 2}, 5, 3}, "80: 01000000 0500000000000000 03000000 02000000 01000000 02000000 p24");
  // The precision in bits is 8 per digit, so 3 digits give p24 above; 2^30 digits would give 2^33,
  // which is capped at 2^32 - 1.
  row(PAdicValue{{}, 5, 1u << 30}, "80: 01000000 0500000000000000 00000040 00000000 p4294967295");
  // The last digit may not be 0. The rows below break one rule each: 9 is not prime, the precision
  // is 0, two digits exceed a precision of 1, and digit 5 is out of range for prime 5.
  row(PAdicValue{{1, 0}, 5, 2}, "padic_unnormalized");
  row(PAdicValue{{}, 9, 2}, "padic_bad_prime");
  row(PAdicValue{{}, 5, 0}, "padic_precision_zero");
  row(PAdicValue{{1, 1}, 5, 1}, "padic_digits_len");
  row(PAdicValue{{5}, 5, 1}, "padic_digit_range");
  for (const auto& [value, expected] : rows) EXPECT_EQ(encoded(value), expected) << value.structural_text();
}
