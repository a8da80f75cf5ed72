/*
 * Reads typed numbers and prepares doubles for printing. parse_number_literal tries a 64-bit
 * integer first, then a double for text with a point or exponent, and hands the rest to
 * exact_number and from_wire, so long integers and fractions share one exact path. The printing
 * helpers share one tolerance, rounding_noise.
 */
#include "morvex-numeric/src/format/literal.hpp"

#include <charconv>
#include <cmath>

#include "base/src/number_text.hpp"
#include "base/src/unicode.hpp"
#include "morvex-numeric/src/format/wire.hpp"
#include "morvex-numeric/src/value/complex.hpp"
#include "morvex-types/src/wire/number.hpp"

namespace morvex_numeric {
namespace {

using morvex_types::wire::Number;

constexpr double rounding_noise = 1e-12;

std::optional<Number> exact_number(std::string_view text) {
  const size_t slash = text.find('/');
  if (slash == text.npos) return Number::from_decimal_str(text);
  const auto numerator = morvex_types::wire::decimal_as_i64(text.substr(0, slash));
  const auto denominator = morvex_types::wire::decimal_as_i64(text.substr(slash + 1));
  // The zero test has to come first, because the result of rational_i64 is dereferenced unchecked.
  if (!numerator || !denominator || *denominator == 0) return std::nullopt;
  return *Number::rational_i64(*numerator, *denominator);
}

}  // namespace

std::optional<NumericValue> parse_number_literal(std::string_view text) {
  text = trim(text);
  int64_t small = 0;  // stays so when the number is too large
  const char* const end = text.data() + text.size();
  // A number out of range is also read up to `end` but leaves small at 0. The test for 0 therefore
  // sends it, and a plain 0 too, on to the exact path.
  if (std::from_chars(text.data(), end, small).ptr == end && small != 0) return small;
  if (text.find_first_of(".eE") != text.npos) {
    const auto machine = parse_double(text);
    return machine ? std::optional<NumericValue>(*machine) : std::nullopt;
  }
  const auto exact = exact_number(text);
  if (!exact) return std::nullopt;
  auto value = from_wire(*exact);
  return value ? std::optional(*std::move(value)) : std::nullopt;
}

std::optional<MachineComplex> machine_complex(const NumericValue& value) {
  const auto* complex = value.get_if<Complex>();
  if (!complex) return std::nullopt;
  const double *re = std::get_if<double>(&complex->re()), *im = std::get_if<double>(&complex->im());
  if (!re || !im) return std::nullopt;
  // Relative to the larger part while that is below 1, and at most 1e-12. Beside 1e-3 the limit is
  // 1e-15, so a part of 1e-16 is shown as 0. Two zero parts give a limit of 0 and stay as they
  // are.
  const double noise = rounding_noise * std::fmin(1, std::fmax(std::abs(*re), std::abs(*im)));
  const auto shown = [&](double part) { return std::abs(part) < noise ? 0 : part; };
  return MachineComplex{shown(*re), shown(*im)};
}

// Infinities and NaN are near nothing, since the comparison fails for an infinite or NaN
// difference.
bool is_near(double part, double whole) { return whole != 0 && std::abs(part - whole) < rounding_noise; }

std::string part_text(double part) {
  return plain_text(std::abs(part) < 1e15 && is_near(part, std::trunc(part)) ? std::trunc(part) : part);
}

}  // namespace morvex_numeric
