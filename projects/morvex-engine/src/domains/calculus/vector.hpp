// Gradient, Jacobian, Hessian, divergence and curl. Each holds under the conditions of all its partial derivatives, in
// the order in which they are taken.
#pragma once

#include "morvex-engine/src/domains/calculus/value.hpp"
#include "morvex-engine/src/domains/calculus/workspace.hpp"

namespace morvex_engine::calculus {

Result<CalculusResult<value::Gradient>> gradient_checked(Workspace& work, const request::Gradient& asked,
                                                         const CalculusAssumptions& assumptions);
Result<CalculusResult<value::Jacobian>> jacobian_checked(Workspace& work, const request::Jacobian& asked,
                                                         const CalculusAssumptions& assumptions);
Result<CalculusResult<value::Hessian>> hessian_checked(Workspace& work, const request::Hessian& asked,
                                                       const CalculusAssumptions& assumptions);
// Of as many components as there are variables; anything else is refused.
Result<CalculusResult<value::Divergence>> divergence_checked(Workspace& work, const request::Divergence& asked,
                                                             const CalculusAssumptions& assumptions);
// In the plane, where it has one component, and in space; anything else is refused.
Result<CalculusResult<value::Curl>> curl_checked(Workspace& work, const request::Curl& asked,
                                                 const CalculusAssumptions& assumptions);

// Divergence[{..}, {..}]
TermId divergence_echo(const Workspace& work, const request::Divergence& asked);

}  // namespace morvex_engine::calculus
