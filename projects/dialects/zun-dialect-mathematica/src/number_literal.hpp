// Numbers as they are typed and printed.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "morvex-numeric/src/value/number.hpp"

namespace zun_dialect_mathematica {

// An integer, "6/4" or a decimal, which is a machine double; nothing for any other text.
std::optional<morvex_numeric::NumericValue> parse_number_literal(std::string_view text);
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
