#include "dialects/zun-dialect-matlab/src/number_literal.hpp"

namespace zun_dialect_matlab {

using morvex_numeric::is_near;
using morvex_numeric::part_text;

std::string render_number(const morvex_numeric::NumericValue& value) {
  const auto complex = machine_complex(value);
  if (!complex) return value.to_render_string();
  const auto [re, im] = *complex;
  if (is_near(im, 0)) return part_text(re);
  if (is_near(re, 0)) return part_text(im) + "i";
  return part_text(re) + (im < 0 ? "" : "+") + part_text(im) + "i";
}

}  // namespace zun_dialect_matlab
