/*
 * Converts a wire number by its alternative: digits are parsed into an Integer, a double is taken
 * as it is, and a fraction has both parts decoded and then normalized. The first part that fails
 * ends the conversion with its diagnostic.
 */
#include "morvex-numeric/src/format/wire.hpp"

namespace morvex_numeric {

namespace wire = morvex_types::wire;

namespace {
Diagnostic forbidden(const char* operation) {
  return Diagnostic(morvex_types::DiagnosticCode::NumericConversionForbidden)
      .detail("domain", "numeric")
      .detail("operation", operation);
}
}  // namespace

Result<Integer> decode_wire_integer(std::string_view text) {
  // Checked before parsing, so the length of a text bounds the work spent on it. Each part of a
  // fraction has the whole limit to itself.
  if (text.size() > wire_payload_limit) return forbidden("wire_payload_limit");
  auto integer = Integer::parse(text);
  if (!integer) return forbidden("from_wire");
  return std::move(*integer);
}

Result<NumericValue> from_wire(const wire::Number& number) {
  if (const auto* integer = std::get_if<wire::Integer>(&number.value)) {
    return NumericValue(TRY(decode_wire_integer(integer->digits)));
  }
  if (const auto* machine = std::get_if<double>(&number.value)) return NumericValue(*machine);
  const auto& rational = std::get<wire::Rational>(number.value);
  Integer numerator = TRY(decode_wire_integer(rational.numerator));
  Integer denominator = TRY(decode_wire_integer(rational.denominator));
  // from_rational_normalized is given a pair that normalize_pair has already dealt with, so the
  // two calls can't be swapped.
  return NumericValue::from_rational_normalized(
      TRY(Rational::normalize_pair(std::move(numerator), std::move(denominator))));
}

}  // namespace morvex_numeric
