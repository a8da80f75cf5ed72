/*
 * Searches a term with a stack of its own instead of recursion, so deep terms don't use up the
 * call stack, and puts the test for open calculus on top of that walk.
 */
#include "morvex-engine/src/terms/search.hpp"

#include <unordered_set>
#include <vector>

namespace morvex_engine {

bool any_part(const TermStore& terms, TermId term, const std::function<bool(TermId)>& is_wanted, StepMeter meter,
              const std::function<bool(TermId)>& is_closed) {
  // The loop asks about operands only, so the root has its turn here, before it can be closed.
  if (is_wanted(term)) return true;
  std::unordered_set<TermId> seen;
  std::vector<TermId> pending{term};
  while (!pending.empty()) {
    const TermId next = pending.back();
    pending.pop_back();
    if (is_closed && is_closed(next)) continue;
    if (!meter.spend(1 + terms.children(next).size())) return true;
    for (TermId child : terms.children(next)) {
      // Asking about an atom again costs less than remembering it.
      const bool is_atom = terms.children(child).empty();
      if (!is_atom && !seen.insert(child).second) continue;
      if (is_wanted(child)) return true;
      if (!is_atom) pending.push_back(child);
    }
  }
  return false;
}

bool has_open_calculus(const TermStore& terms, TermId term, StepMeter meter) {
  const auto is_question = [&](TermId part) {
    const auto head = terms.head(part);
    const auto operation = head ? head->semantic() : std::nullopt;
    // This relies on the order of the enumerators: an operator declared between these two counts
    // as a question of calculus.
    return operation && *operation >= SemanticOperator::Differentiate && *operation <= SemanticOperator::Curl;
  };
  return any_part(terms, term, is_question, meter);
}

}  // namespace morvex_engine
