// Looking for something anywhere in a term. A shared part is looked at once.
#pragma once

#include <functional>

#include "morvex-engine/src/runtime/values/arena.hpp"

namespace morvex_engine {

// The term itself counts as a part.
bool any_part(const TermStore& terms, TermId term, const std::function<bool(TermId)>& is_wanted);

// Somewhere in it stands an unevaluated derivative, integral, limit, series or other question of calculus.
bool has_open_calculus(const TermStore& terms, TermId term);

}  // namespace morvex_engine
