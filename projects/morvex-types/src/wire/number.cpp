/*
 * Reads decimal text of any length into exact numbers and reduces 64-bit fractions. Text is first
 * tested for its form and then normalised, so digits stay text on the way to a Number;
 * decimal_as_i64 is the exception and computes a value that may not fit. Fractions made from
 * 64-bit values come out reduced, while those from literals only have each part normalised.
 */
#include "morvex-types/src/wire/number.hpp"

#include <algorithm>
#include <charconv>
#include <numeric>

#include "base/src/unicode.hpp"

namespace morvex_types::wire {

namespace {

bool starts_with_sign(std::string_view text) { return text.starts_with('-') || text.starts_with('+'); }

// Negating the unsigned bits wraps modulo 2^64, so -2^63 gives 2^63, where negating the signed
// number would overflow.
std::uint64_t magnitude(std::int64_t number) {
  const auto bits = static_cast<std::uint64_t>(number);
  return number < 0 ? -bits : bits;
}

}  // namespace

bool is_decimal_int_wire(std::string_view text) {
  text = trim(text);
  if (starts_with_sign(text)) text.remove_prefix(1);
  return !text.empty() && std::ranges::all_of(text, is_digit);
}

std::string normalize_int_wire(std::string_view text) {
  text = trim(text);
  const bool negative = text.starts_with('-');
  if (starts_with_sign(text)) text.remove_prefix(1);
  // With only zeros the search gives npos, which min cuts to the size. The text is then empty, and
  // "-000" gives "0" without its sign.
  text.remove_prefix(std::min(text.find_first_not_of('0'), text.size()));
  if (text.empty()) return "0";
  std::string normal;
  normal.reserve(text.size() + negative);
  if (negative) normal += '-';
  return normal += text;
}

std::optional<std::int64_t> decimal_as_i64(std::string_view text) {
  if (!is_decimal_int_wire(text)) return std::nullopt;
  text = trim(text);
  // from_chars takes a leading minus but no plus.
  if (text.front() == '+') text.remove_prefix(1);
  std::int64_t value = 0;
  if (std::from_chars(text.data(), text.data() + text.size(), value).ec != std::errc()) return std::nullopt;
  return value;
}

ExactNumber ExactNumber::rational_i64(std::int64_t numerator, std::int64_t denominator) {
  // Magnitudes are unsigned, so that -2^63 has one.
  std::uint64_t above = magnitude(numerator), below = magnitude(denominator);
  // The nonzero denominator keeps common above zero, also for a zero numerator.
  const std::uint64_t common = std::gcd(above, below);
  above /= common, below /= common;
  // Zero takes no sign: 0 / -5 has the common divisor 5, becomes 0 over 1 and ends as the integer
  // "0".
  const bool negative = above != 0 && (numerator < 0) != (denominator < 0);
  std::string digits = (negative ? "-" : "") + std::to_string(above);
  if (below == 1) return {Integer{std::move(digits)}};
  return {Rational{std::move(digits), std::to_string(below)}};
}

Number::Number(ExactNumber exact) {
  std::visit([&](auto&& form) { value = std::move(form); }, std::move(exact.value));
}

Result<Number> Number::rational_i64(std::int64_t numerator, std::int64_t denominator) {
  if (denominator == 0) return Diagnostic(DiagnosticCode::DivideByZero);
  return Number(ExactNumber::rational_i64(numerator, denominator));
}

std::optional<Number> Number::from_exact_literal(std::string_view text) {
  // Splits at the first slash. A second one stays in the denominator, where the digit test refuses
  // it.
  const std::size_t slash = text.find('/');
  const std::string_view above = text.substr(0, slash);
  if (!is_decimal_int_wire(above)) return std::nullopt;
  if (slash == text.npos) return Integer{normalize_int_wire(above)};
  const std::string_view below = text.substr(slash + 1);
  if (!is_decimal_int_wire(below)) return std::nullopt;
  Rational fraction{normalize_int_wire(above), normalize_int_wire(below)};
  // Tested after normalising, so that "00" and "-0" count as zero too.
  if (fraction.denominator == "0") return std::nullopt;
  return fraction;
}

}  // namespace morvex_types::wire
