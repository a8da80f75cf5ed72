// Numbers written as text, for tables in tests: "12", "-3/2", "7/1" (a fraction that stays one), "2.5", "1e300",
// "inf", "NaN", "complex 1.0 -2.0". Answers are written the same way, or as the failure's text behind "! ".
#pragma once

#include <string>
#include <string_view>

#include "base/src/number_text.hpp"
#include "morvex-numeric/src/value/complex.hpp"
#include "morvex-numeric/src/value/number.hpp"

namespace morvex_numeric {

// Text that can't be read is a mistake in the table itself, so value() is taken without a check.
inline Integer integer(std::string_view text) { return Integer::parse(text).value(); }

// The order of the tests matters: the prefixes and the slash are looked for first, and a point or
// an e makes a machine real before the rest is read as an integer. So 2 is an integer and 2.0 a
// double.
inline NumericValue number(std::string_view text) {
  if (text.starts_with("complex ")) {
    text.remove_prefix(8);
    const size_t blank = text.find(' ');
    // Both parts must be written as machine reals, 1.0 and not 1, because the pointer to the
    // double is used unchecked.
    const auto part = [](std::string_view real) { return *number(real).get_if<double>(); };
    return Complex::try_new(part(text.substr(0, blank)), part(text.substr(blank + 1))).value();
  }
  if (text.starts_with("decimal ")) return NumericValue::decimal_from_f64(parse_double(text.substr(8)).value()).value();
  if (const size_t slash = text.find('/'); slash != text.npos) {
    return Rational::make(integer(text.substr(0, slash)), integer(text.substr(slash + 1)));
  }
  if (text == "NaN") return __builtin_nan("");
  if (text.ends_with("inf")) return text[0] == '-' ? -__builtin_inf() : __builtin_inf();
  if (text.find_first_of(".e") != text.npos) return parse_double(text).value();
  return integer(text);
}

inline std::string show(const NumericValue& value) {
  if (const auto* machine = value.get_if<double>()) return ::structural_text(*machine);
  // Without the added /1, a fraction that was left whole would look the same as the integer 7, and
  // a test couldn't tell them apart.
  if (const auto* rational = value.get_if<Rational>(); rational && rational->is_integer()) {
    return value.to_render_string() + "/1";
  }
  if (const auto* complex = value.get_if<Complex>()) {
    // Each part goes back through this function as a value of its own, so it is written by the
    // same rules as a real.
    return "complex " + show(NumericValue::from_real(clone(complex->re()))) + " " +
           show(NumericValue::from_real(clone(complex->im())));
  }
  return value.to_render_string();
}
inline std::string show(double value) { return ::structural_text(value); }
inline std::string show(std::strong_ordering order) { return order < 0 ? "less" : order > 0 ? "greater" : "equal"; }
// Hands the value on to the overload for its type, so results and optionals need no writing rules
// of their own.
template <class T>
std::string show(const Result<T>& outcome) {
  return outcome ? show(*outcome) : "! " + outcome.error().to_string();
}
template <class T>
std::string show(const std::optional<T>& value) {
  return value ? show(*value) : "none";
}

}  // namespace morvex_numeric
