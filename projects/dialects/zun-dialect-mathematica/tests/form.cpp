/*
 * Tests how forms compare, name their heads, share nodes when mapped and are dropped. Most forms
 * are parsed from text, which keeps the tables short but makes these tests depend on the parser as
 * well.
 */
#include "dialects/zun-dialect-mathematica/src/form.hpp"

#include <gtest/gtest.h>

#include <limits>

#include "dialects/zun-dialect-mathematica/src/parse.hpp"

namespace zun_dialect_mathematica {
namespace {

TEST(WolframForm, Equality) {
  const WolframForm forms[] = {
      WolframForm::symbol("x"),
      WolframForm::string("x"),
      WolframForm::number(2),
      WolframForm::number(2.0),
      WolframForm::number(morvex_numeric::Rational(2)),
      WolframForm::list({}),
      *parse_mathematica("x[]"),
      *parse_mathematica("x[1]"),
      *parse_mathematica("x[1, 1]"),
      *parse_mathematica("{x, 1}"),
      *parse_mathematica("{x, {1}}"),
      *parse_mathematica("x[1][1]"),
  };
  // Each form is compared with all of them, itself included, and may equal only itself. So 2, 2.0
  // and the rational 2 are three different forms.
  for (const WolframForm& left : forms)
    for (const WolframForm& right : forms) EXPECT_EQ(left == right, &left == &right);
  // Two separate parses share no nodes, so this can only hold by comparing the contents.
  EXPECT_EQ(*parse_mathematica("f[g[x], {1}]"), *parse_mathematica("f[g[x], {1}]"));
  EXPECT_EQ(WolframForm::number(0.0), WolframForm::number(-0.0));
  // Not even when it is the same node.
  const WolframForm nan = WolframForm::list({WolframForm::number(std::numeric_limits<double>::quiet_NaN())});
  // The operands are one object, so a shortcut that takes the same node for equal would fail here.
  EXPECT_FALSE(nan == nan);
}

TEST(WolframForm, HeadNames) {
  const std::pair<std::string_view, std::optional<std::string_view>> rows[] = {
      {"x", "x"}, {"{1, 2}", "List"}, {"f[x]", "f"}, {"f[x][y]", {}}, {"3", {}}, {"\"x\"", {}},
  };
  // Only a symbol as head gives a name: the head of f[x][y] is itself a call, so it has none.
  for (const auto& [text, name] : rows) EXPECT_EQ(parse_mathematica(text)->head_name(), name) << text;
}

TEST(WolframForm, SubstitutionKeepsWhatItLeaves) {
  const WolframForm form = *parse_mathematica("f[{a, b}, g[c]]");
  const auto replace = [](const WolframForm& part) { return part.is_call("g") ? WolframForm::symbol("h") : part; };
  const WolframForm changed = form.map(replace);
  EXPECT_EQ(changed, *parse_mathematica("f[{a, b}, h]"));
  // Equality alone wouldn't notice a copy. The untouched {a, b} has to be the very same node, and
  // a map that changes nothing has to return its own input.
  EXPECT_TRUE(changed.items()[0].same_node(form.items()[0]));
  EXPECT_TRUE(changed.map(replace).same_node(changed));
}

// However deep, a form is dropped without recursion.
TEST(WolframForm, DeepFormsEnd) {
  WolframForm form = WolframForm::symbol("x");
  for (int i = 0; i < 1000000; ++i) form = WolframForm::call(std::move(form), {});
  // One part for x and one for each of the million calls around it. The form is dropped when the
  // test ends, where a recursive destructor would run out of stack.
  EXPECT_EQ(form.parts(), 1000001u);
  EXPECT_GE(form.levels(), 60000u);  // counted up to a bound
}

}  // namespace
}  // namespace zun_dialect_mathematica
