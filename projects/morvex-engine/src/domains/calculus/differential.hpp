// First-order differential equations y' = f(x, y), where y is a plain name and y' is Differentiate[y, x].
//
// The answer is one particular solution, without a constant of integration, and only one that was put back into the
// equation and left the number 0. OdeUnsupported means that no strategy had a candidate, OdeSolutionUnverified that the
// candidate didn't pass; it may be a solution all the same.
#pragma once

#include "morvex-engine/src/domains/calculus/value.hpp"
#include "morvex-engine/src/domains/calculus/workspace.hpp"

namespace morvex_engine::calculus {

// Beside a failure, the solution is the equation and the residual is what the check left, or the name Unevaluated.
Result<CalculusResult<DifferentialSolution>> solve_ode_checked(Workspace& work, const request::DSolve& asked);

}  // namespace morvex_engine::calculus
