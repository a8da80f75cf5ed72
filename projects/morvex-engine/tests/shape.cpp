/*
 * Checks that term_shape gives each kind of term its own alternative, carrying the term's content.
 * Parts come back as ids and are not opened further, so a caller takes a nested term apart with
 * another call.
 */
#include "morvex-engine/src/shape.hpp"

#include <gtest/gtest.h>

#include "morvex-engine/src/runtime/values/arena.hpp"

namespace morvex_engine {
namespace {

TEST(TermShape, TakesEachKindApart) {
  TermContext context;
  const TermId one = push_int(context, 1);
  const TermId sum = push_semantic(context, SemanticOperator::Add, {one, one});
  const auto shape_of = [&](TermId term) { return term_shape(context.terms, term).value(); };

  EXPECT_TRUE(std::holds_alternative<shape::Number>(shape_of(push_number(context, 2.5))));
  EXPECT_EQ(std::get<shape::String>(shape_of(push_string(context, "text"))).text, "text");
  EXPECT_EQ(std::get<shape::Boolean>(shape_of(push_bool(context, true))).value, true);
  EXPECT_EQ(std::get<shape::Constant>(shape_of(push_constant(context, Constant::E))).constant, Constant::E);
  EXPECT_EQ(std::get<shape::Collection>(shape_of(push_list(context, {one, sum}))).items[1], sum);
  EXPECT_EQ(std::get<shape::Application>(shape_of(sum)).arguments.size(), 2u);
  // Ids count from 0, so the size is the first id that stands for no term.
  EXPECT_FALSE(term_shape(context.terms, TermId(context.terms.size())));
}

}  // namespace
}  // namespace morvex_engine
