// Answers and questions of calculus as single terms.
#pragma once

#include "morvex-engine/src/domains/calculus/value.hpp"
#include "morvex-engine/src/domains/calculus/workspace.hpp"

namespace morvex_engine::calculus {

// A series must be in the store. Only its terms are folded, so only it can fail.
Result<TermId> materialize_expression(Workspace& work, const CalculusValue& value, const SeriesObjectStore& series);

// Equal[y[x], solution]
TermId to_equal_term(const Workspace& work, const DifferentialSolution& solution);

// The question itself, unevaluated: what a refusal shows.
TermId question_term(const Workspace& work, const CalculusRequest& request);

}  // namespace morvex_engine::calculus
