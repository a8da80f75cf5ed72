#include "dialects/zun-dialect-mathematica/src/number_literal.hpp"

#include <cmath>

#include "morvex-numeric/src/value/complex.hpp"

namespace zun_dialect_mathematica {

using morvex_numeric::is_near;
using morvex_numeric::NumericValue;
using morvex_numeric::part_text;

std::string render_number(const NumericValue& value) {
  const auto complex = machine_complex(value);
  if (!complex) return value.to_render_string();
  const auto [re, im] = *complex;
  if (im == 0) return part_text(re);
  const bool positive = im > 0;
  const std::string size = is_near(std::abs(im), 1) ? "I" : part_text(std::abs(im)) + "*I";
  if (re == 0) return (positive ? "" : "-") + size;
  return part_text(re) + (positive ? " + " : " - ") + size;
}

NumberText number_text(const NumericValue& value) {
  using enum NumberText;
  if (const auto* integer = value.get_if<morvex_numeric::Integer>()) return integer->is_negative() ? Negative : Plain;
  if (const auto* fraction = value.get_if<morvex_numeric::Rational>()) {
    // The slash counts for more than the sign: -3/2 is a Product, not Negative.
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
  if (im == 0) return re < 0 ? Negative : Plain;
  if (re != 0) return Sum;
  if (!is_near(std::abs(im), 1)) return Product;
  return im > 0 ? Plain : Negative;
}

}  // namespace zun_dialect_mathematica
