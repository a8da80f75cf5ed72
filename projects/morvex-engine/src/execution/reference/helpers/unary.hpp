// Operations of one operand on terms: parts of numbers, lists and applications.
#pragma once

#include "morvex-engine/src/execution/execution_host/outcome.hpp"

namespace morvex_engine {

class Session;

// What the operation can't compute on stays as it was asked.
Result<TermId> evaluate_unary_term(Session& session, SemanticOperator operation, TermId operand);

// A term as it is compared: operations of one operand, Mod and Quotient are evaluated, inside one another too.
Result<TermId> evaluate_compare_operand(Session& session, TermId term);

}  // namespace morvex_engine
