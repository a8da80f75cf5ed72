/*
 * Evaluates calls that take functions, rules or patterns as operands and compares the written
 * results. Table rows run in a session of their own, so nothing carries over between them. One
 * check uses a whole script instead, because it needs a function that changes a variable with each
 * call.
 */
#include <gtest/gtest.h>

#include "../../support/operation.hpp"
#include "../../support/script.hpp"
#include "../../support/term_text.hpp"

namespace morvex_engine {
namespace {

// The check behind the loop counts calls. Map visits three equal items and gives 1, 2, 3, so equal
// calls are not shared. MapAll then visits both numbers, the inner list and the outer list, four
// calls in all, and the outermost comes last and returns 7.
TEST(Functional, applies_functions_to_arguments_and_items) {
  // A parameter list that asks for more arguments than there are leaves the call as it is, but a
  // single bare parameter takes the first and drops the rest, as Apply[Function[x, x], {3, 4}]
  // shows with 3. Positions for MapAt run from 1 to the length, and 0, 4 and -1 are left alone for
  // three items. MapAll works from the inside out, so g wraps 1 and 2 before the lists around
  // them.
  const std::pair<const char*, const char*> rows[] = {
      {"Map[Function[x, Power[x, 2]], {1, 2, 3}]", "{1, 4, 9}"},
      {"Map[f[], {1, 2}]", "{f[1], f[2]}"},
      {"Map[Function[{x}, y], {}]", "{}"},
      {"Map[Function[{x, y}, x], {1, 2}]", "Map[Function[{x, y}, x], {1, 2}]"},
      {"Map[f[], g[1, 2]]", "Map[f[], g[1, 2]]"},
      {"Map[f[]]", "! apply_semantic_unsupported"},

      {"Apply[Add[], {1, 2, 3}]", "6"},
      {"Apply[Function[{x, y}, Multiply[x, y]], {3, 4}]", "12"},
      {"Apply[Function[x, x], {3, 4}]", "3"},
      {"Apply[f[], g[1]]", "Apply[f[], g[1]]"},

      // All arguments at once, and names that an inner function binds are its own.
      {"ApplyHead[Function[{x, y}, Subtract[x, y]], y, 2]", "Add[-2, y]"},
      {"ApplyHead[Function[x, Function[x, Add[x, 1]]], 5]", "Function[x, Add[x, 1]]"},
      {"ApplyHead[Function[x, Function[y, Add[x, y]]], y]", "Function[y$1, Add[y, y$1]]"},
      {"ApplyHead[Function[{x, x}, x], 1, 2]", "1"},
      {"ApplyHead[Function[{}, 7]]", "7"},
      {"ApplyHead[Function[{x, 1}, x], 1, 2]", "ApplyHead[Function[{x, 1}, x], 1, 2]"},
      {"ApplyHead[]", "! apply_semantic_unsupported"},

      {"MapIndexed[Function[{v, i}, {v, i}], {a, b}]", "{{a, {1}}, {b, {2}}}"},
      {"MapIndexed[f[], {a, b}]", "MapIndexed[f[], {a, b}]"},

      {"MapThread[Function[{x, y}, Add[x, y]], {{1, 2}, {3, 4}}]", "{4, 6}"},
      {"MapThread[Add[], {{1, 2}, {3, 4}}]", "{4, 6}"},
      {"MapThread[f[], {{}, {}}]", "{}"},
      {"MapThread[f[], {{1, 2}, {3}}]", "MapThread[f[], {{1, 2}, {3}}]"},
      {"MapThread[f[], {}]", "MapThread[f[], {}]"},
      {"MapThread[Function[x, x], {{1}, {2}}]", "{1}"},

      {"MapAt[Function[x, 0], {1, 2, 3}, 2]", "{1, 0, 3}"},
      {"MapAt[f[], {1, 2, 3}, 0]", "MapAt[f[], {1, 2, 3}, 0]"},
      {"MapAt[f[], {1, 2, 3}, 4]", "MapAt[f[], {1, 2, 3}, 4]"},
      {"MapAt[f[], {1, 2, 3}, -1]", "MapAt[f[], {1, 2, 3}, -1]"},

      {"MapAll[Function[x, g[x]], {1, {2}}]", "g[{g[1], g[{g[2]}]}]"},
      {"MapAll[Add[], {1}]", "{1}"},
      {"MapAll[Function[{x, y}, x], {1}]", "! map_all_func_unsupported"},
      {"MapAll[x, {1}]", "x[{x[1]}]"},
  };
  for (const auto& [text, answer] : rows) {
    Session session;
    EXPECT_EQ(apply(session, text), answer) << text;
  }
  // Each item is a call of its own, equal ones too.
  EXPECT_EQ(Script().run("n = 0; f[x_] := (n = Add[n, 1]); {Map[f[], {4, 4, 4}], MapAll[Function[x, f[x]], {4, {4}}]}"),
            "{{1, 2, 3}, 7}");
}

TEST(Functional, replaces_and_tests_terms) {
  // All rules are applied in one pass: with a to b and b to a, f[a, b] becomes f[b, a] and is not
  // replaced again. An item that is no rule, like 7, is skipped beside real rules, but a list
  // without a single rule leaves the call as it is. Whole subterms can be replaced too: f[1, 2]
  // becomes 3, and the sum around it is then worked out to 4.
  const std::pair<const char*, const char*> rows[] = {
      {"Rule[x, 1]", "residual Rule[x, 1]"},
      {"Rule[x]", "! apply_semantic_unsupported"},
      {"Function[]", "residual Function[]"},

      {"ReplaceAll[Add[x, y], {Rule[x, 1], 7, RuleDeferred[y, 2]}]", "3"},
      {"ReplaceAll[f[a, b], {Rule[a, b], Rule[b, a]}]", "f[b, a]"},
      {"ReplaceAll[Add[f[1, 2], 1], Rule[f[1, 2], 3]]", "4"},
      {"ReplaceAll[f[x], Rule[f[Blank[]], 0]]", "ReplaceAll[f[x], Rule[f[Blank[]], 0]]"},
      {"ReplaceAll[Add[1, 2], Rule[x, 0]]", "3"},
      {"ReplaceAll[f[x], {7}]", "ReplaceAll[f[x], {7}]"},

      {"Matches[f[1, x], f[1, x]]", "true"},
      {"Matches[f[1, x], f[1, y]]", "false"},
      {"CollectMatches[{1, 2, 1}, 1]", "{1, 1}"},
      {"CollectMatches[5, 1]", "CollectMatches[5, 1]"},
  };
  for (const auto& [text, answer] : rows) {
    Session session;
    EXPECT_EQ(apply(session, text), answer) << text;
  }
}

}  // namespace
}  // namespace morvex_engine
