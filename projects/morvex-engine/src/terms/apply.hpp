// Applying functions that are terms: a pure function Function[x, body] or Function[{x, y}, body], or an operator value,
// which is a head without its arguments, as f[] or Sin[].
#pragma once

#include <optional>
#include <vector>

#include "morvex-engine/src/terms/outcome.hpp"

namespace morvex_engine {

class Session;

// The parameters of a pure function in order. None for any other term.
std::optional<std::vector<SymbolId>> function_binders(const TermStore& terms, TermId function);
bool is_operator_value(const TermStore& terms, TermId function);
// The name of a user's function, handed over as an argument, becomes its operator value. Any other term stays.
TermId function_by_name(Session& session, TermId function);

// Calls a pure function, or an operator value with one argument, and evaluates the call. None for any other term and
// for a wrong number of arguments.
Maybe<TermId> try_apply_callable(Session& session, TermId function, Terms arguments);
// The same, but operator values take any number of arguments and their calls stay unevaluated. Failures give none.
std::optional<TermId> apply_surface_head(Session& session, TermId function, Terms arguments);
// What can't be called stays as ApplyHead[head, arguments...].
Result<TermId> evaluate_apply_head_terms(Session& session, TermId head, Terms arguments);

}  // namespace morvex_engine
