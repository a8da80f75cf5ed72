// Linear systems. A set has at most one branch: of an infinite family, the member whose free unknowns are 0.
#pragma once

#include <cstdint>
#include <vector>

#include "morvex-engine/src/domains/linear_algebra/machine.hpp"
#include "morvex-engine/src/domains/solve/problem.hpp"
#include "morvex-engine/src/domains/solve/reader.hpp"
#include "morvex-engine/src/domains/solve/request.hpp"
#include "morvex-engine/src/domains/solve/solution.hpp"
#include "morvex-engine/src/step_meter.hpp"

namespace morvex_engine::solve {

// The exact solution of the zero forms, which may be defined where the equations aren't.
Result<SolutionSet> solve_linear_equations(Workspace& work, const LinearEquations& asked);

struct LinearAdaptedSolution {
  SolutionSet set;
  linear_algebra::SolveDisposition disposition;
};

enum class LinearRoute : uint8_t { Exact, Machine };

// a x = b. Only the machine route has a tolerance.
Result<LinearAdaptedSolution> execute_linear_system_goal(const SolveProblem& problem,
                                                         const linear_algebra::MatrixValue& a,
                                                         const linear_algebra::MatrixValue& b, LinearRoute route,
                                                         double tolerance, StepMeter meter = {});

Result<LinearAdaptedSolution> adapt_exact_linear_solve(const linear_algebra::ExactSolveOutcome& outcome,
                                                       const std::vector<SymbolId>& unknowns);
Result<LinearAdaptedSolution> adapt_machine_linear_solve(const linear_algebra::MachineSolveOutcome& outcome,
                                                         const std::vector<SymbolId>& unknowns);

}  // namespace morvex_engine::solve
