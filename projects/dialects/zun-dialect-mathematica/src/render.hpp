// A form as Wolfram-language text.
#pragma once

#include <string>

#include "dialects/zun-dialect-mathematica/src/form.hpp"

namespace zun_dialect_mathematica {

// What can be typed reads back as the same form. Throws std::bad_alloc for more than max_form_parts, at once.
std::string render(const WolframForm& form);

}  // namespace zun_dialect_mathematica
