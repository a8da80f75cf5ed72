// Integrals by structural rules: sums, numeric factors, integer powers, Exp, Sin and Cos of the variable itself, and
// one round of integration by parts. What no rule covers stays in the answer as Integrate[term, x];
// IntegralNotElementary only means that no rule found an answer.
#pragma once

#include "morvex-engine/src/domains/calculus/value.hpp"
#include "morvex-engine/src/domains/calculus/workspace.hpp"

namespace morvex_engine::calculus {

// An antiderivative, without a constant. It may be open as a whole or in parts.
Result<TermId> integrate_symbol(Workspace& work, TermId term, SymbolId variable);
// The same, but one that is open as a whole is a failure.
Result<CalculusResult<TermId>> integrate_checked(Workspace& work, const request::Integral& asked);
// The difference of the antiderivative at the bounds, where it has no singular point between them; and the Gaussian.
Result<CalculusResult<TermId>> definite_integrate_checked(Workspace& work, const request::DefiniteIntegral& asked);

// Integrate[f, x] and Integrate[f, {x, a, b}].
TermId residual_integrate(const Workspace& work, TermId term, SymbolId variable);
TermId residual_definite(const Workspace& work, const request::DefiniteIntegral& asked);
// By its top alone.
bool is_integrate_residual(const Workspace& work, TermId term);

}  // namespace morvex_engine::calculus
