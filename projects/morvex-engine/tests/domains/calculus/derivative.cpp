/*
 * Checks derivatives by parsing terms from text, asking through an `Asker` and comparing the
 * printed answer, conditions included. The collecting of like summands is called directly on a
 * `Workspace` over the same session, so both work on the same terms. A last test caps the steps
 * and looks at what a broken-off derivative leaves in the session.
 */
#include "morvex-engine/src/domains/calculus/derivative.hpp"

#include <gtest/gtest.h>

#include "morvex-engine/src/diagnostics.hpp"
#include "morvex-engine/tests/support/calculus_text.hpp"

namespace morvex_engine::calculus {
namespace {

using enum morvex_types::ConditionKind;

// A condition is dropped only where the assumption is taken to imply it: Positive x settles
// NonNegative x, yet leaves NonZero x standing in the row for Abs.
TEST(CalculusDerivative, roots_and_absolute_values_hold_under_a_condition_unless_it_is_assumed) {
  const struct {
    const char* term;
    std::optional<morvex_types::ConditionKind> assumed;
    const char* answer;
  } rows[] = {
      {"Sqrt[x]", {}, "Multiply[1/2, Power[Sqrt[x], -1]] if NonNegative x"},
      {"Sqrt[x]", Real, "Multiply[1/2, Power[Sqrt[x], -1]] if NonNegative x"},
      {"Sqrt[x]", Positive, "Multiply[1/2, Power[Sqrt[x], -1]]"},
      {"Sqrt[x]", NonNegative, "Multiply[1/2, Power[Sqrt[x], -1]]"},
      {"Abs[x]", Positive, "Multiply[Power[x, -1], Abs[x]] if NonZero x"},
      {"Abs[x]", NonZero, "Multiply[Power[x, -1], Abs[x]]"},
      {"Abs[x]", SymbolNonZero, "Multiply[Power[x, -1], Abs[x]]"},
      {"Sqrt[y]", {}, "0"},
      {"Abs[Add[x, I]]", {}, "Differentiate[Abs[Add[x, I]], x]"},
  };
  Asker asker;
  for (const auto& [term, assumed, answer] : rows) {
    CalculusAssumptions assumptions;
    if (assumed) assumptions.conditions.push_back({*assumed, asker.term("x").value});
    EXPECT_EQ(asker.ask(request::Derivative{asker.term(term), asker.x, {}}, assumptions), answer);
  }
  // Only the last step counts.
  EXPECT_EQ(asker.ask(request::Derivative{asker.term("Sqrt[Add[x, x]]"), asker.x, 0}), "Sqrt[Add[x, x]]");
  // The first derivative of Sqrt[x] holds under a condition, but the second must come without one.
  EXPECT_TRUE(asker.answer(request::Derivative{asker.term("Sqrt[x]"), asker.x, 2}).is_unconditional());
}

TEST(CalculusDerivative, long_sums_are_collected_and_short_ones_keep_their_form) {
  Asker asker;
  Workspace work(asker.session);
  const TermId given = asker.term(
      "{Multiply[2, Sin[x], Cos[x], Sin[x]], Multiply[3, Cos[x], Power[Sin[x], 2]], Multiply[Tan[x], Power[Tan[x], "
      "-1]],"
      " Multiply[Power[Exp[x], 9223372036854775807], Exp[x]]}");
  std::vector<TermId> summands(work.terms().children(given).begin(), work.terms().children(given).end());
  // The four products and 28 copies of y make 32 summands, the longest sum that keeps its form;
  // the next y tips it over.
  summands.resize(32, asker.term("y"));
  EXPECT_EQ(collected(work, work.add(summands)).value(), work.add(summands));
  summands.push_back(asker.term("y"));
  // 2 and 3 join to 5 across different spellings of the same factors, and Tan[x] cancels to 1. The
  // powers of Exp[x] stay apart, since one more than 9223372036854775807 overflows 64 signed bits.
  EXPECT_EQ(asker.text(collected(work, work.add(summands)).value()),
            "Add[1, Multiply[5, Power[Sin[x], 2], Cos[x]], Multiply[Power[Exp[x], 9223372036854775807], Exp[x]], "
            "Multiply[29, y]]");
}

TEST(CalculusDerivative, an_endless_order_ends_with_the_steps_and_keeps_nothing) {
  Asker asker;
  const request::Derivative endless{asker.term("Sin[x]"), asker.x, 4'000'000'000};
  asker.limit_steps(100'000);
  EXPECT_EQ(asker.answer(endless).failure, budget_exceeded());
  // The small count shows that intermediate derivatives are gone from the session after the
  // failure.
  EXPECT_LT(asker.session.terms.size(), 100u);
  // The failed question used up its steps, so the next needs a new limit. 1002 is 4 * 250 + 2,
  // hence the second derivative of Sin[x].
  asker.limit_steps(100'000);
  EXPECT_EQ(asker.ask(request::Derivative{endless.term, asker.x, 1002}), "Multiply[-1, Sin[x]]");
}

}  // namespace
}  // namespace morvex_engine::calculus
