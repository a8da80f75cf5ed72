// Subscripts of arrays, in the matrix-surface mode. An only subscript counts the entries column by column, two are rows
// and columns. Positions count from 1.
#pragma once

#include <vector>

#include "morvex-engine/src/terms/array.hpp"
#include "morvex-engine/src/terms/index.hpp"

namespace morvex_engine {

// The entries that the subscripts name. None unless there are one or two, and each stands for whole numbers.
Maybe<TermId> read_array(Session& session, const ArrayView& array, IndexSpecs specs);
// The operands of ApplyHead for a function that is called with the values of the subscripts. None for any other term,
// and for a subscript without a value.
Maybe<std::vector<TermId>> call_with_subscripts(Session& session, TermId function, IndexSpecs specs);
// The call of "Part" that stands for subscripts which can't be read.
Result<TermId> unread_part(Session& session, TermId target, IndexSpecs specs);

// The subscripts of a store with positions in the place of computed ones and of `end`.
Result<std::vector<IndexSpec>> store_positions(Session& session, linear_algebra::MatrixShape shape, IndexSpecs specs);

}  // namespace morvex_engine
