/*
 * Checks a claimed rewrite by doing it again: the pattern is matched against `lhs`, the bindings
 * fill the rule's right side, and the outcome is compared with `rhs` by structure. An unknown rule
 * id simply means no.
 */
#include "morvex-engine/src/reasoning/egraph/rewrite.hpp"

#include <algorithm>

#include "morvex-rewriter/src/binder.hpp"

namespace morvex_engine {

bool typed_rewrite_holds(morvex_ir::TermStore& terms, std::span<const TypedRewriteRule> rules, uint32_t rule,
                         TermId lhs, TermId rhs) {
  const auto found = std::ranges::find(rules, rule, &TypedRewriteRule::id);
  if (found == rules.end()) return false;
  morvex_rewriter::BindingMap bindings;
  if (!match_pattern(terms, lhs, found->pattern, bindings)) return false;
  return terms.structural_eq(substitute(terms, found->rhs, bindings), rhs);
}

}  // namespace morvex_engine
