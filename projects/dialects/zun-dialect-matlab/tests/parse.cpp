/*
 * Pins down which form each text becomes, and which message and offset a refused text gets. Most
 * tests are tables: a form is written out as a string in bracket notation, or replaced by the
 * parser's message, so one kind of row covers both outcomes. The later tests have no fixed
 * answers. They nest texts up to the limit and past it on a small stack, and put random tokens
 * together, where an accepted expression is printed, parsed again and compared with the first
 * form.
 */
#include "dialects/zun-dialect-matlab/src/parse.hpp"

#include <gtest/gtest.h>

#include "base/src/random.hpp"
#include "dialects/zun-dialect-matlab/src/number_literal.hpp"
#include "dialects/zun-dialect-matlab/src/render.hpp"
#include "morvex-engine/tests/support/small_stack.hpp"

namespace zun_dialect_matlab {
namespace {

// Head[a, b], {a, b}, "text", and a machine number with ` behind it.
std::string structure(const MatlabForm& form) {
  // The mark tells 3 from 3., which print alike but are different numbers. A symbol x and a call
  // without arguments stay apart too, as x and x[].
  if (form.number()) return render_number(*form.number()) + (form.number()->get_if<double>() ? "`" : "");
  if (form.text()) return '"' + *form.text() + '"';
  if (form.symbol()) return *form.symbol();
  if (form.boolean()) return *form.boolean() ? "True" : "False";
  if (form.is_empty()) return "Empty";
  std::string items;
  // This recursion goes as deep as the form, so the nesting test calls it only for texts that are
  // refused.
  for (const MatlabForm& item : form.items()) items += (items.empty() ? "" : ", ") + structure(item);
  return form.head() ? *form.head() + '[' + items + ']' : '{' + items + '}';
}

// A refusal comes back as text too, so a row that expects a form shows the parser's message when
// it fails.
std::string parsed(std::string_view text) {
  const auto form = parse_matlab_form(text);
  return form ? structure(*form) : form.error().message;
}

void expect_parsed(std::initializer_list<std::pair<std::string_view, std::string>> rows) {
  for (const auto& [text, expected] : rows) EXPECT_EQ(parsed(text), expected) << text;
}

const std::string error_node = "matlab(vek): error node";
const std::string juxtaposed = "matlab: unsupported juxtaposed statements (no separator)";
// Offsets start at 0 and leave out blanks around the text: "  x =" is wrong at 3, the end of "x
// =". A member without a field is reported where its expression starts, which is 3 in "x; a.(b)".
std::string syntax_error(int offset, const std::string& message = "Unexpected MATLAB expression kind: Error") {
  return "matlab(vek): SyntaxError { message: \"" + message + "\", offset: " + std::to_string(offset) +
         ", source_id: None }";
}

// Operators of one rank group to the left, but assignment to the right. A sign binds tighter than
// * and weaker than ^, yet directly after ^ it belongs to the exponent alone: 2^-~1^2 is
// (2^(-(~1)))^2. A unary plus leaves no trace. In a range the step moves to the end, so a:s:b is
// Range[a, b, s], and a fourth part starts a new range around the first.
TEST(Parse, Operators) {
  expect_parsed({
      {"a = b = c || d", "Set[a, Set[b, Or[c, d]]]"},
      {"a || b && c | d & e == f:g + h*k",
       "Or[a, And[b, ElementwiseOr[c, ElementwiseAnd[d, Equal[e, Range[f, Plus[g, Times[h, k]]]]]]]]"},
      {"a < b > c <= d >= e ~= f", "Unequal[GreaterEqual[LessEqual[Greater[Less[a, b], c], d], e], f]"},
      {"a/b\\c.*d./e.\\f", "DotLeftDivide[DotDivide[DotTimes[LinearSolve[Divide[a, b], c], d], e], f]"},
      {"a - b - +c", "Subtract[Subtract[a, b], c]"},
      {"~a == -b*c", "Equal[Not[a], Times[Minus[b], c]]"},
      {"-a^b'", "Minus[ConjugateTranspose[Power[a, b]]]"},
      {"a.'^b.^c", "DotPower[Power[Transpose[a], b], c]"},
      {"2^-~1^2", "Power[Power[2, Minus[Not[1]]], 2]"},
      {"2^-f(x).y", "Power[2, Minus[Member[f[x], y]]]"},
      {"a:s:b", "Range[a, b, s]"},
      {"a:s:b:c", "Range[Range[a, b, s], c]"},
      {"(a:b):c", "Range[Range[a, b], c]"},
      {"@(x, y) x = y", "Function[x, y, Set[x, y]]"},
      {"@() 'a'", "Function[\"a\"]"},
      {"@sin", "FunctionHandle[Sin]"},
  });
}

// Whole numbers stay exact, while a point or an exponent makes a machine number. In 6./2 the point
// belongs to the operator, so the 6 stays whole. A doubled quote stands for one, and a backslash
// escapes nothing.
TEST(Parse, Literals) {
  expect_parsed({
      {"[007 1.5 3. 1e3 6./2 2.5i true]", "{7, 1.5`, 3`, 1000`, DotDivide[6, 2], 2.5i, True}"},
      {R"({'it''s' '' '''' 'a\' "'""%"})", R"(Cell[{"it's", "", "'", "a\", "'"%"}])"},
      {"1 % one", "1"},
  });
}

// Text alone doesn't tell a call from a subscript, so the arguments decide: 1, :, k and end-1 look
// like subscripts and give Part. One that doesn't, as in x(1, 'a'), makes it a call, and so does
// an empty list. Heads such as rank and zeros are calls even for a plain 3. Parentheses behind a
// list or a Part are subscripts again; behind a call they give Application.
TEST(Parse, CallsAndSubscripts) {
  expect_parsed({
      {"x(1, :, k, end-1, [1 2], 1:n)", "Part[x, 1, :, k, Subtract[end, 1], {1, 2}, Range[1, n]]"},
      {"[x(n), x(2*k), x(1, 'a'), x()]", "{x[n], x[Times[2, k]], x[1, \"a\"], x[]}"},
      {"[rank(3), zeros(3), floor(2), max(1, 2)]", "{MatrixRank[3], Zeros[3], floor[2], max[1, 2]}"},
      {"x(1)(y)", "Part[Part[x, 1], y]"},
      {"[1 2](y)", "Part[{1, 2}, y]"},
      {"Part(y)", "Part[Part, y]"},
      {"f(y)(1)", "Application[f[y], 1]"},
      {"a.b(1)", "Application[Member[a, b], 1]"},
      {"methods(y)", "methods[y]"},
  });
  // The name as typed is kept beside the head, also where the form is a Part, as for x(1). The
  // empty string stands for forms that have none, such as one written with an operator.
  const std::pair<std::string_view, std::string_view> typed_names[] = {
      {"diff(1, 2)", "diff"},         {"D(1, 2)", "D"}, {"x(1)", "x"},
      {"linsolve(a, b)", "linsolve"}, {"a\\b", ""},     {"x(1)(2)", ""},
  };
  for (const auto& [text, name] : typed_names) {
    const MatlabForm form = parse_matlab_form(text).value();
    EXPECT_EQ(form.typed() ? *form.typed() : "", name) << text;
  }
  // Equality looks at the head and the arguments, not at the name that was typed.
  EXPECT_EQ(*parse_matlab_form("diff(1, 2)"), *parse_matlab_form("D(1, 2)"));
}

// In brackets a blank separates elements, so a sign with a blank before it and none behind starts
// a new one: [7 -3] has two elements, [7 - 3] one. Inside parentheses that rule is off. A single
// row is a flat list and several rows are a list of lists. A single row made up of lists alone
// gets one more level, or [[1 2], [3 4]] would be the same as [1 2; 3 4].
TEST(Parse, Brackets) {
  expect_parsed({
      {"[]", "{}"},
      {"{\n}", "Cell[{}]"},
      {"[1, 2,]", "{1, 2}"},
      {"[1 2;]", "{1, 2}"},
      {"[\n1 2 % a\n\n3 4;\n5,\n-6\n;7\n]", "{{1, 2}, {3, 4}, {5}, {Minus[6]}, {7}}"},
      {"[(1\n+ 2) f(3,\ny) 4]", "{Plus[1, 2], f[3, y], 4}"},
      {"[7 -3 +2]", "{7, Minus[3], 2}"},
      {"[7 - 3, 7-3 7- 3]", "{Subtract[7, 3], Subtract[7, 3], Subtract[7, 3]}"},
      {"[a (1) (a -1) f(a -b)]", "{a, 1, Subtract[a, 1], Part[f, Subtract[a, b]]}"},
      {"[a' -a' 'b' ~c d ~= e]", "{ConjugateTranspose[a], Minus[ConjugateTranspose[a]], \"b\", Not[c], Unequal[d, e]}"},
      {"{@(x) -x @(y) (y)}", "Cell[{Function[x, Minus[x]], Function[y, y]}]"},
      {"[[1 2], [3 4]]", "{{{1, 2}, {3, 4}}}"},
      {"[1, [2]]", "{1, {2}}"},
      {"{[]}", "Cell[{{{}}}]"},
  });
}

// A single statement stands for itself, and several are joined in CompoundExpression. A line break
// ends a statement even before a minus, a parenthesis or a quote. A switch becomes a chain of If
// that repeats its subject in each comparison. A lone name behind catch is dropped, but an
// assignment there is the first statement of the body. A function without end reaches to the next
// one or to the end of the text.
TEST(Parse, Statements) {
  expect_parsed({
      {" % a\n;, x;\u2003", "x"},
      {"w = 6\n-w\r\n(w)\r'w'", "CompoundExpression[Set[w, 6], Minus[w], w, \"w\"]"},
      {"x -1, y = 1 %{ a %} z", "CompoundExpression[Subtract[x, 1], Set[y, 1], z]"},
      {"if c, end", "If[c, Empty]"},
      {"if (c) x = 1 else, end", "If[c, Set[x, 1]]"},
      {"if a\n-x\nelseif b, y; z; end", "If[a, Minus[x], If[b, CompoundExpression[y, z], Empty]]"},
      {"if a, x, elseif b, y, else if c, z, end, end", "If[a, x, If[b, y, If[c, z]]]"},
      {"switch k\ncase 1, a\ncase {2, 3}\notherwise c, end",
       "If[Equal[k, 1], a, If[Equal[k, Cell[{2, 3}]], Empty, c]]"},
      {"switch k, end", "Empty"},
      {"while a, for k = 1:3, s, end, end", "While[a, For[k, Range[1, 3], s]]"},
      {"parfor v, spmd, x, end, end", "Parfor[_, v, Spmd[x]]"},
      {"try a, end", "Try[a, Empty]"},
      {"try, a, catch err, b, end", "Try[a, b]"},
      {"try, a, catch err disp(b), end", "Try[a, disp[b]]"},
      {"try, a, catch, b, end", "Try[a, b]"},
      {"try, a, catch % c\nb\nend", "Try[a, b]"},
      {"try, a, catch b = 1, end", "Try[a, Set[b, 1]]"},
      {"if c\nhold on 2 \"x\" if\nend", "If[c, Command[hold, on, 2, \"x\", if]]"},
      {"global a b\npersistent\nc", "CompoundExpression[Global[a, b], Persistent[], c]"},
      {"return\nx, return x", "CompoundExpression[Return[], x, Return[x]]"},
      {"function [a, b] = f(x), a, end; y", "CompoundExpression[FunctionDef[Set[{a, b}, f[x]], a], y]"},
      {"function f, a; function g(k)\nb", "CompoundExpression[FunctionDef[f, a], FunctionDef[Part[g, k], b]]"},
  });
}

// Where a text has more than one problem, the order of the messages counts: a syntax error wins
// over an error node, as in "break; x =", and an error node over juxtaposed statements, as in "1
// 2; #".
TEST(Parse, NothingIsGuessedOrDropped) {
  expect_parsed({
      {" \n", "matlab: empty input"},
      {"% a\n, ;", "matlab(vek): empty root"},
      {"  x =", syntax_error(3)},
      {"f(1; y = 2", syntax_error(3)},
      {"f(1 2)", syntax_error(4)},
      {"f(1,)", syntax_error(4)},
      {"f(1", syntax_error(3)},
      {"(1", syntax_error(2)},
      {"[1 2", syntax_error(4)},
      {"[1 ", syntax_error(2)},
      {"{1]", syntax_error(2)},
      {"[1;;2]", syntax_error(3)},
      {"[2x]", syntax_error(2)},
      {"[c{1}]", syntax_error(2)},
      {"x = 'a", syntax_error(4)},
      {"x; \"a", syntax_error(3)},
      {"1 +\n2", syntax_error(3)},
      {"[1 -\n2]", syntax_error(4)},
      {"@(x)\nx", syntax_error(4)},
      {"while\n1, end", syntax_error(6)},
      {"1 + ...\n2", syntax_error(4)},
      {"x; a.(b)", syntax_error(3, "Member missing field")},
      {"a.\nb", syntax_error(0, "Member missing field")},
      {"break; x =", syntax_error(10)},

      {"if c, y end", error_node},
      {"for k = 1:2, x", error_node},
      {"try, x, catch", error_node},
      {"switch x", error_node},
      {"switch x, y, case 1, end", error_node},
      {"switch x, otherwise, case 1, end", error_node},
      {"while 1, else, end", error_node},
      {"while 1, break, end", error_node},
      {"x, end", error_node},
      {"x)", error_node},
      {"x\n* 2", error_node},
      {"x %{ a", error_node},
      {"if 1, function f, end, end", error_node},
      {"1 2; #", error_node},

      {"x = 1 y = 2", juxtaposed},
      {"a b = c", juxtaposed},
      {"c{1}", juxtaposed},
      {"if 1, s = 2k; end", juxtaposed},
      {"if 1, end x", juxtaposed},
      {"function f, x = 1 function g", juxtaposed},
  });
}

std::string repeated(std::string_view text, size_t count) {
  std::string result;
  for (size_t i = 0; i < count; ++i) result += text;
  return result;
}

// Up to 5,000 levels, on the smallest stack that a host gives its threads; beyond, the text is refused.
void check_nesting() {
  // Each text has exactly 5,000 levels, the innermost name included: 4,999 additions above one a,
  // for example.
  const std::string deepest[] = {
      "a" + repeated(" + a", 4999),
      repeated("a - (", 4998) + "a - a" + repeated(")", 4998),
      repeated("f(", 4999) + "x" + repeated(")", 4999),
      repeated("[1, ", 4999) + "x" + repeated("]", 4999),
  };
  for (const std::string& text : deepest) {
    const auto form = parse_matlab_form(text);
    ASSERT_TRUE(form) << text.substr(0, 10);
    EXPECT_TRUE(render_matlab_form(*form) == text) << text.substr(0, 10);
    // Either addition puts one more level on top, an operator or a list of statements.
    EXPECT_EQ(parsed(text + " + a"), error_node);
    EXPECT_EQ(parsed(text + "; a"), error_node);
  }
  EXPECT_TRUE(parse_matlab_form(repeated("if 1, ", 4999) + repeated("end, ", 4999)));
  // None of these is a complete text, yet the answer is the error node and no syntax error, so the
  // limit is met first. Even +, which leaves nothing in the form, counts as a level.
  for (const char* opening : {"(", "[", "-", "+", "if 1,", "f(", "@", "@()", "a="})
    EXPECT_EQ(parsed(repeated(opening, 100000)), error_node) << opening;
  for (const char* closing : {"'", "(1)", ".a", "+x"}) EXPECT_EQ(parsed("x" + repeated(closing, 100000)), error_node);
  // Each elseif lies inside the If before it, so a flat chain is deep as well.
  EXPECT_EQ(parsed("if 1, " + repeated("elseif 1, ", 20000) + "end"), error_node);
  // 16,000,000 parts from 40 KB.
  EXPECT_EQ(parsed("switch [" + repeated("1 ", 4000) + "], " + repeated("case 1, ", 4000) + "end"), error_node);
}

TEST(Parse, Nesting) { run_on_small_stack(check_nesting); }

// Whatever is accepted and is an expression reads back, also when nobody would write it.
TEST(Parse, RandomTokens) {
  // Tokens that stand here twice are drawn twice as often.
  const std::vector<std::string_view> of_expressions = {
      "a", "k", "1", "'t'", "sin", "end", ":", "(", ")", "(", ")", "[",  "]",  "{", "}", ",",  "-",
      "+", "*", "^", "'",   ".'",  "=",   "<", "@", ".", " ", " ", ".*", "\\", "&", "~", "[]", "(a)"};
  const std::vector<std::string_view> of_statements = {
      "if ",  "else ",  "elseif ", "end ",      "end ",    "for ",    "while ", "switch ", "case ", "otherwise ",
      "try ", "catch ", "spmd ",   "function ", "return ", "global ", "\n",     ",",       ";",     "%",
      "%{",   "%}",     "\"",      "x ",        "1 ",      "(",       "]",      "=",       "é"};
  Random random;
  size_t read_back = 0;
  for (int round = 0; round < 30000; ++round) {
    // Two rounds in three build the right side of an assignment. The third strings statements
    // together, and those are only parsed and printed.
    const auto& tokens = round % 3 ? of_expressions : of_statements;
    std::string text = &tokens == &of_expressions ? "x = " : "";
    for (size_t count = 1 + random.below(8); count > 0; --count) text += tokens[random.below(tokens.size())];
    const auto form = parse_matlab_form(text);
    if (!form) continue;
    const std::string printed = render_matlab_form(*form);
    // "1." is a machine number that prints as a whole one, and .\ prints as a call, which may look like a subscript.
    if (&tokens != &of_expressions || !form->is_call("Set") || text.contains("1.") || text.contains(".1") ||
        text.contains(".\\"))
      continue;
    // A printed text that is refused turns into its message here, which can't match the structure.
    ASSERT_EQ(parsed(printed), structure(*form)) << text << " printed as " << printed;
    ++read_back;
  }
  // Keeps the test from passing because nearly every text was refused or skipped.
  EXPECT_GT(read_back, 500u);
}

}  // namespace
}  // namespace zun_dialect_matlab
