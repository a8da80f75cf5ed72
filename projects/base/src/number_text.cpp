// std::to_chars in fixed form writes digits beyond the shortest ones for large values. So everything here starts
// from the scientific form, whose digits are the shortest, and places the point itself.
#include "base/src/number_text.hpp"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstdint>
#include <limits>

#include "base/src/unicode.hpp"

namespace {

struct Digits {
  char text[17];
  int count = 0;
  int exponent = 0;  // of the first digit: 1 for 12.5
};

template <class T>
Digits shortest_digits(T magnitude) {
  char buffer[32];
  const char* end = std::to_chars(buffer, buffer + sizeof buffer, magnitude, std::chars_format::scientific).ptr;
  Digits digits;
  const char* at = buffer;
  for (; *at != 'e'; ++at) {
    if (*at != '.') digits.text[digits.count++] = *at;
  }
  at += at[1] == '+' ? 2 : 1;
  std::from_chars(at, end, digits.exponent);
  return digits;
}

std::string not_finite(double value) { return std::isnan(value) ? "NaN" : value < 0 ? "-inf" : "inf"; }

void append_plain(std::string& text, const Digits& digits) {
  const int whole = digits.exponent + 1;  // digits before the point
  if (whole <= 0) {
    text.append("0.").append(-whole, '0').append(digits.text, digits.count);
  } else if (whole >= digits.count) {
    text.append(digits.text, digits.count).append(whole - digits.count, '0');
  } else {
    text.append(digits.text, whole).append(".").append(digits.text + whole, digits.count - whole);
  }
}

template <class T>
std::string plain(T value) {
  if (!std::isfinite(value)) return not_finite(value);
  // Whole numbers that the type holds exactly are their own shortest digits.
  constexpr T exact = std::int64_t{1} << std::numeric_limits<T>::digits;
  if (std::fabs(value) < exact) {
    if (const auto whole = static_cast<std::int64_t>(value); static_cast<T>(whole) == value)
      return std::to_string(whole);
  }
  std::string text;
  if (value < 0) text += '-';
  append_plain(text, shortest_digits(std::fabs(value)));
  return text;
}

// Whether a number in the literal grammar that no double can hold is too large, not too small.
bool is_above_one(std::string_view literal) {
  const std::size_t e = literal.find_first_of("eE");
  const std::string_view digits = literal.substr(0, e);
  const std::size_t first = digits.find_first_of("123456789");
  const std::size_t point = std::min(digits.find('.'), digits.size());
  const auto place = static_cast<std::int64_t>(point) - static_cast<std::int64_t>(first) - (first < point);
  if (e == literal.npos) return place >= 0;
  std::string_view power = literal.substr(e + 1);
  const bool negative = power.front() == '-';
  if (negative || power.front() == '+') power.remove_prefix(1);
  std::int64_t exponent = 0;
  if (std::from_chars(power.data(), power.data() + power.size(), exponent).ec != std::errc()) return !negative;
  return negative ? place >= exponent : place >= -exponent;
}

}  // namespace

std::string plain_text(double value) { return plain(value); }
std::string plain_text(float value) { return plain(value); }

std::string structural_text(double value) {
  if (!std::isfinite(value)) return not_finite(value);
  std::string text;
  if (std::signbit(value)) text += '-';
  const double magnitude = std::fabs(value);
  if (magnitude == 0) return text += "0.0";
  const Digits digits = shortest_digits(magnitude);
  if (magnitude >= 1e16 || magnitude < 1e-4) {
    text += digits.text[0];
    if (digits.count > 1) text.append(".").append(digits.text + 1, digits.count - 1);
    return text.append("e").append(std::to_string(digits.exponent));
  }
  append_plain(text, digits);
  if (digits.exponent + 1 >= digits.count) text += ".0";
  return text;
}

// Below 2^52 a double is a whole mantissa of 53 bits over a power of 2, and 1000 times the mantissa still fits into 64.
// What the division cuts off says how to round; a half goes to the even digit.
std::string fixed3_text(double value) {
  if (!std::isfinite(value)) return not_finite(value);
  const double magnitude = std::fabs(value);
  if (magnitude >= 0x1p52) {
    char buffer[320];  // the largest double has 309 digits before the point
    return {buffer, std::to_chars(buffer, buffer + sizeof buffer, value, std::chars_format::fixed, 3).ptr};
  }
  int exponent = 0;
  const std::uint64_t scaled = static_cast<std::uint64_t>(std::frexp(magnitude, &exponent) * 0x1p53) * 1000;
  const int shift = 53 - exponent;
  std::uint64_t thousandths = 0;  // of anything below 2^-10, and then the shift isn't defined either
  if (shift < 64) {
    thousandths = scaled >> shift;
    const std::uint64_t rest = scaled - (thousandths << shift), half = std::uint64_t{1} << (shift - 1);
    thousandths += rest > half || (rest == half && thousandths % 2 == 1);
  }
  char buffer[24];
  char* const end = buffer + sizeof buffer;
  char* first = end;
  for (int digits = 0; digits < 4 || thousandths != 0; ++digits, thousandths /= 10) {
    if (digits == 3) *--first = '.';
    *--first = static_cast<char>('0' + thousandths % 10);
  }
  if (std::signbit(value)) *--first = '-';
  return {first, end};
}

std::optional<double> parse_double(std::string_view text) {
  const bool negative = text.starts_with('-');
  if (negative || text.starts_with('+')) text.remove_prefix(1);
  if (text.empty() || !(is_digit(text[0]) || text[0] == '.')) return std::nullopt;  // "inf", "nan", a second sign
  double magnitude = 0;
  const char* end = text.data() + text.size();
  const auto [stop, failure] = std::from_chars(text.data(), end, magnitude);
  if (stop != end || failure == std::errc::invalid_argument) return std::nullopt;
  if (failure == std::errc::result_out_of_range) magnitude = is_above_one(text) ? HUGE_VAL : 0;
  return negative ? -magnitude : magnitude;
}
