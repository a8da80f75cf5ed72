// Terms written down for tests: names, numbers (12, -3/4, 0.5), the constants Pi, E and Infinity, "texts", True, False,
// Null, lists {a, b} and calls f[a, b]. A head is the built-in operator of that label if there is one, or of that code:
// 112[x] is the elementary Sqrt.
#pragma once

#include <string>
#include <string_view>

#include "morvex-engine/src/runtime/values/arena.hpp"

namespace morvex_engine {

TermId read_term(TermContext& context, std::string_view text);
// Takes the term off the front of the text.
TermId take_term(TermContext& context, std::string_view& text);
std::string write_term(const TermContext& context, TermId term);

}  // namespace morvex_engine
