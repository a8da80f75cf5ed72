// Series: Taylor's by repeated differentiation, Laurent's by multiplying a pole away first, and those at infinity by
// putting 1/t for x.
//
// What can't be expanded fails with SeriesRemainderUnknown. Its echo is a series without terms, whose remainder is the
// function itself.
#pragma once

#include <cstdint>

#include "morvex-engine/src/domains/calculus/value.hpp"
#include "morvex-engine/src/domains/calculus/workspace.hpp"

namespace morvex_engine::calculus {

inline constexpr uint32_t max_pole_order = 8;

// Each up to the power `order`.
Result<CalculusResult<Series>> taylor(Workspace& work, TermId term, SymbolId variable, TermId point, uint32_t order);
Result<CalculusResult<Series>> laurent(Workspace& work, TermId term, SymbolId variable, TermId point, uint32_t order);
// At plus infinity, down to the power `-order`.
Result<CalculusResult<Series>> asymptotic(Workspace& work, TermId term, SymbolId variable, uint32_t order);

// The sum of its terms, without the remainder.
Result<TermId> to_term(Workspace& work, const Series& series);

}  // namespace morvex_engine::calculus
