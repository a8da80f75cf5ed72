/*
 * Defines functions by scripts or by rules put straight into the session, then calls them to see
 * which rule answers.
 */
#include <gtest/gtest.h>

#include "../../support/script.hpp"
#include "../../support/term_text.hpp"

namespace morvex_engine {
namespace {

using morvex_rewriter::TermPattern;

TEST(Extension, a_call_takes_the_first_rule_that_fits) {
  // The first rule that fits wins, and a repeated name asks for equal arguments: f[x_, x_] takes
  // f[1, 1] but not f[1, 2]. A call that no rule fits stays. f[20] counts down to f[0] and gives
  // 20! = 2432902008176640000, while a rule that calls itself without end is refused as too deep.
  const std::pair<const char*, const char*> rows[] = {
      {"f[1]", "f[1]"},
      {"f[]", "f[]"},
      {"f[] := 3; f[]", "3"},
      {"f[x_, y_] := 1; f[x_] := 2; {f[5], f[5, 5], f[5, 5, 5]}", "{2, 1, f[5, 5, 5]}"},
      {"f[x_, x_] := same; f[x_, y_] := other; {f[1, 1], f[1, 2]}", "{same, other}"},
      {"f[0] := 1; f[n_Integer] := Multiply[n, f[Subtract[n, 1]]]; {f[20], f[a]}", "{2432902008176640000, f[a]}"},
      // The arguments are no definitions, and a name in them is nobody's parameter.
      {"x = 7; f[x_, y_] := g[x, y]; {f[y, 1], x}", "{g[y, 1], 7}"},
      // A rule may change its own function.
      {"f[x_] := (f[y_] := 0; Add[x, 1]); {f[1], f[1]}", "{2, 0}"},
      // Where a number has no place in a question, the call stays.
      {"f[m_] := ?Det m; {f[{{2, 1}, {0, 3}}], f[5]}", "{6, f[5]}"},
      {"f[x_] := Add[f[x], 1]; f[1]",
       "! UNSUPPORTED_OPERATION details={cause=too_deep, reason=vm_backend_failed_no_fallback}"},
  };
  // A new script for each row, so no definition of f reaches the next one.
  for (const auto& [text, answer] : rows) EXPECT_EQ(Script().run(text), answer) << text;
}

TEST(Extension, term_rules_come_after_the_others) {
  Script script;
  Session& session = script.session;
  const ExtensionOperatorId f = session.extensions.intern("f");
  const SymbolId x = session.terms.symbols.intern("x");
  const auto add_rule = [&](TermPattern pattern, const char* replacement) {
    session.definitions.append_rule(session.definitions.ensure_table_for_operator(f), pattern,
                                    read_term(session, replacement));
  };
  // The first two rules would answer 0, but neither fits a call of f: one has another head, the
  // other is a blank without an application around it.
  add_rule(TermPattern::application(session.extensions.intern("g"), {TermPattern::blank()}), "0");
  add_rule(TermPattern::blank(), "0");
  add_rule(TermPattern::application(f, {TermPattern::named(x)}), "Add[x, 1]");
  // Fits two arguments under any head. For f[y, 1] the x is replaced by y, so the function's own y
  // is renamed to y$1 to keep the two apart.
  add_rule(TermPattern::application_any_head({TermPattern::named(x), TermPattern::blank()}), "Function[y, x]");
  EXPECT_EQ(script.run("{f[2], f[y, 1], f[]}"), "{3, Function[y$1, y], f[]}");
  // The scripted rule is added last and yet goes first: f[2] is 10 * 2 = 20 and no longer 2 + 1 =
  // 3.
  EXPECT_EQ(script.run("f[x_] := Multiply[10, x]; f[2]"), "20");
}

}  // namespace
}  // namespace morvex_engine
