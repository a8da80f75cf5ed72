/*
 * Checks Taylor, Laurent and asymptotic series term by term. Each answer refers to a series kept
 * by the session, which is looked up there and written as power:coefficient pairs with the
 * remainder, so that one table covers the three kinds and their refusals. The last lines check how
 * the same answers print when asked for as text.
 */
#include "morvex-engine/src/domains/calculus/expansion.hpp"

#include <gtest/gtest.h>

#include "morvex-engine/src/reasoning/state.hpp"
#include "morvex-engine/tests/support/calculus_text.hpp"

namespace morvex_engine::calculus {
namespace {

TEST(CalculusExpansion, series_have_their_terms_and_their_remainder) {
  Asker asker;
  const auto taylor = [&](const char* term, const char* point, uint32_t order) {
    return request::Taylor{asker.term(term), asker.x, asker.term(point), order};
  };
  const auto laurent = [&](const char* term, const char* point, uint32_t order) {
    return request::Laurent{asker.term(term), asker.x, asker.term(point), order};
  };
  const auto asymptotic = [&](const char* term, uint32_t order) {
    return request::Asymptotic{asker.term(term), asker.x, order};
  };
  // power:coefficient, then the remainder. That of a refusal is the function.
  const std::pair<Asker::Question, const char*> rows[] = {
      {taylor("Exp[x]", "0", 3), "0:1 1:1 2:1/2 3:1/6 Power[x, 4]"},
      {taylor("Add[Power[x, 2], 1]", "0", 2), "0:1 2:1 exact"},
      {taylor("Power[x, 2]", "3", 1), "0:9 1:6 Power[Add[-3, x], 2]"},
      {taylor("Sin[x]", "0", 1), "1:1 Power[x, 2]"},
      {taylor("Sqrt[x]", "4", 0), "0:2 Power[Add[-4, x], 1]"},
      {taylor("Divide[1, x]", "0", 2), "! Divide[1, x]"},
      {laurent("Power[x, -1]", "0", UINT32_MAX), "-1:1 exact"},
      {laurent("Divide[Sin[x], Power[x, 3]]", "0", 2), "-2:1 0:-1/6 2:1/120 Power[x, 3]"},
      {laurent("Divide[x, Power[Subtract[x, a], 2]]", "a", 1), "-2:a -1:1 exact"},
      {laurent("Power[x, -8]", "0", 0), "-8:1 exact"},
      {laurent("Power[x, -9]", "0", 0), "! Power[x, -9]"},
      {laurent("Log[x]", "0", 0), "! Log[x]"},
      {asymptotic("Divide[1, Add[x, 1]]", 2), "-1:1 -2:-1 Power[x, -3]"},
      {asymptotic("Divide[Power[x, 3], Add[Power[x, 2], 1]]", 1), "1:1 -1:-1 Power[x, -2]"},
      {asymptotic("Add[x, Exp[Divide[1, x]]]", 1), "1:1 0:1 -1:1 Power[x, -2]"},
      {asymptotic("Exp[x]", 2), "! Exp[x]"},
  };
  for (const auto& [question, expected] : rows) {
    const auto answer = asker.answer(question);
    // A refusal refers to a series as well, one without terms whose remainder is the function, so
    // the lookup needs no separate case.
    const Series& series = *asker.session.domains().series.get(std::get<SeriesRef>(answer.value.value));
    std::string text = answer.failure ? "! " : "";
    // Terms hold the coefficient first; the text turns the pair round.
    for (const auto& [coefficient, power] : series.terms)
      text += std::to_string(power) + ":" + asker.text(coefficient) + " ";
    text += series.remainder.kind == SeriesRemainder::Kind::None ? "exact" : asker.text(series.remainder.term);
    EXPECT_EQ(text, expected);
    EXPECT_EQ(series.variable, asker.x);
  }
  // As text a series is the plain sum without its remainder, and a refusal echoes the question
  // with its point and order.
  EXPECT_EQ(asker.ask(asymptotic("Divide[1, Add[x, 1]]", 2)), "Add[Power[x, -1], Multiply[-1, Power[x, -2]]]");
  EXPECT_EQ(asker.ask(asymptotic("Exp[x]", 2)), "! SERIES_REMAINDER_UNKNOWN Asymptotic[Exp[x], {x, Infinity, 2}]");
  EXPECT_EQ(asker.ask(laurent("Log[x]", "0", 1)), "! SERIES_REMAINDER_UNKNOWN LaurentSeries[Log[x], {x, 0, 1}]");
}

}  // namespace
}  // namespace morvex_engine::calculus
