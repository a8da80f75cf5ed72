/*
 * Turns a NumericValue into its wire form: a kind code, a sign code, a precision and a payload of
 * bytes. `encode` branches on the kind and writes the simple ones itself, while helpers write the
 * others. Intervals and complex numbers contain reals and algebraic numbers contain an interval,
 * so these reuse the payload functions of their parts. A value without a canonical form is refused
 * with a text from `reasons`, which is passed around as its position in that table.
 */
#include "morvex-numeric/src/format/encoding.hpp"

#include <bit>
#include <cmath>
#include <limits>

#include "morvex-numeric/src/value/algebraic.hpp"
#include "morvex-numeric/src/value/complex.hpp"
#include "morvex-numeric/src/value/finite_field.hpp"
#include "morvex-numeric/src/value/modular.hpp"
#include "morvex-numeric/src/value/p_adic.hpp"

namespace morvex_numeric {

namespace {

using Bytes = std::vector<uint8_t>;

// The position of a text is its number, so a new entry anywhere but at the end renumbers those
// after it. Numbers are held in one byte.
constexpr const char* reasons[] = {
    "mag_count_zero",
    "mag_trailing_zero",
    "sign_zero_nonzero_mag",
    "sign_pos_zero_mag",
    "sign_neg_zero_mag",
    "sign_unknown",
    "rational_denom_zero",
    "rational_denom_sign",
    "rational_unreduced",
    "rational_zero_denom_not_one",
    "rational_trailing",
    "real_unknown_subtype",
    "real_machine_len",
    "real_machine_nan",
    "real_decimal_precision_zero",
    "real_decimal_precision_exceeds",
    "real_decimal_not_normalized",
    "real_decimal_trailing",
    "real_decimal_zero_exp",
    "interval_unknown_subtype",
    "interval_unknown_decoration",
    "interval_trailing",
    "interval_bad_bounds",
    "modular_interned",
    "modular_bad_modulus",
    "modular_residue_unreduced",
    "modular_trailing",
    "complex_trailing",
    "complex_unknown_branch",
    "algebraic_unknown_subtype",
    "algebraic_trailing",
    "algebraic_placeholder",
    "algebraic_inconsistent",
    "finite_field_empty",
    "finite_field_trailing",
    "padic_bad_prime",
    "padic_precision_zero",
    "padic_digits_len",
    "padic_digit_range",
    "padic_unnormalized",
    "padic_trailing",
};

// The text must be in the table: the search ends only at a match.
constexpr uint8_t reason(std::string_view text) {
  uint8_t index = 0;
  while (reasons[index] != text) ++index;
  return index;
}

// The order fixes the codes, from 0 for an integer to 8 for a p-adic number.
enum KindCode : uint8_t { integer, rational, real, complex, interval, algebraic, finite_field, modular, p_adic };

// Writes the low byte first: the 32-bit number 0x01020304 becomes 04 03 02 01. The argument's type
// decides how many bytes are written, which is why callers cast counts and flags to a fixed width.
template <class T>
void append(Bytes& out, T value) {
  for (size_t i = 0; i < sizeof(T); ++i) out.push_back(static_cast<uint8_t>(value >> 8 * i));
}
void append(Bytes& out, const Bytes& bytes) { out.insert(out.end(), bytes.begin(), bytes.end()); }

uint8_t sign_code(Sign sign) { return sign == Sign::Zero ? 0 : sign == Sign::Positive ? 1 : 2; }

Result<NumericValueWire> encode_algebraic(const AlgebraicNumber& value) {
  if (!value.validate()) return reject_non_canonical(reason("algebraic_inconsistent"));
  NumericValueWire wire;
  wire.kind_code = algebraic;
  // Without a minimal polynomial the flag is 0 and zeros fill the fields for polynomial and index,
  // so the interval starts at the same offset either way.
  const auto* root = std::get_if<MinimalPolynomial>(&value.representation);
  append(wire.payload, static_cast<uint8_t>(root ? 1 : 0));
  append(wire.payload, root ? root->polynomial.value : uint64_t{0});
  append(wire.payload, root ? root->root_index : uint32_t{0});
  append(wire.payload, TRY(encode_interval_payload(value.isolating_interval)));
  return wire;
}

Result<NumericValueWire> encode_finite_field(const FiniteFieldValue& value) {
  if (value.coefficients.empty()) return reject_non_canonical(reason("finite_field_empty"));
  NumericValueWire wire;
  wire.kind_code = finite_field;
  append(wire.payload, value.field.value);
  append(wire.payload, value.presentation.value);
  // The count goes before the coefficients, and each of those carries its own sign byte; the sign
  // code of the whole value is not set.
  append(wire.payload, static_cast<uint32_t>(value.coefficients.size()));
  for (const Integer& coefficient : value.coefficients) {
    append(wire.payload, sign_code(coefficient.sign()));
    Natural::wire_encode_limbs(coefficient.limbs(), wire.payload);
  }
  return wire;
}

Result<NumericValueWire> encode_p_adic(const PAdicValue& value) {
  if (auto valid = value.validate(); !valid) return map_padic_validate(std::move(valid).error());
  // The digits 3, 1, 0 are refused where 3, 1 pass. An empty list passes this test.
  if (!value.digits.empty() && value.digits.back() == 0) return reject_non_canonical(reason("padic_unnormalized"));
  NumericValueWire wire;
  wire.kind_code = p_adic;
  Natural::wire_encode_limbs(value.prime.limbs(), wire.payload);
  append(wire.payload, value.precision);
  append(wire.payload, static_cast<uint32_t>(value.digits.size()));
  for (uint32_t digit : value.digits) append(wire.payload, digit);
  constexpr uint32_t most = std::numeric_limits<uint32_t>::max();
  // Eight times the precision, held at the maximum instead of wrapping: 20 gives 160, and
  // 536870912, the first value too large, gives 4294967295.
  wire.precision = value.precision > most / 8 ? most : 8 * value.precision;
  return wire;
}

}  // namespace

Diagnostic reject_non_canonical(uint8_t reason) {
  return Diagnostic(morvex_types::DiagnosticCode::NumericConversionForbidden)
      .detail("domain", "numeric")
      .detail("wire", "MNV1")
      .detail("reason", reasons[reason]);
}

Result<RealPayload> encode_real_payload(const Real& value) {
  RealPayload result{};
  if (const auto* machine = std::get_if<double>(&value)) {
    // NaN has many bit patterns, so it has no single encoding. Infinities pass.
    if (std::isnan(*machine)) return reject_non_canonical(reason("real_machine_nan"));
    result.bytes.push_back(0);
    // The sign of a double travels in its bits, and `sign_code` stays 0. The number 1.0 is written
    // as the subtype 0, six zero bytes, F0 and 3F, after one more zero byte for the lowest of its
    // eight.
    append(result.bytes, std::bit_cast<uint64_t>(*machine));
    return result;
  }
  const auto& decimal = std::get<Decimal>(value);
  if (!decimal.validate()) return reject_non_canonical(reason("real_decimal_not_normalized"));
  result.sign_code = sign_code(decimal.sign());
  result.bytes.push_back(1);
  Natural::wire_encode_limbs(decimal.significand().as_limbs(), result.bytes);
  // A negative exponent goes out in two's complement: -1 becomes eight bytes of FF.
  append(result.bytes, static_cast<uint64_t>(decimal.exponent()));
  append(result.bytes, decimal.precision_bits());
  return result;
}

// Puts the sign in front of the payload, because a real inside another value has no sign code
// field of its own.
Result<Bytes> encode_nested_real(const Real& value) {
  const RealPayload payload = TRY(encode_real_payload(value));
  Bytes bytes = {payload.sign_code};
  append(bytes, payload.bytes);
  return bytes;
}

// The first byte tells the form: 1 for the entire line, 2 for bounds and 0 for what remains. Form
// 0 has no decoration byte; form 2 has the lower bound before the upper one.
Result<Bytes> encode_interval_payload(const Interval& value) {
  if (const auto* entire = std::get_if<Interval::Entire>(&value.form())) {
    return Bytes{1, static_cast<uint8_t>(entire->decoration)};
  }
  const auto* bounded = std::get_if<Interval::Bounded>(&value.form());
  if (!bounded) return Bytes{0};
  Bytes bytes = {2, static_cast<uint8_t>(bounded->decoration)};
  append(bytes, TRY(encode_nested_real(bounded->lower)));
  append(bytes, TRY(encode_nested_real(bounded->upper)));
  return bytes;
}

// Translates a failed validation into a wire refusal by its "operation" detail. A failure without
// that detail as a string, or with a name not handled here, is passed on unchanged.
Diagnostic map_padic_validate(Diagnostic failure) {
  const auto entry = failure.details().find("operation");
  const auto* operation = entry == failure.details().end() ? nullptr : std::get_if<std::string>(&entry->second.value());
  if (!operation) return failure;
  for (const char* same : {"padic_digits_len", "padic_digit_range", "padic_precision_zero"}) {
    if (*operation == same) return reject_non_canonical(reason(same));
  }
  if (operation->starts_with("padic_prime")) return reject_non_canonical(reason("padic_bad_prime"));
  return failure;
}

Result<NumericValueWire> NumericValueWire::encode(const NumericValue& value) {
  NumericValueWire wire;
  switch (value.kind()) {
    case NumericKind::Integer: {
      const auto& number = *value.get_if<Integer>();
      // The qualifier is needed because the plain name means the member `sign_code` inside this
      // function.
      wire.sign_code = morvex_numeric::sign_code(number.sign());
      Natural::wire_encode_limbs(number.limbs(), wire.payload);
      return wire;
    }
    case NumericKind::Rational: {
      const auto& number = *value.get_if<Rational>();
      wire.kind_code = rational;
      // One sign code serves the whole fraction; the denominator is written as bare limbs.
      wire.sign_code = morvex_numeric::sign_code(number.numerator().sign());
      Natural::wire_encode_limbs(number.numerator().limbs(), wire.payload);
      Natural::wire_encode_limbs(number.denominator().limbs(), wire.payload);
      return wire;
    }
    case NumericKind::Real: {
      const auto* decimal = value.get_if<Decimal>();
      RealPayload payload = TRY(encode_real_payload(decimal ? Real(decimal->clone()) : Real(*value.get_if<double>())));
      wire.kind_code = real;
      wire.sign_code = payload.sign_code;
      wire.payload = std::move(payload.bytes);
      // A double has 53 significant bits.
      wire.precision = decimal ? decimal->precision_bits() : 53;
      return wire;
    }
    case NumericKind::Complex: {
      const auto& number = *value.get_if<Complex>();
      wire.kind_code = complex;
      wire.payload.push_back(static_cast<uint8_t>(number.branch()));
      // Each part brings its own sign byte, so the sign code of the whole value is left alone.
      append(wire.payload, TRY(encode_nested_real(number.re())));
      append(wire.payload, TRY(encode_nested_real(number.im())));
      return wire;
    }
    case NumericKind::Interval:
      wire.kind_code = interval;
      wire.payload = TRY(encode_interval_payload(*value.get_if<Interval>()));
      return wire;
    case NumericKind::Algebraic:
      return encode_algebraic(*value.get_if<AlgebraicNumber>());
    case NumericKind::FiniteField:
      return encode_finite_field(*value.get_if<FiniteFieldValue>());
    case NumericKind::Modular: {
      const auto& number = *value.get_if<ModularValue>();
      // Only a value that holds its modulus can be encoded. An interned identifier means something
      // only together with its ModulusTable.
      const auto* modulus = std::get_if<Modulus>(&number.binding());
      if (!modulus) return reject_non_canonical(reason("modular_interned"));
      wire.kind_code = modular;
      wire.sign_code = morvex_numeric::sign_code(number.residue().sign());
      Natural::wire_encode_limbs(number.residue().limbs(), wire.payload);
      Natural::wire_encode_limbs(modulus->limbs(), wire.payload);
      return wire;
    }
    case NumericKind::PAdic:
      return encode_p_adic(*value.get_if<PAdicValue>());
  }
  // Every case above returns. A new NumericKind needs its own case, since reaching this point is
  // undefined behaviour.
  __builtin_unreachable();
}

}  // namespace morvex_numeric
