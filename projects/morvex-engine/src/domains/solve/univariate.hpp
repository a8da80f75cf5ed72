// One polynomial equation in one unknown: its rational roots, each as often as it occurs.
#pragma once

#include <cstdint>

#include "morvex-engine/src/domains/polynomial/value.hpp"
#include "morvex-engine/src/domains/solve/problem.hpp"
#include "morvex-engine/src/domains/solve/reader.hpp"
#include "morvex-engine/src/domains/solve/request.hpp"
#include "morvex-engine/src/domains/solve/solution.hpp"

namespace morvex_engine::solve {

// The roots of the zero form, which may be defined where the equation isn't.
Result<SolutionSet> solve_univariate_equation(Workspace& work, const UnivariateEquation& asked,
                                              polynomial::RingTable& rings);

Result<SolutionSet> execute_polynomial_root_goal(const SolveProblem& problem,
                                                 const polynomial::CanonicalPolynomial& polynomial,
                                                 const polynomial::RingTable& rings, uint32_t max_degree,
                                                 uint32_t max_rounds, StepMeter meter = {});

// A branch for each linear component, in their order.
Result<SolutionSet> adapt_univariate_factorization(const polynomial::PolynomialFactorization& factorization,
                                                   SymbolId unknown, StepMeter meter = {});

}  // namespace morvex_engine::solve
