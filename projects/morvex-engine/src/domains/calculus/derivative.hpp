// Derivatives by structural rules. What no rule covers stays in the answer as Differentiate[term, x].
#pragma once

#include <cstdint>
#include <vector>

#include "morvex-engine/src/domains/calculus/request.hpp"
#include "morvex-engine/src/domains/calculus/workspace.hpp"

namespace morvex_engine::calculus {

struct ConditionalTerm {
  TermId term;
  std::vector<morvex_types::Condition> conditions = {};
};

// Shorter sums keep their form, in a derivative and in an integral.
constexpr size_t max_uncollected_summands = 32;

// The rules. Each folds its own result; only a list and what stays open aren't folded. The named Sqrt and Abs stay.
Result<TermId> differentiate_symbol(Workspace& work, TermId term, SymbolId variable);
// Folded. Knows Sqrt and Abs at the top too, under a condition unless an assumption of that kind was made.
Result<ConditionalTerm> differentiate_checked(Workspace& work, TermId term, SymbolId variable,
                                              const CalculusAssumptions& assumptions);
// So many times over, with the conditions of the last step.
Result<ConditionalTerm> differentiate_repeatedly(Workspace& work, TermId term, SymbolId variable, uint32_t order,
                                                 const CalculusAssumptions& assumptions);
// Differentiate[term, x], or 0 when x isn't in the term.
TermId residual_diff(const Workspace& work, TermId term, SymbolId variable);

// A derivative, ready to be differentiated again. The fold keeps Sin[x]*Sin[x] and tells a*b from b*a, so the number of
// summands would multiply with each order; in a long sum they are brought together here.
Result<TermId> collected(Workspace& work, TermId derivative);

}  // namespace morvex_engine::calculus
