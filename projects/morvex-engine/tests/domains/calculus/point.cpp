/*
 * Checks what can be told about a term at a point: its sign, whether it holds anything infinite,
 * and whether it is smooth or at least continuous there. The functions are called directly on a
 * `Workspace`, with terms parsed by the `Asker` that owns the session. The tables give much room
 * to values near 0, where rounding must lead to no answer instead of a wrong one.
 */
#include "morvex-engine/src/domains/calculus/point.hpp"

#include <gtest/gtest.h>

#include "morvex-engine/tests/support/calculus_text.hpp"

namespace morvex_engine::calculus {
namespace {

TEST(CalculusPoint, a_sign_is_told_only_clear_of_rounding) {
  // An empty sign means that it can't be told, while 0 claims an exact zero. In doubles 0.1 + 0.2
  // - 0.3 is about 5.6e-17, so no sign is given. -10^-401 lies below the range of a double and
  // must still be negative. The root of a rounding error near 1e-16 is about 1e-8, far less than
  // 1/100, so that difference is clearly negative.
  const std::pair<const char*, std::optional<int>> rows[] = {
      {"Subtract[x, x]", 0},
      {"0.0", 0},
      {"Power[-10, -401]", -1},
      {"Subtract[3, Pi]", -1},
      {"1e-30", 1},
      {"Multiply[a, Exp[b]]", 1},
      {"Power[Subtract[Add[a, c], Multiply[2, b]], 2]", 1},
      {"Cos[Divide[Pi, 2]]", std::nullopt},
      {"Sqrt[Cos[Divide[Pi, 2]]]", std::nullopt},
      {"Sign[Cos[Divide[Pi, 2]]]", std::nullopt},
      {"Multiply[Multiply[Cos[Divide[Pi, 2]], 1000000], 1000000]", std::nullopt},
      {"ArcCos[Divide[2, Power[Sqrt[2], 2]]]", std::nullopt},
      {"Subtract[Sqrt[Cos[Divide[Pi, 2]]], 1/100]", -1},
      {"Subtract[Power[Sqrt[2], 2], 2]", std::nullopt},
      {"Subtract[Add[0.1, 0.2], 0.3]", std::nullopt},
      {"Add[Power[I, 2], 1]", 0},
      {"Log[-1]", std::nullopt},
      {"g[1]", std::nullopt},
  };
  Asker asker;
  Workspace work(asker.session);
  for (const auto& [term, sign] : rows) EXPECT_EQ(sign_of(work, asker.term(term)).value(), sign) << term;
}

TEST(CalculusPoint, nothing_infinite_hides_in_a_finite_term) {
  Asker asker;
  const Workspace work(asker.session);
  for (const char* part : {"Infinity", "Indeterminate[]", "Divide[x, 0]", "Power[0, y]", "Log[0]"}) {
    // Each part sits inside Sin and a list, so the search has to go below the top of the term.
    EXPECT_FALSE(is_finite(work, work.list({work.apply(ElementaryFunction::Sin, {asker.term(part)})}))) << part;
  }
  // Here x is an open symbol that isn't known to be 0, so these terms count as finite.
  EXPECT_TRUE(is_finite(work, asker.term("{Divide[0, x], Power[x, 0], Log[x]}")));
}

TEST(CalculusPoint, each_head_is_regular_where_it_is_known_to_be) {
  // Each point stands in the column of the strongest property that holds there. Sqrt[x] at
  // Cos[Pi/2] counts as neither, since rounding hides the sign of the argument. Power[x, 3/2] has
  // a first derivative at 0 but no second, so it is only continuous. A factor 0 doesn't excuse an
  // unknown g[x].
  const struct {
    const char *term, *smooth, *continuous, *neither;
  } rows[] = {
      {"{Erf[Subtract[Cosh[x], Negate[Power[x, 2]]]], g[y]}", "{0, I}", "{}", "{Infinity, Divide[1, 0]}"},
      {"Divide[1, Subtract[Power[x, 2], 2]]", "{0, a}", "{}", "{Sqrt[2]}"},
      {"Power[x, 0]", "{-1}", "{}", "{0}"},
      {"Add[Sign[x], UnitStep[Add[x, 1]]]", "{1}", "{}", "{0, -1}"},
      {"Abs[x]", "{-1}", "{0}", "{}"},
      {"113[x]", "{-1}", "{0}", "{}"},
      {"Sqrt[x]", "{2}", "{0}", "{-1, Cos[Divide[Pi, 2]]}"},
      {"Power[x, 3/2]", "{2}", "{0}", "{-1}"},
      {"Power[x, -1/2]", "{2}", "{}", "{0, -1}"},
      {"Power[x, Add[x, 2]]", "{2}", "{}", "{0, -1}"},
      {"Log[x]", "{2, a}", "{}", "{0, -1}"},
      {"ArcCos[x]", "{-1/2}", "{1, -1}", "{2}"},
      {"Tan[x]", "{Pi}", "{}", "{Divide[Pi, 2]}"},
      {"Tanh[x]", "{0}", "{}", "{Multiply[1/2, I, Pi]}"},
      {"ArcTan[x]", "{-3}", "{}", "{I}"},
      {"Ceiling[x]", "{-3/2, Pi}", "{}", "{2, 2.0, Power[Sqrt[2], 2]}"},
      {"Gamma[x]", "{3, -1/2}", "{}", "{0, -2}"},
      {"Multiply[0, g[x]]", "{}", "{}", "{1}"},
      {"Multiply[x, Log[0]]", "{}", "{}", "{0}"},
      {"Sin[x, x]", "{}", "{}", "{1}"},
  };
  Asker asker;
  Workspace work(asker.session);
  for (const auto& [term, smooth, continuous, neither] : rows) {
    // The columns are walked by address, so that comparing `points` with a column's address tells
    // which one a point came from.
    for (const char* const* points : {&smooth, &continuous, &neither}) {
      for (TermId point : work.terms().children(asker.term(*points))) {
        const auto is = [&, whole = asker.term(term)](Regularity need) {
          return is_regular_at(work, whole, {{asker.x, point}}, need).value();
        };
        EXPECT_EQ(is(Regularity::Smooth), points == &smooth) << term << " at " << asker.text(point);
        // Smooth points must pass this weaker test too; only the last column fails it.
        EXPECT_EQ(is(Regularity::Continuous), points != &neither) << term << " at " << asker.text(point);
      }
    }
  }
  // Both values go in at once.
  const Point swapped{{asker.x, asker.term("y")}, {asker.y, asker.term("0")}};
  // Put in together, the values make 0/y of this term. One after the other, x would become y and
  // then 0, giving 0/0.
  EXPECT_TRUE(is_regular_at(work, asker.term("Divide[y, x]"), swapped, Regularity::Smooth).value());
  EXPECT_FALSE(is_regular_at(work, asker.term("Divide[x, y]"), swapped, Regularity::Smooth).value());
}

}  // namespace
}  // namespace morvex_engine::calculus
