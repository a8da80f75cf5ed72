// Numbers as they are typed and printed.
#pragma once

#include <string>

#include "morvex-numeric/src/format/literal.hpp"

namespace zun_dialect_matlab {

using morvex_numeric::parse_number_literal;  // 3i is no number to it
std::string render_number(const morvex_numeric::NumericValue& value);

}  // namespace zun_dialect_matlab
