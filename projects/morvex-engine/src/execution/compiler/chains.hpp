// Comparison chains: a < b < c arrives as Less[Less[a, b], c] and is taken apart here, following left arguments only.
#pragma once

#include <vector>

#include "morvex-ir/src/store.hpp"

namespace morvex_engine::execution::compiler {

using morvex_ir::SemanticOperator;
using morvex_types::TermId;

// Operands of nested two-argument applications of one operator, in written order. False, and nothing appended, when
// the term is none.
bool collect_compare_chain_args(const morvex_ir::TermStore& terms, SemanticOperator head, TermId term,
                                std::vector<TermId>& operands);

// The same for any mixture of <, >, <= and >=: one operator fewer than operands.
bool collect_mixed_compare_chain(const morvex_ir::TermStore& terms, TermId term, std::vector<TermId>& operands,
                                 std::vector<SemanticOperator>& operators);

// A chain with == in it arrives as And[Less[a, b], Equal[b, c]].
bool collect_joined_compare_chain(const morvex_ir::TermStore& terms, TermId term, std::vector<TermId>& operands,
                                  std::vector<SemanticOperator>& operators);

}  // namespace morvex_engine::execution::compiler
