/*
 * Checks how parsed expressions become engine terms, by comparing the written terms with tables.
 * The rows of a table are lowered one after another in a single session, and term_text writes each
 * result from that same session. Where the text can't show a difference, as between the integer 3
 * and the rational 3, a test looks at the number's kind instead.
 */
#include <gtest/gtest.h>

#include "dialects/zun-dialect-mathematica/src/lower.hpp"
#include "dialects/zun-dialect-mathematica/src/parse.hpp"
#include "dialects/zun-dialect-mathematica/tests/lower/request_text.hpp"
#include "morvex-engine/src/runtime/session.hpp"

namespace zun_dialect_mathematica {
namespace {

using Row = std::pair<std::string_view, std::string_view>;

// The session is shared by the rows of a table, so a row has to give the same term whatever was
// lowered before it.
void expect_terms(std::span<const Row> rows) {
  morvex_engine::Session session;
  for (const auto& [source, expected] : rows) {
    EXPECT_EQ(term_text(session, lower_wexpr(session, parse_mathematica(source).value())), expected) << source;
  }
}

// A name in the place of a function becomes a call without arguments: Map[f, v] gives Map[f[], v].
// The call g[1] in that place stays as it is. A single index gives Extract, and several give Part.
TEST(Term, HeadsAndNames) {
  constexpr Row rows[] = {
      {"{x, \"a\", True, true, Null, {}}", "{x, \"a\", True, true, Null, {}}"},
      {"Foo[Sin[x], Span[1, 3]]", "Foo[Sin[x], Range[1, 3]]"},
      {"f[x][y]", "ApplyHead[f[x], y]"},
      {"{m[[2]], m[[1, 2]]}", "{Extract[m, 2], Part[m, 1, 2]}"},
      {"{Map[f, v], Map[Sin, v], Map[g[1], v]}", "{Map[f[], v], Map[Sin[], v], Map[g[1], v]}"},
      {"{Select[v, EvenQ], Select[v, f, 2]}", "{Select[v, EvenQ[]], Select[v, f, 2]}"},
      // Not every list of lists is a matrix.
      {"{{1, 2}, 3}", "{{1, 2}, 3}"},
      {"{{a, -2}, {b, c}}", "{{a, -2}, {b, c}}"},
  };
  expect_terms(rows);
}

TEST(Term, Numbers) {
  constexpr Row rows[] = {
      {"{-3, -2.5, Minus[4]}", "{-3, -2.5, -4}"},
      {"{-x, --3, Minus[x]}", "{Multiply[-1, x], Multiply[-1, -3], Negate[x]}"},
      {"3 + 4*I", "Add[3, Multiply[4, I]]"},
      {"3 - I", "Subtract[3, I]"},
      {"-2*I", "Negate[Multiply[2, I]]"},
      {"(1 + 2*I)*(3 - I) - 1", "Add[4, Multiply[5, I]]"},
      // Only the largest exact number counts, and what is real stays as typed.
      {"x + (1 + 2*I)", "Add[x, Add[1, Multiply[2, I]]]"},
      {"2*(1 + 1)", "Multiply[2, Add[1, 1]]"},
      {"Plus[1, 2*I, 3]", "Add[4, Multiply[2, I]]"},
      {"f[1 + 1 + 2*I]", "f[Add[2, Multiply[2, I]]]"},
  };
  expect_terms(rows);
}

TEST(Term, ExactComplexNumbersKeepFractions) {
  morvex_engine::Session session;
  // Gives the kind of the number that is the first operand, so the source has to be a call or sum
  // that begins with a number.
  const auto kind_of_first = [&](std::string_view source) {
    const auto term = lower_wexpr(session, parse_mathematica(source).value());
    return session.terms.number(session.terms.children(term)[0])->kind();
  };
  EXPECT_EQ(kind_of_first("3 + 4*I"), morvex_numeric::NumericKind::Rational);
  EXPECT_EQ(kind_of_first("3 + 4*x"), morvex_numeric::NumericKind::Integer);
}

// Slots turn into named parameters, and the highest slot sets how many there are: #1 + #3 needs
// three, though $slot2 isn't used. Without slots the function has no parameter list. Slot 0 and
// the huge slot 9999999999 remain Slot terms.
TEST(Term, PureFunctions) {
  constexpr Row rows[] = {
      {"#^2 &", "Function[$slot1, Power[$slot1, 2]]"},
      {"#1 + #3 &", "Function[{$slot1, $slot2, $slot3}, Add[$slot1, $slot3]]"},
      {"x + 1 &", "Function[Add[x, 1]]"},
      {"#0 &", "Function[Slot[0]]"},
      {"Function[{x}, x^2]", "Function[{x}, Power[x, 2]]"},
      // A slot belongs to the innermost function, but not to one with names of its own.
      {"Map[2*# &, #] &", "Function[$slot1, Map[Function[$slot1, Multiply[2, $slot1]], $slot1]]"},
      {"{#2, 1 &, # &} &", "Function[{$slot1, $slot2}, {$slot2, Function[1], Function[$slot1, $slot1]}]"},
      {"Map[1 &, #] + (Function[x, x + #]) &",
       "Function[$slot1, Add[Map[Function[1], $slot1], Function[x, Add[x, $slot1]]]]"},
      // The function that a slot stands for is applied, not a function of the slot's name.
      {"{#[3], Map[#, v]} &", "Function[$slot1, {ApplyHead[$slot1, 3], Map[$slot1, v]}]"},
      {"Function[f, f[3] + Map[f, v]]", "Function[f, Add[ApplyHead[f, 3], Map[f, v]]]"},
      {"Function[f, 0]; f[3]", "CompoundExpression[Function[f, 0], f[3]]"},
      {"#9999999999 &", "Function[Slot[9999999999]]"},
  };
  expect_terms(rows);
}

// These heads are rewritten with others, but only where the arguments fit; otherwise the call
// stays. Normalize needs a whole length: {-3, 4} has 9 + 16 = 25 and so 5, but {1, 1} has 2. For
// {3037000499, 1} the sum of squares just fits 64 bits and is no square, though its root in
// doubles would round to 3037000499. The squares of 9223372036854775807 don't fit at all.
TEST(Term, HeadsWithoutAnOperator) {
  // A chain of one relation such as Less becomes a single call, and a mixed one an And of pairs.
  // Equal is split into pairs even when it is repeated.
  constexpr Row rows[] = {
      {"{Surd[8, 3], Surd[8]}", "{Power[8, Divide[1, 3]], Surd[8]}"},
      {"{CubeRoot[27], CubeRoot[]}", "{Power[27, 1/3], CubeRoot[]}"},
      {"{Clip[x, {0, 1}], Clip[x, 1]}", "{Min[Max[x, 0], 1], Clip[x, 1]}"},
      {"Rescale[x, {a, b}, {c, d}]", "Add[c, Multiply[Divide[Subtract[x, a], Subtract[b, a]], Subtract[d, c]]]"},
      {"Rescale[x, {a, b}]", "Rescale[x, {a, b}]"},
      {"Apart[1/(x*(x + 1))]", "Subtract[Divide[1, x], Divide[1, Add[1, x]]]"},
      {"Apart[1/((1 + x)*x)]", "Subtract[Divide[1, x], Divide[1, Add[1, x]]]"},
      {"Apart[1/(x*(y + 1))]", "Apart[Divide[1, Multiply[x, Add[y, 1]]]]"},
      {"Together[1/x + 1/y]", "Divide[Add[x, y], Multiply[x, y]]"},
      {"Together[2/x + 1/y]", "Together[Add[Divide[2, x], Divide[1, y]]]"},
      {"Normalize[{-3, 4}]", "{Divide[-3, 5], Divide[4, 5]}"},
      {"{Normalize[{1, 1}], Normalize[{0}], Normalize[{}]}", "{Normalize[{1, 1}], Normalize[{0}], Normalize[{}]}"},
      {"Normalize[{3037000499, 1}]", "Normalize[{3037000499, 1}]"},
      {"Normalize[{9223372036854775807, 9223372036854775807, 9223372036854775807}]",
       "Normalize[{9223372036854775807, 9223372036854775807, 9223372036854775807}]"},
      {"Inequality[a, Less, b, LessEqual, c]", "And[Less[a, b], LessEqual[b, c]]"},
      {"Inequality[a, Less, b, Less, c]", "Less[a, b, c]"},
      {"Inequality[a, Equal, b, Equal, c]", "And[Equal[a, b], Equal[b, c]]"},
      {"Inequality[a, Unequal, b]", "Inequality[a, Unequal, b]"},
  };
  expect_terms(rows);
}

}  // namespace
}  // namespace zun_dialect_mathematica
