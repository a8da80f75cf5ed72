/*
 * Builds one term of several kinds and asks each reader about it, to show that a reader gives no
 * answer for a kind it isn't meant for, an unnamed operator or symbol, or an id past the end.
 */
#include "morvex-engine/src/runtime/values/arena.hpp"

#include <gtest/gtest.h>

namespace morvex_engine {
namespace {

TEST(Arena, ReadersAnswerOnlyForTheirKind) {
  TermContext context;
  const TermId x = push_symbol_name(context, "x");
  const TermId call = push_extension(context, "f", {x});
  const TermId sine = push_semantic(context, ElementaryFunction::Sin, {});
  const TermId list = push_list(context, {x});
  // The number 99 was not interned, so the application exists but has no name to show.
  const TermId nameless = push_extension(context, ExtensionOperatorId(99), {});
  const TermId past(1000);

  EXPECT_EQ(push_symbol_name(context, "x"), x);
  EXPECT_EQ(context.terms.symbols.size(), 1u);
  EXPECT_EQ(symbol_name(context, x), "x");
  EXPECT_EQ(application_display_name(context, call), "f");
  EXPECT_EQ(application_display_name(context, sine), "Sin");
  // No arguments is an empty answer, which differs from having no answer, as for a list.
  ASSERT_TRUE(application_arguments(context, sine));
  EXPECT_TRUE(application_arguments(context, sine)->empty());
  EXPECT_FALSE(application_display_name(context, nameless));
  EXPECT_FALSE(symbol_name(context, context.terms.push(morvex_types::SymbolId(50))));
  for (TermId term : {list, past}) {
    EXPECT_FALSE(symbol_name(context, term));
    EXPECT_FALSE(application_display_name(context, term));
    EXPECT_FALSE(application_arguments(context, term));
  }
}

}  // namespace
}  // namespace morvex_engine
