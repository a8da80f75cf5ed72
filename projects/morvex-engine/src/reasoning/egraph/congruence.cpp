/*
 * Compares two applications through the classes of their arguments: f(a) matches f(b) once a and b
 * share a root. A term without a head matches nothing, and neither do argument lists of different
 * lengths.
 */
#include "morvex-engine/src/reasoning/egraph/congruence.hpp"

#include <algorithm>

namespace morvex_engine {

bool applications_congruent(const morvex_ir::TermStore& terms, const Classes<TermId>& equalities, TermId lhs,
                            TermId rhs) {
  const auto head = terms.head(lhs);
  if (!head || head != terms.head(rhs)) return false;
  return std::ranges::equal(
      terms.children(lhs), terms.children(rhs), {}, [&](TermId term) { return equalities.root(term); },
      [&](TermId term) { return equalities.root(term); });
}

}  // namespace morvex_engine
