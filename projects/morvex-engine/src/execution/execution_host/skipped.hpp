// Assignments in what stays unevaluated. The program goes on behind it, and would read the old values as if the
// assignments had been made.
#pragma once

#include "morvex-engine/src/terms/outcome.hpp"

namespace morvex_engine {

class Session;
struct RequestRule;

// Whether the operator runs an operand that it holds: Map its function, Sum its body.
bool runs_held_operand(SemanticOperator operation);

// Whether the term, which stays, assigns to a name outside itself and waits for nothing: every name in it has a value.
// If[y > 0, s = 1] may be decided one day, If[OddQ[3], s = 1] never. Map[h, l] waits for l, and Select[{1, 2}, h] for
// nothing, whatever h is.
Result<bool> skips_assignment(Session& session, TermId term);

// Whether a call that stays was handed a function that assigns. Of an unknown head that counts for pure functions only:
// u[h] may be data, but Nest[h, 1, 3] would have called h. Print[h] has nothing to call it with. Only the arguments
// themselves are looked at: a loop may wrap one call around the last, and would search them all each time.
bool skips_function(const Session& session, ExtensionOperatorId head, Terms arguments);

// Whether what stays could have called a function that assigns. Which functions it would have reached isn't followed,
// so that is a doubt, and no failure. Each new rule has to be noted for it.
bool may_skip_call(const Session& session);
Result<void> note_assignments(Session& session, RequestRule& rule);

}  // namespace morvex_engine
