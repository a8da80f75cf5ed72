// Wolfram-language source text to a form.
#pragma once

#include <expected>
#include <string_view>

#include "dialects/zun-dialect-mathematica/src/form.hpp"
#include "zun-types/src/error.hpp"

namespace zun_dialect_mathematica {

// Several expressions become one CompoundExpression. A refused text gives a message without a code.
std::expected<WolframForm, zun_types::ZunError> parse_mathematica(std::string_view text);

}  // namespace zun_dialect_mathematica
