/*
 * Checks what engine request a Mathematica text is lowered to, by writing the request down and
 * comparing it with the text expected in a table. A row takes one path: parse, lower, write, all
 * around one session that holds the terms, matrices and rules the request points to. Texts the
 * lowering has no special form for are expected back as ordinary terms, and malformed ones as
 * Reject with the head at fault. Two tests compare no texts: one lowers very deep forms on a small
 * stack, the other bounds the number of terms that nested With values may create.
 */
#include <gtest/gtest.h>

#include "dialects/zun-dialect-mathematica/src/lower.hpp"
#include "dialects/zun-dialect-mathematica/src/parse.hpp"
#include "dialects/zun-dialect-mathematica/tests/lower/request_text.hpp"
#include "morvex-engine/src/runtime/session.hpp"
#include "morvex-engine/tests/support/small_stack.hpp"

namespace zun_dialect_mathematica {
namespace {

using Row = std::pair<std::string_view, std::string_view>;

// A new session for each text keeps rows apart: what one row defines is gone in the next, and rows
// with Module can expect numbered names from 1 on, such as E$1 and y$1.
std::string asked(std::string_view source) {
  morvex_engine::Session session;
  // The same session must lower and write, since the request refers to entries stored in it. A row
  // needs a text that parses, as value() takes the form for granted.
  return request_text(session, lower_request(session, parse_mathematica(source).value()));
}

// A mismatch doesn't end the loop, so one run shows the whole list of broken rows, each with its
// source.
void expect_requests(std::span<const Row> rows) {
  for (const auto& [source, expected] : rows) EXPECT_EQ(asked(source), expected) << source;
}

// An assignment moves into the branches of its value, and a missing branch assigns Null. A
// parameter that is called in a rule's body, as f in ap[f_, x_], is applied with ApplyHead, while
// f[3] outside the rule remains a plain call.
TEST(Request, Definitions) {
  constexpr Row rows[] = {
      {"x = 5", "Define[x, 5]"},
      {"x = {1, 2}", "Define[x, {1, 2}]"},
      {"x := y", "DefineDelayed[x, y]"},
      {"x = If[c, If[d, 1, 2]]", "Branch[c, Branch[d, Define[x, 1], Define[x, 2]], Define[x, Null]]"},
      {"x[[2, All, end]] = 5", "StoreIndex[x, 5, {2, All, end0}]"},
      {"x[[\"a\"]] = 5", "Reject[Set]"},
      {"f[n_Integer, 0] := n^2", "Rule[f(n:_Integer, 0), Power[n, 2]]"},
      {"ap[f_, x_] := If[x, f[x], Function[x, f[2]]]; f[3]",
       "Sequence[Rule[ap(f:_, x:_), Branch[x, ApplyHead[f, x], Function[x, ApplyHead[f, 2]]]], f[3]]"},
      {"f[D_] := D[x, x]", "Rule[f(D:_), ApplyHead[D, x, x]]"},
      // What always means itself can't get a value, and is no variable.
      {"I = 5", "Reject[Set]"},
      {"f[E_] := E^2", "Reject[SetDelayed]"},
      {"Block[{True = 1}, True]", "Block[{Set[True, 1]}, True]"},
      {"Module[{E = 3}, E^2]", "LocalScope[Sequence[Define[E$1, 3, module], Power[E$1, 2]]]"},
      {"f[x_Real] := 0", "Reject[SetDelayed]"},
      {"Clear[x]", "Clear[x]"},
      {"Clear[x, y]", "Sequence[Clear[x], Clear[y]]"},
      {"Clear[x, 1]", "Reject[Clear]"},
      {"ReplacePart[x, {1, -2} -> 5]", "StoreIndex[x, 5, {1, -2}, copy]"},
      {"ReplacePart[x, 5]", "Reject[ReplacePart]"},
  };
  expect_requests(rows);
}

// And and Or become branches so that a later operand is reached only if the earlier ones let it:
// in And[a, b, x = 1], x is set only once a and b hold. Nested statements are joined into one
// Sequence. Calls with a number of arguments that the plan has no place for, such as If[c, a, b,
// d], stay terms.
TEST(Request, Control) {
  constexpr Row rows[] = {
      {"a; b; c", "Sequence[a, b, c]"},
      {"(a; b = 1); (c; d)", "Sequence[a, Define[b, 1], c, d]"},
      {"Evaluate[Hold[If[c, a]]]", "Branch[c, a, none]"},
      {"ReleaseHold[Unevaluated[x]]", "ReleaseHold[Unevaluated[x]]"},
      {"If[c, a, b, d]", "If[c, a, b, d]"},
      {"Which[c, a, d]", "Cond[c -> a, d]"},
      {"Which[]", "Cond[]"},
      {"While[c, x = 1]", "LoopWhile[c, Define[x, 1]]"},
      {"And[]", "True"},
      {"And[a, b, x = 1]", "Branch[a, Branch[b, Define[x, 1], False], False]"},
      {"Or[a, b, c]", "Branch[a, True, Branch[b, True, c]]"},
      {"Xor[a, b]", "Branch[a, Branch[b, False, True], Branch[b, True, False]]"},
      {"Implies[a, b]", "Branch[a, b, True]"},
      {"TrueQ[a]", "Identical[TrueQ[a], True]"},
      {"Boole[a]", "Branch[a, 1, 0]"},
      {"Assert[a]", "Branch[a, Null, Reject[Assert]]"},
      {"Return[]", "EarlyReturn[Null]"},
      {"m[[1, Span[3, 1, -1], end + -1]]", "Index[m, {1, 3;1;-1, end-1}]"},
      {"m[[end - 1]]", "Extract[m, Subtract[end, 1]]"},
      {"Cases[l, x_]", "CollectMatches[l, x:_]"},
      {"DeleteCases[l, f[1]]", "CollectRejects[l, f[1]]"},
      {"DeleteCases[l, f[_]]", "DeleteCases[l, f[Blank[]]]"},
      {"MatchQ[l, _Real]", "MatchQ[l, Blank[Real]]"},
      {"ArrayFlatten[{{{{1, a}}}, {{3, 4}}}]", "{{1, a}, {3, 4}}"},
      {"ArrayFlatten[{{{{1, a}, {2, 3}}}, {{3, 4}}}]", "ArrayFlatten[{{{{1, a}, {2, 3}}}, {{3, 4}}}]"},
      {"ArrayFlatten[{{{a}}, {}}]", "ArrayFlatten[{{{a}}, {}}]"},
  };
  expect_requests(rows);
}

// Bounds known as whole numbers give a CountedLoop: {i, 10, 1, -4} runs over 10, 6, 2, as the next
// value, -2, lies below 1. The row with 9223372036854775807 ends on the largest signed 64-bit
// number, where one more step would overflow. Unknown bounds, and the long count of 10001, give a
// LoopWhile over $do instead; i is set anew from $do on each pass, so a body that changes i
// doesn't change the count.
TEST(Request, Loops) {
  // With a step that may be inexact, $do is worked out as $start + $passes * $step, so rounding
  // errors don't add up. The end gets a slack of a millionth of a step: 0.0000005 for -0.5. For an
  // unknown step s, both sides are multiplied by $step, which lets one LessEqual serve both
  // directions; the slack then is $step * $step * 0.000001, or 0 if $step minus itself is
  // identical to 0.
  constexpr Row rows[] = {
      {"Do[f, {i, 3}]", "DynamicScope[Sequence[Clear[i, block], CountedLoop[i, {1, 2, 3}, f], Null]]"},
      {"Do[f, {i, 10, 1, -4}]", "DynamicScope[Sequence[Clear[i, block], CountedLoop[i, {10, 6, 2}, f], Null]]"},
      {"Do[f, {i, 2, 1}]", "DynamicScope[Sequence[Clear[i, block], CountedLoop[i, {}, f], Null]]"},
      {"Do[f, {17}]", "DynamicScope[Sequence[Clear[$do, block], CountedLoop[$do, Range[1, 17], f], Null]]"},
      {"Do[f, {10001}]",
       "DynamicScope[Sequence[Define[$do, 1, block], Define[$end, 10001, block], Define[$step, 1, block], "
       "LoopWhile[LessEqual[$do, $end], Sequence[f, Define[$do, Add[$do, $step]]]], Null]]"},
      {"Do[f, {i, -9223372036854775807, 9223372036854775807, 9223372036854775807}]",
       "DynamicScope[Sequence[Clear[i, block], CountedLoop[i, {-9223372036854775807, 0, 9223372036854775807}, f], "
       "Null]]"},
      {"Do[f, {i, n}]",
       "DynamicScope[Sequence[Define[$do, 1, block], Define[$end, n, block], Define[$step, 1, block], "
       "Clear[i, block], LoopWhile[LessEqual[$do, $end], "
       "Sequence[Define[i, $do], f, Define[$do, Add[$do, $step]]]], Null]]"},
      {"Do[f, {i, a, b, -0.5}]",
       "DynamicScope[Sequence[Define[$do, a, block], Define[$end, b, block], Define[$step, -0.5, block], "
       "Clear[i, block], Define[$start, $do, block], Define[$passes, 0, block], "
       "LoopWhile[GreaterEqual[Subtract[$do, -0.0000005], $end], "
       "Sequence[Define[i, $do], f, Define[$passes, Add[$passes, 1]], "
       "Define[$do, Add[$start, Multiply[$passes, $step]]]]], Null]]"},
      {"Do[f, {i, a, b, s}]",
       "DynamicScope[Sequence[Define[$do, a, block], Define[$end, b, block], Define[$step, s, block], "
       "Branch[Identical[Subtract[$step, $step], 0], Define[$slack, 0, block], "
       "Define[$slack, Multiply[$step, $step, 0.000001], block]], "
       "Clear[i, block], Define[$start, $do, block], Define[$passes, 0, block], "
       "LoopWhile[LessEqual[Multiply[$step, Subtract[$do, $end]], $slack], "
       "Sequence[Define[i, $do], f, Define[$passes, Add[$passes, 1]], "
       "Define[$do, Add[$start, Multiply[$passes, $step]]]]], Null]]"},
      {"Do[f, {2, n}]", "Reject[Do]"},
      {"Do[f, {i, 1, n, x, y}]", "Reject[Do]"},
      {"Table[i^2, {i, -1, 1}]", "Iterate[i, {-1, 0, 1}, Power[i, 2]]"},
      {"Table[i, {i, 0, 100, 5}]", "Iterate[i, Range[0, 100, 5], i]"},
      {"Table[i, {i, n}]", "Iterate[i, Range[1, n], i]"},
      {"Table[x, 3]", "Iterate[x, 3, x]"},
      {"Table[i, {i, {1, 2}}]", "Iterate[i, {i, {1, 2}}, i]"},
  };
  expect_requests(rows);
}

// In the nested With, the outer x stands for the outer y, which the inner y = 2 must not capture.
// So y is handed over as an argument of Function[{x}, ...], and only the inner y is replaced by 2.
// Block sets y before it clears x, so y's value is worked out while x still has its outer one. In
// Module, the values use the outer names and the body the numbered ones.
TEST(Request, Scopes) {
  constexpr Row rows[] = {
      {"With[{x = 1, y := 2}, x + y]", "Reject[With]"},
      {"With[{x = y, g = Sin}, With[{y = 2}, g[x + y]]]", "Apply[Function[{x}, Sin[Add[x, 2]]], {y}]"},
      {"With[x, y]", "With[x, y]"},
      {"Block[{x, y = If[c, 1, 2], 7}, x + y]", "Reject[Block]"},
      {"Block[{x, y = If[c, 1, 2]}, x + y]",
       "DynamicScope[Sequence[Define[y, If[c, 1, 2], block], Clear[x, block], Add[x, y]]]"},
      {"Module[{x, y = If[x, y, z], z}, y + z]",
       "LocalScope[Sequence[Clear[x$1, module], Branch[x, Define[y$2, y, module], Define[y$2, z, module]], "
       "Clear[z$3, module], Add[y$2, z$3]]]"},
  };
  expect_requests(rows);
}

// The number behind Calculus is the position of the question's type in the request's variant, so
// reordering that variant changes these rows. An order of 1 is the same as no order. Orders of 0
// and of 4294967296, which is 2 to the 32nd, leave D as a term, and so does -1 for Series.
TEST(Request, Domains) {
  constexpr Row rows[] = {
      {"D[f, x]", "Calculus0[f, x, none]"},
      {"D[f, {x, 1}]", "Calculus0[f, x, none]"},
      {"D[f, {x, 3}]", "Calculus0[f, x, 3]"},
      {"D[f, {x, 4294967296}]", "D[f, {x, 4294967296}]"},
      {"D[f, {x, 0}]", "D[f, {x, 0}]"},
      {"Limit[f, x -> 0]", "Calculus1[f, x, 0]"},
      {"Limit[f, x -> -Infinity]", "Calculus1[f, x, -Infinity]"},
      {"Limit[f, x -> DirectedInfinity[1]]", "Calculus1[f, x, +Infinity]"},
      {"Integrate[f, x]", "Calculus2[f, x]"},
      {"Integrate[f, {x, a, -1}]", "Calculus3[f, x, a, -1]"},
      {"Series[f, {x, a, 5}]", "Calculus4[f, x, a, 5]"},
      {"Series[f, {x, a, -1}]", "Series[f, {x, a, -1}]"},
      {"Residue[f, {x, a}]", "Calculus7[f, x, a]"},
      {"Grad[f, {x, y}]", "Calculus8[f, {x, y}]"},
      {"Div[{f, g}, {x, y}]", "Calculus11[{f, g}, {x, y}]"},
      {"Curl[f, {x, y}]", "Curl[f, {x, y}]"},
      {"ZTransform[f, n, z]", "Calculus14[2, f, n, z]"},
      {"Solve[x^2 == 1, x]", "Solve[Equal[Power[x, 2], 1], x]"},
      {"Solve[{a == 1, b}, {a, b}]", "Solve[{Equal[a, 1], b}, {a, b}]"},
      {"Solve[x == 1, {x, 2}]", "Solve[Equal[x, 1], {x, 2}]"},
  };
  expect_requests(rows);
}

// A matrix has one kind of entry. So {{1, 2.5}} stays a list when it is assigned, where the exact
// 1 would turn into a real, but {{1., -2.5}} is stored as MachineReal. In Dot, a plain list is a
// row on the left and a column on the right: 1x2 times 2x1. TensorProduct turns this round, and
// 2x1 times 1x2 gives a 2x2 result.
TEST(Request, Matrices) {
  constexpr Row rows[] = {
      {"x = {{1, 2}, {-3, 4}}", "DefineMatrix[x, 2x2 Rationals 1 2 -3 4]"},
      {"x = {{1, 2.5}}", "Define[x, {{1, 2.5}}]"},
      {"x = {{1, 2}, {3}}", "Define[x, {{1, 2}, {3}}]"},
      {"Block[{x = {{1, 2 - I}}}, Module[{y = {{1., -2.5}}}, Det[y]]]",
       "DynamicScope[Sequence[DefineMatrix[x, 1x2 ComplexExact 1,0 2,-1, block], "
       "LocalScope[Sequence[DefineMatrix[y$1, 1x2 MachineReal 1 -2.5, module], Det[y$1]]]]]"},
      {"Transpose[{{1, 2}}]", "Transpose[1x2 Rationals 1 2]"},
      {"Transpose[f[x]]", "Transpose[f[x]]"},
      {"Det[Transpose[{{1, 2}, {3, 4}}]]", "Det[2x2 Rationals 1 3 2 4]"},
      {"Tr[IdentityMatrix[2]]", "Tr[2x2 Integers 1 0 0 1]"},
      {"Norm[IdentityMatrix[-1]]", "Norm[Eye[-1]]"},
      {"Inverse[{{1, 2.5}}]", "Inverse[1x2 MachineReal 1 2.5]"},
      {"Inverse[{{1, I - I}}]", "Inverse[{{1, Subtract[i, i]}}]"},
      // What isn't known to be a matrix is handed over as a term, too.
      {"Dot[w, {{1, 2}}]", "Dot[w, 1x2 Rationals 1 2 | Dot[w, {{1, 2}}]]"},
      // Arithmetic item by item is no question about matrices, which would lose the levels of a list.
      {"w*h", "Multiply[w, h]"},
      {"I/y", "Divide[i, y]"},
      {"{{1, 2}}*{{3, 4}}", "Multiply[{{1, 2}}, {{3, 4}}]"},
      {"{{1, 2}, {3, 4}}^-2", "Power[{{1, 2}, {3, 4}}, -2]"},
      {"(1 + I)/(2 - I)", "Divide[Add[1, I], Subtract[2, I]]"},
      {"LinearSolve[m, {1, 2}]", "LinearSolve[m, 1x2 Rationals 1 2]"},
      {"Dot[{1, 2}, {3, 4}]", "Dot[1x2 Rationals 1 2, 2x1 Rationals 3 4]"},
      {"Dot[{1, 2}, {{1, 2}, {3, 4}}]", "Dot[1x2 Rationals 1 2, 2x2 Rationals 1 2 3 4]"},
      {"TensorProduct[{1, 2}, {3, 4}]", "Dot[2x1 Rationals 1 2, 1x2 Rationals 3 4]"},
      {"ArrayReshape[m, {2, 3}]", "ReshapeRowMajor[m, 2x3]"},
      {"ArrayReshape[m, {2, -3}]", "ArrayReshape[m, {2, -3}]"},
  };
  expect_requests(rows);
}

// As deep as a text can be.
void check_deep_forms() {
  // One way to nest: `before` is repeated `count` times, then comes the leaf, then `behind` as
  // often.
  struct Wrapper {
    // The parser takes 5,000 levels, the leaf included, so 4999 is the most for a wrapper that
    // adds one level. One that adds two, such as Evaluate[Hold[, gets 2499: 2 * 2499 + 1 = 4999.
    size_t count;
    std::string_view before, behind;
  };
  // The rows lead through different parts of the lowering: plain calls, pure functions, matrices,
  // statements, rules, branches, loops and scopes. A new form that is lowered by recursion needs a
  // row of its own here.
  constexpr Wrapper wrappers[] = {
      {4999, "f[", "]"},
      {4999, "- ", ""},
      {4999, "(2 + ", ")"},
      {4999, "Map[f, ", "]"},
      {4999, "(", " &)"},
      {2499, "{{2, ", "}}"},
      {2499, "Clip[", ", {0, 1}]"},
      {4999, "(a; ", ")"},
      {4999, "(g = ", ")"},
      {2499, "(g[a_] := ", ")"},
      {4999, "If[c, ", "]"},
      {4999, "And[c, ", "]"},
      {4999, "Which[c, ", "]"},
      {4999, "While[c, ", "]"},
      {2499, "Do[", ", {i, 3}]"},
      {2499, "Do[", ", {i, n}]"},
      {2499, "Evaluate[Hold[", "]]"},
      {2499, "Block[{a = 1}, ", "]"},
      {500, "With[{a = b}, ", "]"},
      {4990, "Module[{a = 1}, ", "]"},
      {2499, "Det[Transpose[", "]]"},
  };
  for (const auto& [count, before, behind] : wrappers) {
    std::string source;
    for (size_t level = 0; level < count; ++level) source += before;
    // The leaf makes the text complete: two levels of the first wrapper would read f[f[I]].
    source += "I";
    for (size_t level = 0; level < count; ++level) source += behind;
    const auto form = parse_mathematica(source);
    // Has to come before the form is used below. It also tells a text that was refused by the
    // parser from one that the lowering fails on.
    ASSERT_TRUE(form) << before;
    // Terms of one wrapper aren't carried over to the next.
    morvex_engine::Session session;
    // The request itself isn't looked at. What counts is that the lowering comes back: a recursion
    // that needs too much stack would end the whole test program, not just this check.
    EXPECT_NO_THROW(lower_request(session, *form)) << before;
  }
}

// On a stack of the usual size, a recursion that takes too much room for each level could go
// unnoticed.
TEST(Request, DeepForms) { run_on_small_stack(check_deep_forms); }

// Written into the body, the values would double it at each level.
TEST(Request, NestedValuesAreNotWrittenOut) {
  std::string source = "x0";
  for (int level = 1; level <= 40; ++level) {
    const std::string inner = std::to_string(level - 1), outer = std::to_string(level);
    // Wraps from the inside out. Level 1 gives With[{x0 = x1 + x1}, x0], and level 2 puts With[{x1
    // = x2 + x2}, ...] around it. Written out, x0 would hold x40 2 to the 40th times, which is
    // more than a trillion.
    source = "With[{x" + inner + " = x" + outer + " + x" + outer + "}, " + source + "]";
  }
  morvex_engine::Session session;
  const auto request = lower_request(session, parse_mathematica(source).value());
  // The nested With must come out as one term; otherwise the count below would measure something
  // else.
  ASSERT_EQ(request.kind(), morvex_engine::MorvexRequest::Kind::EvaluateTerm);
  // Leaves about 25 terms for each of the 40 levels, so growth has to be linear in the depth.
  EXPECT_LT(session.terms.size(), 1000);
}

}  // namespace
}  // namespace zun_dialect_mathematica
