// MATLAB source text to a form.
#pragma once

#include <expected>
#include <string_view>

#include "dialects/zun-dialect-matlab/src/form.hpp"
#include "zun-types/src/error.hpp"

namespace zun_dialect_matlab {

// Several statements become one CompoundExpression. A refused text gives a message without a code.
std::expected<MatlabForm, zun_types::ZunError> parse_matlab_form(std::string_view text);

}  // namespace zun_dialect_matlab
