// Evidence that two applications are equal because their arguments are.
#pragma once

#include "morvex-engine/src/names.hpp"
#include "morvex-engine/src/reasoning/mgraph/derived.hpp"
#include "morvex-ir/src/store.hpp"

namespace morvex_engine {

// The same head, and arguments of the same classes in order.
bool applications_congruent(const morvex_ir::TermStore& terms, const Classes<TermId>& equalities, TermId lhs,
                            TermId rhs);

}  // namespace morvex_engine
