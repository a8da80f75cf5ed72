// How much the engine claims for an answer about matrices, and why.
#pragma once

#include "morvex-engine/src/domains/linear_algebra/result.hpp"
#include "morvex-engine/src/runtime/results/store.hpp"

namespace morvex_engine {

class Session;

// Interns the matrix of the answer first and writes its reference there.
ResultRecord record_from_linear_algebra(Session& session, linear_algebra::LinearAlgebraResult& answer);

// "disposition=Infinite free_var_count=2 free_vars=[1, 3]"
std::string solve_disposition_summary(const linear_algebra::SolveDisposition& disposition);

}  // namespace morvex_engine
