// What has to be known before a point is put into a term.
//
// The fold alone can't be trusted with that: it makes 0 of 0*Cot[0], and it doesn't know that Cos[Pi/2] is 0. So these
// tests are asked of the term as it was given, and they say no when they can't tell.
#pragma once

#include <cstdint>
#include <optional>

#include "morvex-engine/src/domains/calculus/workspace.hpp"
#include "morvex-rewriter/src/binder.hpp"

namespace morvex_engine::calculus {

// -1, 0 or 1; nothing when it can't be told, or the term isn't real. Only the fold can prove a zero; any other sign may
// come from a machine value that stands well clear of its rounding. A name counts as some fixed number between 1 and
// 2: good for "not 0 in general", but no proof of a sign.
Result<std::optional<int>> sign_of(Workspace& work, TermId term);

// Nowhere in it stands Infinity, Indeterminate, a quotient by 0, a power of 0 or Log[0]. Nothing is folded.
bool is_finite(const Workspace& work, TermId term);

enum class Infinite : uint8_t { Negative, Positive };
TermId infinity_term(const Workspace& work, Infinite which);
// The infinity that the term folds to, if it does.
Result<std::optional<Infinite>> infinity_of(Workspace& work, TermId term);

enum class Regularity : uint8_t { Continuous, Smooth };
using Point = morvex_rewriter::BindingMap;  // a value for each variable: {{x, a}}

// Whether the point is finite and every application in the term that holds a variable is known to be regular there.
Result<bool> is_regular_at(Workspace& work, TermId term, const Point& point, Regularity need);

// The term with the point put in, folded.
Result<TermId> value_at(Workspace& work, TermId term, SymbolId variable, TermId point);

}  // namespace morvex_engine::calculus
