/*
 * Prints a machine number from its parts, leaving out a zero one, as in 3-4i or 4i; other values
 * use their own rendering.
 */
#include "dialects/zun-dialect-matlab/src/number_literal.hpp"

namespace zun_dialect_matlab {

using morvex_numeric::part_text;

std::string render_number(const morvex_numeric::NumericValue& value) {
  const auto complex = machine_complex(value);
  if (!complex) return value.to_render_string();
  const auto [re, im] = *complex;
  if (im == 0) return part_text(re);
  if (re == 0) return part_text(im) + "i";
  return part_text(re) + (im < 0 ? "" : "+") + part_text(im) + "i";
}

}  // namespace zun_dialect_matlab
