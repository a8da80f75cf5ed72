// How a number travels from a dialect's source text to the numeric tower: as decimal text, so that no size limit
// and no rounding applies on the way, or as a double.
//
// The texts are in normal form: an optional "-", then digits without leading zeros; zero is "0".
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <variant>

#include "morvex-types/src/result.hpp"

namespace morvex_types::wire {

struct Integer {
  std::string digits;
  bool operator==(const Integer&) const = default;
};

// From a literal it is unreduced, and each part keeps its own sign.
struct Rational {
  std::string numerator, denominator;
  bool operator==(const Rational&) const = default;
};

struct ExactNumber {
  std::variant<Integer, Rational> value;

  // In lowest terms with the sign on the numerator. The denominator isn't zero.
  static ExactNumber rational_i64(std::int64_t numerator, std::int64_t denominator);
  bool operator==(const ExactNumber&) const = default;
};

struct Number {
  std::variant<Integer, Rational, double> value;

  Number(Integer integer) : value(std::move(integer)) {}
  Number(Rational rational) : value(std::move(rational)) {}
  Number(double machine) : value(machine) {}
  Number(ExactNumber exact);

  // As above; DivideByZero for a zero denominator.
  static Result<Number> rational_i64(std::int64_t numerator, std::int64_t denominator);
  // "-12" or "6 / 4", blanks around each part allowed; nothing for any other text and for a zero denominator.
  static std::optional<Number> from_exact_literal(std::string_view text);
  static std::optional<Number> from_decimal_str(std::string_view text) { return from_exact_literal(text); }
  bool operator==(const Number&) const = default;
};

// Whether the text, trimmed, is an optional sign and digits.
bool is_decimal_int_wire(std::string_view text);
// The normal form of such a text.
std::string normalize_int_wire(std::string_view text);
// Its value, where it is such a text and fits.
std::optional<std::int64_t> decimal_as_i64(std::string_view text);

}  // namespace morvex_types::wire
