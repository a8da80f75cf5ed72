// The solver's entry. Every list of rules in an answer is a solution at which the equations are defined, and an empty
// answer means that there is none. Whatever else is found comes back as the question, with the reason.
//
// The values of names have been put in before, and those of the unknowns are hidden.
#pragma once

#include "morvex-engine/src/domains/solve/request.hpp"
#include "morvex-engine/src/domains/solve/solution.hpp"

namespace morvex_engine {
class Session;
namespace polynomial {
class RingTable;
}
}  // namespace morvex_engine

namespace morvex_engine::solve {

// The question as a term: Solve[x^2 == a, x].
TermId question_term(Session& session, const SolveRequest& request);

SolveOutcome execute_solve(Session& session, const SolveRequest& request, polynomial::RingTable& rings);

}  // namespace morvex_engine::solve
