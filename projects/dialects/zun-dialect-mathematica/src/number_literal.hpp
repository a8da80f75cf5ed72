// Numbers as they are typed and printed.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "morvex-numeric/src/value/number.hpp"

namespace zun_dialect_mathematica {

// An integer, "6/4" or a decimal, which is a machine double; nothing for any other text.
std::optional<morvex_numeric::NumericValue> parse_number_literal(std::string_view text);
std::string render_number(const morvex_numeric::NumericValue& value);

}  // namespace zun_dialect_mathematica
