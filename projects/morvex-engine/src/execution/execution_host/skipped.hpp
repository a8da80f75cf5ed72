// Assignments in what stays unevaluated. The program goes on behind it, and would read the old values as if the
// assignments had been made.
#pragma once

#include "morvex-engine/src/terms/outcome.hpp"

namespace morvex_engine {

class Session;

// Whether the operator runs an operand that it holds: Map its function, Sum its body.
bool runs_held_operand(SemanticOperator operation);

// Whether the term, which stays, assigns to a name outside itself and waits for nothing: every name in it has a value.
// If[y > 0, s = 1] may be decided one day, If[OddQ[3], s = 1] never.
Result<bool> skips_assignment(Session& session, TermId term);

}  // namespace morvex_engine
