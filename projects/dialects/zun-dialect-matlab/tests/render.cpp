/*
 * Checks the printed text of forms and of terms. Forms come from the parser, so most of these
 * tests go round in a circle: text is parsed and printed, then compared with the text or parsed
 * once more. Terms are built by hand in a session, since they can have shapes that no typed text
 * gives, such as unknown ids or a product with a sum among its factors. The last tests take the
 * depth to its limit and the length beyond any.
 */
#include "dialects/zun-dialect-matlab/src/render.hpp"

#include <gtest/gtest.h>

#include "base/src/stack_guard.hpp"
#include "dialects/zun-dialect-matlab/src/parse.hpp"
#include "dialects/zun-dialect-matlab/src/surface.hpp"
#include "morvex-engine/src/runtime/session.hpp"
#include "morvex-engine/tests/support/small_stack.hpp"
#include "morvex-numeric/src/value/complex.hpp"

namespace zun_dialect_matlab {
namespace {

using morvex_ir::Children;
using morvex_ir::Constant;
using morvex_ir::TermId;
using morvex_numeric::NumericValue;

// Each of these comes back character by character. Parentheses stay where dropping them would
// change the grouping, even in a + (b + c), and a function keeps the name it was typed with: D(1,
// :) and diff(f, x), linsolve(A, b) and A\b.
TEST(RenderForm, KeepsWhatWasTyped) {
  for (const char* text : {"a - (b - c)",
                           "a + (b + c)",
                           "a - b - c",
                           "-(a*b) - -c",
                           "-a^2*(-a)^2",
                           "(a^b)^(-c)",
                           "a'^(b.')",
                           "(a + b)'",
                           "x == 1 & (y | z)",
                           "1:2:10",
                           "(1:2):10",
                           "D(1, :)",
                           "diff(f, x)",
                           "linsolve(A, b) + A\\b",
                           "Plus(a, b)*c",
                           "mod(x(end), 2)",
                           "x(1)(2).y(3)",
                           "@(x, y) x + y",
                           "(@() 'it''s')(1)",
                           "(@end)'",
                           "[5]",
                           "[]",
                           "[[]]",
                           "[1, 2; 3, 4]",
                           "[[1, 2], [3, 4]]",
                           "{}",
                           "{[1, 2], I; true, 0.5}",
                           "hold on; global a b; persistent",
                           "spmd, x, end",
                           "parfor k=1:n, a; b, end"})
    EXPECT_EQ(render_matlab_form(parse_matlab_form(text).value()), text);
  // Here the printed text differs from the typed one: spare parentheses and blanks go, and forms
  // that aren't printed as operators or statements are written as calls.
  const std::pair<std::string_view, std::string_view> rows[] = {
      {"((a)) * (b ^ 2)", "a*b^2"},
      {"~a .\\ \"b\"", "DotLeftDivide(Not(a), 'b')"},
      {"Singular\\b", "linsolve(Singular, b)"},
      {"if a, b, else, end", "If(a, b)"},
      {"while a, end", "While(a, [])"},
  };
  for (const auto& [text, printed] : rows) EXPECT_EQ(render_matlab_form(parse_matlab_form(text).value()), printed);
}

// Each printed operator in each place of each other one, alone and among other elements.
TEST(RenderForm, ReadsBack) {
  // An underscore marks a place for an operand. Each shape is put into each place of each other
  // and of itself.
  std::vector<std::string> shapes = {"-_",   "_'",      "_.'", "_:_:_",  "@(x) _",
                                     "_(1)", "f(x, _)", "_.y", "[_; _]", "{_, _}"};
  for (const char* infix : {"=", "||", "&&", "|", "&", "==", "~=", "<",  ">", "<=", ">=",
                            ":", "+",  "-",  "*", "/", "\\", ".*", "./", "^", ".^"})
    shapes.push_back(std::string("_") + infix + "_");
  // Fills each place with the atom in parentheses, but the one at index place with inner. The
  // index counts characters, not places: "_+_", "a", 2 and "-(a)" give "(a)+(-(a))". With npos,
  // all places get the atom.
  const auto filled = [](const std::string& shape, const std::string& atom, size_t place, const std::string& inner) {
    std::string text;
    for (size_t i = 0; i < shape.size(); ++i)
      text += shape[i] != '_' ? shape.substr(i, 1) : "(" + (i == place ? inner : atom) + ")";
    return text;
  };
  for (const char* atom : {"a", "2", "'t'"})
    for (const std::string& outer : shapes)
      for (const std::string& inner : shapes)
        for (size_t place = outer.find('_'); place != outer.npos; place = outer.find('_', place + 1)) {
          const std::string text = filled(outer, atom, place, filled(inner, atom, inner.npos, ""));
          // The second source makes the text the middle element of a row, where blanks and signs
          // can split elements. Its parentheses keep it in one piece when it is read, and the
          // printer has to see to the same.
          for (const std::string& source : {text, "[b, (" + text + "), c]"}) {
            const MatlabForm form = parse_matlab_form(source).value();
            const std::string printed = render_matlab_form(form);
            const auto again = parse_matlab_form(printed);
            ASSERT_TRUE(again && *again == form) << source << " printed as " << printed;
          }
        }
}

// Builds terms directly in the session, without the parser. A call takes the surface name of its
// head, such as "Plus", and not the typed one.
class RenderTerm : public testing::Test {
 protected:
  TermId name(std::string_view text) { return session.terms.push(session.terms.symbols.intern(text)); }
  TermId number(NumericValue value) { return session.terms.push(std::move(value)); }
  TermId list(Children items) { return session.terms.push_collection(morvex_ir::list_kind, items); }
  TermId call(std::string_view head, Children arguments) { return push_matlab_call(session, head, arguments); }
  void expect_printed(std::initializer_list<std::pair<TermId, std::string_view>> rows) {
    for (const auto& [term, text] : rows) EXPECT_EQ(render_matlab(session, term), text);
  }

  // Must stay above the terms below: members are initialised in the order of their declaration,
  // and each of those terms is pushed into this session.
  morvex_engine::Session session;
  const TermId x = name("x"), y = name("y"), one = number(1), two = number(2), minus_one = number(-1);
};

// A list alone doesn't say whether it is a row or a matrix, so its items decide. Two rows of two
// print as [1, 2; 1, 2], but a row beside x as [[1, 2], x]. A matrix of one entry prints as the
// entry itself, while a list of one keeps its brackets. Ids that the session doesn't know still
// give a text.
TEST_F(RenderTerm, AtomsAndLists) {
  auto& terms = session.terms;
  const TermId row = list({one, two}), none = list({});
  expect_printed({
      {list({name("I"), name("J"), name("Infinity"), terms.push(true), terms.push(morvex_ir::Null())}),
       "[i, J, Inf, true, []]"},
      {list({terms.push(Constant::Pi), terms.push(Constant::E), terms.push(Constant::Infinity)}), "[pi, exp(1), Inf]"},
      {terms.push(std::string_view("it's")), "'it''s'"},
      {call("Indeterminate", {x}), "NaN"},
      {TermId(1000000), "TermId(1000000)"},
      {terms.push_application(morvex_ir::ExtensionOperatorId(1000000), {x}), "?(x)"},
      {none, "[]"},
      {list({none}), "[]"},
      {list({none, none}), "[]"},
      {list({list({x})}), "x"},
      {list({x}), "[x]"},
      {list({row}), "[[1, 2]]"},
      {list({row, row}), "[1, 2; 1, 2]"},
      {list({row, x}), "[[1, 2], x]"},
      {call("Join", {list({list({x})})}), "[x]"},
      {call("Join", {list({list({row, row})})}), "[[1, 2], [1, 2]]"},
      {call("Join", {list({row, list({x})})}), "[1, 2; x]"},
      {call("Join", {row, row}), "Join([1, 2], [1, 2])"},
      {call("Cell", {row}), "{1, 2}"},
      {call("Cell", {list({row})}), "{1, 2}"},
      {call("Cell", {list({list({row})})}), "{[1, 2]}"},
      {call("Cell", {list({row, row})}), "{1, 2; 1, 2}"},
      {call("Cell", {}), "{}"},
  });
}

// Parentheses depend on the place. The fraction 1/2 needs none as the first factor but does as a
// later one, and products inside a product are written on without them. A factor of -1 becomes a
// sign only before a single other factor: -(x + y), but -1*x*y. A range has its step as the last
// argument and prints it in the middle. Comparisons inside a product, and operators with too few
// arguments, are written as calls.
TEST_F(RenderTerm, Operators) {
  const TermId half = number(*NumericValue::rational_i64(1, 2));
  const TermId complex = number(*morvex_numeric::Complex::try_new(1.0, -2.0));
  const TermId sum = call("Plus", {x, y}), product = call("Times", {x, y}), entrywise = call("DotTimes", {x, y});
  expect_printed({
      {call("Plus", {sum, sum, complex}), "x + y + x + y + 1-2i"},
      {call("Subtract", {complex, complex}), "1-2i - (1-2i)"},
      {call("Times", {half, product, sum, half, minus_one}), "1/2*x*y*(x + y)*(1/2)*-1"},
      {call("Times", {x, call("Times", {entrywise, y})}), "x*(x.*y)*y"},
      {call("Times", {minus_one, x, y}), "-1*x*y"},
      {call("Times", {minus_one, sum}), "-(x + y)"},
      {call("Times", {minus_one, minus_one}), "-(-1)"},
      {call("Divide", {x, call("Times", {minus_one, product})}), "x/(-x*y)"},
      {call("Power", {minus_one, half}), "(-1)^(1/2)"},
      {call("Power", {call("Power", {x, two}), entrywise}), "(x^2)^(x.*y)"},
      {call("Transpose", {product}), "(x*y).'"},
      {call("Range", {one, sum, two}), "1:2:x + y"},
      {call("Range", {one}), "Range(1)"},
      {call("Times", {call("Less", {x, one}), y}), "Less(x, 1)*y"},
      {call("Mldivide", {x, product}), "x\\(x*y)"},
      {call("Mldivide", {name("Unique"), y}), "Mldivide(Unique, y)"},
      {call("Function", {list({x, y}), sum}), "@(x, y) x + y"},
      {call("Function", {list({}), x}), "@() x"},
      {call("Function", {x}), "Function(x)"},
      {call("Part", {call("Function", {x, x}), one, name(":")}), "(@(x) x)(1, :)"},
      {session.terms.push_application(morvex_ir::SemanticOperator::ApplyHead, {x, y}), "x(y)"},
      {call("Application", {}), "Application()"},
      {call("ReshapeColumnMajor", {x, one, two}), "reshape(x, 1, 2)"},
  });
}

TEST_F(RenderTerm, EmbeddedRequestsAreWrittenOut) {
  const TermId written = call("Part", {x, one});
  // The printed text must be that of the written term, with no sign that it was embedded.
  const TermId embedded = session.embed(written, 2, morvex_engine::EvaluateTerm{written});
  expect_printed({{call("Sin", {embedded}), "sin(x(1))"}});
}

TEST_F(RenderTerm, DeepestResult) {
  TermId sum = x;
  // x is the first level and each round adds one, so the sum ends at exactly max_form_levels. It
  // grows on the right, where each difference needs parentheses. Reading the text back on the
  // small stack shows that even the deepest result can be typed in again.
  for (uint32_t level = 1; level < max_form_levels; ++level) sum = call("Subtract", {y, sum});
  run_on_small_stack(
      [&] { EXPECT_EQ(parse_matlab_form(render_matlab(session, sum)).value().levels(), max_form_levels); });
}

// A few terms can stand for a text of any length.
TEST_F(RenderTerm, TooManyParts) {
  TermId sums = x, matrices = x;
  // Each round uses the term before it twice, so 100 rounds make 100 sums that stand for 2^100
  // names.
  for (int i = 0; i < 100; ++i) {
    sums = call("Plus", {sums, sums});
    matrices = list({matrices, matrices});
  }
  // The printer has to give up with an exception and not go on until memory runs out, for
  // operators as well as for lists.
  EXPECT_THROW(render_matlab(session, sums), std::bad_alloc);
  EXPECT_THROW(render_matlab(session, matrices), std::bad_alloc);
}

}  // namespace
}  // namespace zun_dialect_matlab
