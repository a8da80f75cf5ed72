/*
 * Checks two questions about a term: which double it stands for, if one can be given, and whether
 * it still holds a call that could not be decided. Terms are read from text into a session and
 * passed on by id. Deeply shared terms built level by level show that both walks stay short.
 */
#include "morvex-engine/src/plot/numeric_value.hpp"

#include <gtest/gtest.h>

#include <cmath>

#include "../support/term_text.hpp"
#include "morvex-engine/src/runtime/session.hpp"

namespace morvex_engine::plot {
namespace {

TEST(NumericValue, OfExactTerms) {
  Session session;
  const auto value = [&](std::string_view text) { return numeric_value(session, read_term(session, text)); };
  const std::pair<const char*, double> cases[] = {
      {"-3/4", -0.75},
      {"Pi", M_PI},
      {"Add[1/3, Pi, 0.5]", 1.0 / 3 + M_PI + 0.5},
      {"Subtract[Divide[E, 4], Negate[2]]", M_E / 4 + 2},
      {"Multiply[2, Pi, Power[2, -1/2]]", 2 * M_PI / std::sqrt(2)},
      {"Power[-2, 3]", -8},
      {"Power[-32, -3/5]", -0.125},
      {"Power[-8, 2/3]", 4},
      {"Multiply[26[2], 112[2]]", 2},              // both square roots
      {"Add[21[Negate[Pi]], 113[-1]]", M_PI + 1},  // and both absolute values
      {"Exp[Log[Sin[Cos[Tan[0.5]]]]]", std::sin(std::cos(std::tan(0.5)))},
      {"Add[Sinh[1], Cosh[1], Tanh[0]]", M_E},
      {"Add[ArcSin[0.3], ArcCos[0.3]]", M_PI / 2},
      {"Add[Sign[-2], Gamma[5], Erf[0], Multiply[4, ArcTan[1]]]", 23 + M_PI},
  };
  // A term without a value becomes NaN, which is never near anything, so the row fails with its
  // text.
  for (const auto& [text, expected] : cases) EXPECT_NEAR(value(text).value_or(NAN), expected, 1e-14) << text;

  // No value, or none that a double can be trusted with.
  for (const char* text : {"x", "True", "Infinity", "{1}", "f[1]", "Add[1, x]", "Less[1, 2]", "Sin[1, 2]", "Power[2]",
                           "112[-2]", "Log[0]", "Power[0, -1]", "Power[0, 0]", "Power[-2, 0.5]", "Power[-2, 1/2]",
                           "Divide[1, 0]", "Gamma[-1]", "Sign[Log[-1]]", "Divide[1, Log[Exp[1000]]]"}) {
    EXPECT_EQ(value(text), std::nullopt) << text;
  }
  EXPECT_EQ(numeric_value(session, TermId(4'000'000)), std::nullopt);
}

TEST(NumericValue, GapsAndUndecidedCalls) {
  Session session;
  // These are not undecided, even where no number comes out: a gap such as Power[0, -1] also
  // settles the Max around it.
  for (const char* text : {"1", "x", "Null", "{}", "Log[0]", "Add[1, x]", "Floor[Log[-1]]", "Max[0, Exp[1000]]",
                           "Max[{0, Power[0, -1]}]", "Floor[Multiply[2, I]]", "Floor[Null]", "Mod[0.5, 0]"}) {
    EXPECT_FALSE(is_undecided(session, read_term(session, text))) << text;
  }
  // One undecided part is enough, whether it stands before or after a gap, as the two Add rows
  // show.
  for (const char* text : {"f[]", "f[Log[0]]", "Floor[Pi]", "Mod[0.5, Pi]", "Sin[1, 2]", "{1, 2}", "Add[Log[0], f[1]]",
                           "Add[f[1], Log[0]]", "Sum[Power[k, -2], {k, 1, Infinity}]"}) {
    EXPECT_TRUE(is_undecided(session, read_term(session, text))) << text;
  }
}

// A term of 100 levels that would be 2^100 parts when written out.
TEST(NumericValue, LooksAtSharedPartsOnce) {
  Session session;
  TermId term = read_term(session, "1");
  for (int level = 0; level < 100; ++level) term = push_semantic(session, SemanticOperator::Add, {term, term});
  // Each level doubles the 1, and a double holds powers of two exactly, so equality needs no
  // tolerance.
  EXPECT_EQ(numeric_value(session, term), 0x1p100);

  term = read_term(session, "Log[0]");
  for (int level = 0; level < 100; ++level) term = push_semantic(session, SemanticOperator::Max, {term, term});
  // No part is undecided, so the search finds no early hit and must get through all levels.
  EXPECT_FALSE(is_undecided(session, term));
}

}  // namespace
}  // namespace morvex_engine::plot
