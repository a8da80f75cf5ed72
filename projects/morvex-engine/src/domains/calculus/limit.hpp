// Limits: three known ones, the value where the term is continuous, one step of L'Hopital's rule, the side of a pole,
// and the degree at infinity. The rest is a failure with the echo Limit[f, {x, a}]; LimitDoesNotExist only means that
// no rule found one.
#pragma once

#include "morvex-engine/src/domains/calculus/point.hpp"
#include "morvex-engine/src/domains/calculus/value.hpp"

namespace morvex_engine::calculus {

Result<CalculusResult<TermId>> limit_checked(Workspace& work, const request::Limit& asked);
// Of sums and products of numbers and integer powers of the variable: a number, or an infinity.
Result<CalculusResult<TermId>> limit_infinity(Workspace& work, TermId term, SymbolId variable, Infinite toward);

// The question as a term. A direction is shown at finite points only.
TermId limit_form(const Workspace& work, const request::Limit& asked);

}  // namespace morvex_engine::calculus
