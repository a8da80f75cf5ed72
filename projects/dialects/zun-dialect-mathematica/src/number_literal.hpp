// Numbers as they are typed and printed.
#pragma once

#include <cstdint>
#include <string>

#include "morvex-numeric/src/format/literal.hpp"

namespace zun_dialect_mathematica {

using morvex_numeric::parse_number_literal;
std::string render_number(const morvex_numeric::NumericValue& value);

// Which operators show in a printed number.
enum class NumberText : uint8_t {
  Plain,     // 3, 0.5, I
  Negative,  // -3, -I
  Product,   // 3/2, -3/2, 2*I
  Sum,       // 1 + 2*I
};
NumberText number_text(const morvex_numeric::NumericValue& value);

}  // namespace zun_dialect_mathematica
