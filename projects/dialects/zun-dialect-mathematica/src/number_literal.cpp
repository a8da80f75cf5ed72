#include "dialects/zun-dialect-mathematica/src/number_literal.hpp"

#include <charconv>
#include <cmath>

#include "base/src/number_text.hpp"
#include "base/src/unicode.hpp"
#include "morvex-numeric/src/format/wire.hpp"
#include "morvex-numeric/src/value/complex.hpp"
#include "morvex-types/src/wire/number.hpp"

namespace zun_dialect_mathematica {

using morvex_numeric::NumericValue;
using morvex_types::wire::Number;

namespace {

std::optional<Number> exact_number(std::string_view text) {
  const size_t slash = text.find('/');
  if (slash == text.npos) return Number::from_decimal_str(text);
  const auto numerator = morvex_types::wire::decimal_as_i64(text.substr(0, slash));
  const auto denominator = morvex_types::wire::decimal_as_i64(text.substr(slash + 1));
  if (!numerator || !denominator || *denominator == 0) return std::nullopt;
  return *Number::rational_i64(*numerator, *denominator);
}

// What a computation with doubles leaves of a whole number counts as that number.
constexpr double tolerance = 1e-12;
bool is_near(double value, double whole) { return std::abs(value - whole) < tolerance; }

std::string part_text(double value) {
  return plain_text(std::abs(value) < 1e15 && is_near(value, std::trunc(value)) ? std::trunc(value) : value);
}

struct MachineComplex {
  double re, im;
};
std::optional<MachineComplex> machine_complex(const NumericValue& value) {
  const auto* complex = value.get_if<morvex_numeric::Complex>();
  if (!complex) return std::nullopt;
  const double *re = std::get_if<double>(&complex->re()), *im = std::get_if<double>(&complex->im());
  return re && im ? std::optional(MachineComplex{*re, *im}) : std::nullopt;
}

}  // namespace

std::optional<NumericValue> parse_number_literal(std::string_view text) {
  text = trim(text);
  int64_t small = 0;  // stays so when the number is too large
  const char* const end = text.data() + text.size();
  if (std::from_chars(text.data(), end, small).ptr == end && small != 0) return small;
  if (text.find_first_of(".eE") != text.npos) {
    const auto machine = parse_double(text);
    return machine ? std::optional<NumericValue>(*machine) : std::nullopt;
  }
  const auto exact = exact_number(text);
  if (!exact) return std::nullopt;
  auto value = morvex_numeric::from_wire(*exact);
  return value ? std::optional(*std::move(value)) : std::nullopt;
}

std::string render_number(const NumericValue& value) {
  const auto complex = machine_complex(value);
  if (!complex) return value.to_render_string();
  const auto [re, im] = *complex;
  if (is_near(im, 0)) return is_near(re, 0) ? "0" : part_text(re);
  const bool positive = im > 0;
  const std::string size = is_near(std::abs(im), 1) ? "I" : part_text(std::abs(im)) + "*I";
  if (is_near(re, 0)) return (positive ? "" : "-") + size;
  return part_text(re) + (positive ? " + " : " - ") + size;
}

NumberText number_text(const NumericValue& value) {
  using enum NumberText;
  if (const auto* integer = value.get_if<morvex_numeric::Integer>()) return integer->is_negative() ? Negative : Plain;
  if (const auto* fraction = value.get_if<morvex_numeric::Rational>()) {
    if (!fraction->is_integer()) return Product;
    return fraction->is_negative() ? Negative : Plain;
  }
  if (const auto* machine = value.get_if<double>()) return *machine < 0 ? Negative : Plain;
  if (const auto* decimal = value.get_if<morvex_numeric::Decimal>()) {
    return decimal->to_f64_exact().value_or(0) < 0 ? Negative : Plain;
  }
  const auto complex = machine_complex(value);
  if (!complex) return Plain;
  const auto [re, im] = *complex;
  if (is_near(im, 0)) return re < 0 && !is_near(re, 0) ? Negative : Plain;
  if (!is_near(re, 0)) return Sum;
  if (!is_near(std::abs(im), 1)) return Product;
  return im > 0 ? Plain : Negative;
}

}  // namespace zun_dialect_mathematica
