/*
 * Checks when two terms count as congruent applications: the same head, as many arguments, and
 * arguments that pairwise fall in one equality class.
 */
#include "morvex-engine/src/reasoning/egraph/congruence.hpp"

#include <gtest/gtest.h>

#include "../../support/term_text.hpp"

namespace morvex_engine {
namespace {

TEST(ApplicationsCongruent, SameHeadAndEqualArguments) {
  TermContext context;
  Classes<TermId> equalities;
  // Joins a with b and b with c, so f[a, x] and f[c, x] match only because equality carries over
  // from a to c.
  for (const auto& [a, b] : {std::pair("a", "b"), {"b", "c"}}) {
    equalities.join(read_term(context, a), read_term(context, b));
  }
  const std::tuple<const char*, const char*, bool> cases[]{
      {"f[a, x]", "f[c, x]", true},
      {"f[a, x]", "f[x, a]", false},
      {"f[a]", "g[a]", false},
      {"f[a]", "f[a, a]", false},
      {"Add[a, 1]", "Add[b, 1]", true},
      {"Sin[a]", "Cos[a]", false},
      {"f[]", "f[]", true},
      {"a", "b", false},
      {"{a}", "{b}", false},
  };
  for (const auto& [lhs, rhs, congruent] : cases) {
    const TermId left = read_term(context, lhs), right = read_term(context, rhs);
    EXPECT_EQ(applications_congruent(context.terms, equalities, left, right), congruent) << lhs << " " << rhs;
  }
  // An id one past the last term is refused even when compared with itself.
  const TermId past_end(context.terms.size());
  EXPECT_FALSE(applications_congruent(context.terms, equalities, past_end, past_end));
}

}  // namespace
}  // namespace morvex_engine
