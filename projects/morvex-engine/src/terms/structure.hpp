// Operations item by item, as deep as lists go.
#pragma once

#include <functional>

#include "morvex-engine/src/terms/outcome.hpp"

namespace morvex_engine {

class Session;

using Combine = std::function<Maybe<TermId>(TermId left, TermId right)>;

// Combines the items of two lists of the same length, or the items of one list with a single term, and makes a list of
// the results. `items` gets what is no list, `lengths` two lists of different lengths, and a list with an opaque term,
// which may be a list too. When either has no answer, there is none. In the matrix-surface mode `lengths` gets
// all lists of different shapes, unless they could never fit: those are refused.
Maybe<TermId> thread_over_lists(Session& session, TermId left, TermId right, const Combine& items,
                                const Combine& lengths);

// Arithmetic of two operands. None for lists that don't fit.
Maybe<TermId> elementwise_zip(Session& session, SemanticOperator operation, TermId left, TermId right);
// ElementwiseAnd or ElementwiseOr. None also for anything that is no truth value.
Maybe<TermId> elementwise_logical_zip(Session& session, SemanticOperator operation, TermId left, TermId right);

// A truth value, or the numbers 0 and 1. The machine number 1.0 is none.
std::optional<bool> truth_value(const TermStore& terms, TermId term);

}  // namespace morvex_engine
