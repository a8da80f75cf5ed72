// The line by which a result's condition is shown. Callers compare it as it stands.
#pragma once

#include <string>

#include "morvex-types/src/assumption.hpp"

namespace zun_types {

// "NonNegative resolved=true"
std::string condition_summary(const morvex_types::Condition& condition);

}  // namespace zun_types
