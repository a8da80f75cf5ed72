// Comparison of terms: numbers by value, lists item by item.
#pragma once

#include "morvex-engine/src/terms/outcome.hpp"

namespace morvex_engine {

class Session;

// Whether <, >, <=, >=, == or != holds between two numbers. None: they can't be compared.
std::optional<bool> compare_numbers(SemanticOperator comparison, const NumericValue& left, const NumericValue& right);

// Whether two terms are the same number, also a complex one that is kept as a sum. None: one is no number, or an exact
// one would have to be rounded.
Maybe<bool> numbers_equal(Session& session, TermId left, TermId right);

// Two entries of arrays, of which NaN is equal to nothing. None: that is open.
Maybe<bool> entries_equal(Session& session, TermId left, TermId right);

// Lists with lists of the same length, or with a single term. None when neither is a list. What can't be decided stays
// as it was asked.
Maybe<TermId> compare_list_broadcast(Session& session, SemanticOperator comparison, TermId left, TermId right);

// One verdict for two lists: other lengths or one unequal pair decide, at any depth. None while a pair is open.
Maybe<bool> lists_equal(Session& session, TermId left, TermId right);

// Whether two lists have equal items. None unless both are lists.
std::optional<bool> collection_structural_equal(Session& session, TermId left, TermId right);

}  // namespace morvex_engine
