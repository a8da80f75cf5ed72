// Applying functions that are terms: a pure function Function[x, body], Function[{x, y}, body] or Function[body], or an
// operator value, which is a head without its arguments, as f[] or Sin[].
#pragma once

#include <optional>
#include <vector>

#include "morvex-engine/src/terms/outcome.hpp"

namespace morvex_engine {

class Session;

// The parameters of a pure function in order. None for any other term, and for a body with ## or #0.
std::optional<std::vector<SymbolId>> function_binders(const Session& session, TermId function);
// A pure function ignores the arguments beyond its parameters. In the matrix-surface mode there mustn't be any.
bool takes_arguments(const Session& session, const std::vector<SymbolId>& parameters, size_t arguments);
bool is_operator_value(const TermStore& terms, TermId function);
// @name is FunctionHandle["name"], so that no variable of that name takes its place.
bool is_handle(const Session& session, TermId term);
// A pure function or a handle: what a variable can hold to be called.
bool is_function_value(const Session& session, TermId term);
// A name or a handle, handed over as a function, becomes the operator value that a call of it has. Any other term
// stays.
TermId function_by_name(Session& session, TermId function);
// Operations hold the function that they call, so a name isn't read: the value of f in Select[l, f]. Any other term
// stays.
TermId held_function(const Session& session, TermId function);

// Calls a pure function, or an operator value with one argument, and evaluates the call. None for any other term and
// for too few arguments.
Maybe<TermId> try_apply_callable(Session& session, TermId function, Terms arguments);
// What can't be called stays as ApplyHead[head, arguments...].
Result<TermId> evaluate_apply_head_terms(Session& session, TermId head, Terms arguments);

}  // namespace morvex_engine
