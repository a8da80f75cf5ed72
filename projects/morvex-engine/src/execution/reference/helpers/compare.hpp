// Operations item by item on lists and single terms.
#pragma once

#include "morvex-engine/src/execution/execution_host/outcome.hpp"

namespace morvex_engine {

class Session;

// Multiply, Divide or Power. None for lists of different lengths.
Maybe<TermId> elementwise_zip(Session& session, SemanticOperator operation, TermId left, TermId right);
// ElementwiseAnd or ElementwiseOr. None also for anything that is no truth value.
std::optional<TermId> elementwise_logical_zip(Session& session, SemanticOperator operation, TermId left, TermId right);

}  // namespace morvex_engine
