/*
 * Checks the parser by writing the resulting form with full_form, where calls show how operators
 * were grouped. A refused text is written as an exclamation mark and the error's message, so
 * accepted and refused texts share the same tables. The last test leaves the tables: it builds
 * texts of up to 100,000 levels, runs them on a small stack, and sends accepted ones through
 * render and back.
 */
#include "dialects/zun-dialect-mathematica/src/parse.hpp"

#include <gtest/gtest.h>

#include "dialects/zun-dialect-mathematica/src/render.hpp"
#include "dialects/zun-dialect-mathematica/tests/full_form.hpp"
#include "morvex-engine/tests/support/small_stack.hpp"

namespace zun_dialect_mathematica {
namespace {

std::string parsed(std::string_view text) {
  const auto form = parse_mathematica(text);
  if (form) return full_form(*form);
  // Refusals must come without an error code. Checking it here covers the refused rows of the
  // tables.
  EXPECT_FALSE(form.error().code);
  return "! " + form.error().message;
}

struct Row {
  std::string_view text, form;
};

// The length is deduced from the braces, so a test can hand over its rows directly, without naming
// an array first.
template <size_t count>
void check(const Row (&rows)[count]) {
  for (const Row& row : rows) EXPECT_EQ(parsed(row.text), row.form) << row.text;
}

// The message shared by texts whose syntax is wrong. Empty texts and bad number literals have
// messages of their own, which their rows spell out.
constexpr std::string_view error_node = "! mathematica(ast): error node";

// Of two operators in a row, the one that binds tighter ends up inside: -x ^ 2 is Times[-1,
// Power[x, 2]], but -a * b is Times[Times[-1, a], b]. The @ binds tighter than a power, so f @ g @
// x^2 squares the whole call, and // is loose enough to take all of a -> b.
TEST(Parse, OperatorsBind) {
  check({
      {"a - b - c", "Subtract[Subtract[a, b], c]"},
      {"a ^ b ^ c", "Power[a, Power[b, c]]"},
      {"a = b := c", "Set[a, SetDelayed[b, c]]"},
      {"a -> b :> c", "Rule[a, RuleDelayed[b, c]]"},
      {"a || b && c == d", "Or[a, And[b, Equal[c, d]]]"},
      {"-x ^ 2", "Times[-1, Power[x, 2]]"},
      {"-a * b", "Times[Times[-1, a], b]"},
      {"-x!", "Times[-1, Factorial[x]]"},
      {"!a == b", "Not[Equal[a, b]]"},
      {"!!x || x!!", "Or[Not[Not[x]], Factorial2[x]]"},
      {"a / b c", "Times[Divide[a, b], c]"},
      {"2(x + 1) {3} #2", "Times[Times[Times[2, Plus[x, 1]], {3}], Slot[2]]"},
      {"f @ g @ x^2", "Power[f[g[x]], 2]"},
      {"f /@ g @* h @ x^2", "Power[Map[f, Composition[g, h][x]], 2]"},
      {"{f @ x!, 2^x!}", "{Factorial[f[x]], Power[2, Factorial[x]]}"},
      {"y = a -> b // f", "Set[y, f[Rule[a, b]]]"},
      {"x // f // g", "g[f[x]]"},
      {"f /@ g @@ x", "Map[f, Apply[g, x]]"},
      {"f @@@ x //@ y", "Apply[f, MapAll[x, y], {1}]"},
      {"f @* g /* h", "RightComposition[Composition[f, g], h]"},
      {"a::b; c", "CompoundExpression[MessageName[a, b], c]"},
      {"??x", "Information[x]"},
      {"a Rule b", "Rule[a, b]"},
      {"Rule[a, b]", "Rule[a, b]"},
  });
}

// Comparisons in one direction nest to the left. Once == is mixed with them, the chain becomes one
// flat Inequality, with operands and relations in turn. An unequal sign in a mixed chain is
// refused, but brackets make it a plain comparison again.
TEST(Parse, Chains) {
  check({
      {"a < b <= c", "LessEqual[Less[a, b], c]"},
      {"a < b == c + 1 >= d", "Inequality[a, Less, b, Equal, Plus[c, 1], GreaterEqual, d]"},
      {"(a == b) == c", "Equal[Equal[a, b], c]"},
      {"(a < b) != c", "Unequal[Less[a, b], c]"},
      {"a < b <= c != d", error_node},
      {"a != b == c", error_node},
  });
}

// The Null also appears inside brackets, and a comment behind the semicolon doesn't count as a
// statement.
TEST(Parse, AStatementEndsWithNull) {
  check({
      {"x = 5;", "CompoundExpression[Set[x, 5], Null]"},
      {"f[a; (* none *), {b;}, (c;)]",
       "f[CompoundExpression[a, Null], {CompoundExpression[b, Null]}, CompoundExpression[c, Null]]"},
  });
}

TEST(Parse, CallsPartsAndLists) {
  check({
      {"f[]", "f[]"},
      {"f[x, y][z]", "f[x, y][z]"},
      {"f[a,]", "f[a]"},
      {"{a,}", "{a}"},
      {"a[[1, 2]] [x]", "Part[a, 1, 2][x]"},
      {"f[x][[2]]", "Part[f[x], 2]"},
      {"{List[1, {}], List @ x, x // List}", "{{1, {}}, {x}, {x}}"},
      {"f'[x]", "Derivative[1][f][x]"},
      {"(a)", "a"},
      // Each bracket has a partner of its own kind. Those in texts and comments don't count.
      {"f[a[[1]", error_node},
      {"(a", error_node},
      {"a)", error_node},
      {"f[)]", error_node},
      {"f[(a])", error_node},
      {"f[\"(\" (* ] *)]", "f['(']"},
      {"{p, q", error_node},
  });
}

// Leading zeros of a slot are dropped, so #07 is Slot[7]. The number 9223372036854775808 is one
// too large for a signed 64-bit integer, and that text is kept as it stands instead of becoming a
// Slot.
TEST(Parse, PatternsAndSlots) {
  check({
      {"x_ + _", "Plus[Pattern[x, Blank[]], Blank[]]"},
      {"x__ y___", "Times[Pattern[x, BlankSequence[]], Pattern[y, BlankNullSequence[]]]"},
      {"{_Integer, __If, n_Integer}", "{Blank[Integer], BlankSequence[If], Pattern[n, Blank[Integer]]}"},
      {"f[x_]:=x", "SetDelayed[f[Pattern[x, Blank[]]], x]"},
      {"x_:=1", "SetDelayed[Pattern[x, Blank[]], 1]"},
      // A head stands right behind the blank, and is no call.
      {"_ Integer", "Times[Blank[], Integer]"},
      {"_f[x]", "Times[Blank[], f[x]]"},
      {"x_f[y]", "Times[Pattern[x, Blank[]], f[y]]"},
      {"{#, #1, #07, ##, ##2}", "{Slot[1], Slot[1], Slot[7], SlotSequence[1], SlotSequence[2]}"},
      {"#9223372036854775808", "#9223372036854775808"},
  });
}

// A pure function takes all to its left but an assignment.
TEST(Parse, PureFunctions) {
  // The & binds tighter than //, so in x // f & only f becomes the function, which is then applied
  // to x. A second & wraps the first function in another one.
  check({
      {"#^2 &", "Function[Power[Slot[1], 2]]"},
      {"a + # &", "Function[Plus[a, Slot[1]]]"},
      {"h = #^2 &", "Set[h, Function[Power[Slot[1], 2]]]"},
      {"a -> b &", "Function[Rule[a, b]]"},
      {"x // f &", "Function[f][x]"},
      {"# === 2 &", "Function[SameQ[Slot[1], 2]]"},
      {"# & & [x]", "Function[Function[Slot[1]]][x]"},
  });
}

// SameQ binds looser than == and tighter than ! and &&: !a === b == c is Not[SameQ[a, Equal[b,
// c]]]. It can't be chained without brackets. A missing right side leaves a call with one
// argument, while a missing left side is refused.
TEST(Parse, Identity) {
  check({
      {"a === b && c", "And[SameQ[a, b], c]"},
      {"!a === b == c", "Not[SameQ[a, Equal[b, c]]]"},
      {"x + a =!= b", "UnsameQ[Plus[x, a], b]"},
      {"a === b =!= c === d", error_node},
      {"(a === b) === c", "SameQ[SameQ[a, b], c]"},
      {"t = a === b", "Set[t, SameQ[a, b]]"},
      {"{a === b, c}", "{SameQ[a, b], c}"},
      {"\"a === b\" (* === *) === x", "SameQ['a === b', x]"},
      {"a ===", "SameQ[a]"},
      {"f[a ===] + {b =!=, c}", "Plus[f[SameQ[a]], {UnsameQ[b], c}]"},
      {"=== b", error_node},
  });
}

TEST(Parse, NumbersAndStrings) {
  check({
      {"{007, 3/4, 1.5e-3, .5}", error_node},
      {"{007, 3/4, 1.5e-3}", "{7, Divide[3, 4], 0.0015.}"},
      {"{3., 3.e2, 2.x}", "{3., 300., Times[2., x]}"},
      {"1e x", "Times[Times[1, e], x]"},
      {"7e-k", "! mathematica(ast): bad literal `7e-`"},
      {"1 (* one *)", "1"},
      {R"("a \"b\" \\ \n c")", R"('a "b" \\ \n c')"},
      {R"("" (* "x" *))", "''"},
      {R"("\"")", R"('"')"},
      {R"("open \")", R"('open "')"},
      {R"("open \)", R"('open \')"},
  });
}

// A line break ends an expression when the next line can begin one, and no bracket is open.
TEST(Parse, LineBreaks) {
  // A minus can begin an expression, so w = 6 and -w become two statements, but a plus can't, and
  // 6 goes on to + 1. Inside brackets a line break is like a space, which makes a product of
  // f[a\nb].
  check({
      {"w = 6\n-w", "CompoundExpression[Set[w, 6], Times[-1, w]]"},
      {"6\r\n+ 1", "Plus[6, 1]"},
      {"a \n b\t\n(c)\n{d}\n#\n_\n!e\n??g\nSet",
       "CompoundExpression[a, b, c, {d}, Slot[1], Blank[], Not[e], "
       "Information[g], Set]"},
      {"a +\nb", "Plus[a, b]"},
      {"a\n:= b", "SetDelayed[a, b]"},
      {"f\n[x]", "f[x]"},
      {"f[a\nb]", "f[Times[a, b]]"},
      {"a (*\n*) b", "Times[a, b]"},
      {"a)\nb", error_node},
      {"a;\nb", "CompoundExpression[a, b]"},
  });
}

// A text of mere spaces and one with only a comment fail at different stages, hence the different
// messages. The remaining rows hold syntax that is refused as a whole, even when it makes up just
// one argument, as in Max[2, π].
TEST(Parse, Refusals) {
  check({
      {" \n\u2003", "! mathematica: empty input"},
      {")", error_node},
      {"(* only *)", "! mathematica(ast): empty root"},
      {"v[[1;;2]]", error_node},
      {"v[[;;]]", error_node},
      {"f[--x]", error_node},
      {"x--; x", error_node},
      {"+5", error_node},
      {":= 5", error_node},
      {"(* first *) x", error_node},
      {"a => b", error_node},
      {"a /. b", error_node},
      {"(a, b)", error_node},
      {"2 π", error_node},
      {"Max[2, π]", error_node},
      {"a[[%]]", error_node},
      {"a | b", error_node},
      {"\xff", error_node},
  });
}

std::string repeated(std::string_view text, size_t count) {
  std::string result;
  for (size_t i = 0; i < count; ++i) result += text;
  return result;
}

// Up to 5,000 levels, on the smallest stack that a host gives its threads; beyond, and whatever else is nested deep,
// the text is refused and the next one answers.
void check_nesting() {
  // Hides the table function of the same name. A failed ASSERT leaves only this lambda, so the
  // texts after it are still tried.
  const auto check = [](const std::string& text, bool answers) {
    const auto form = parse_mathematica(text);
    ASSERT_EQ(form.has_value(), answers) << text.substr(0, 10);
    if (answers) {
      // Rendering has to cope with the same depth, and its text must parse to an equal form.
      EXPECT_EQ(*parse_mathematica(render(*form)), *form);
    } else {
      EXPECT_EQ("! " + form.error().message, error_node);
    }
  };
  // With x as the innermost level, 4999 calls make exactly 5,000 levels, and one more call is too
  // many.
  check(repeated("f[", 4999) + "x" + repeated("]", 4999), true);
  check(repeated("f[", 5000) + "x" + repeated("]", 5000), false);
  // A chain of sums has no brackets but nests to the left, so it counts in the same way.
  check("a" + repeated(" + a", 4999), true);
  check("a" + repeated(" + a", 5000), false);
  check(repeated("{", 4999) + repeated("}", 4999), true);
  // These are never closed, so the text has to be refused without a descent into 100,000 levels.
  for (const char* opening : {"- ", "(", "{", "f[", "a[[", "!", "a^", "a ->"})
    check(repeated(opening, 100000) + "x", false);
  // Here the depth grows from behind: every suffix takes what stands before it as its operand, so
  // a parser that reads them in a loop still builds a deep form.
  for (const char* closing : {"'", "!", " &", "[x]", " + x", " < x", "_", "[[1]]"})
    check("x" + repeated(closing, 100000), false);
  // After the refusals, a plain text must be answered as before.
  check("x", true);
}

// The limit on depth is only worth something if its 5,000 levels fit the smallest stack, so the
// check doesn't run on the test's own.
TEST(Parse, Nesting) { run_on_small_stack(check_nesting); }

}  // namespace
}  // namespace zun_dialect_mathematica
