/*
 * Checks which values a table iterator gives a body, by running the body `{i, y}` over iterator
 * terms in a session where y is bound to 7. The result has two layers: the outer one fails when a
 * value can't be computed, the inner one is empty when the term is no accepted iterator. All rows
 * share the session, so y must be bound before the first.
 */
#include "morvex-engine/src/terms/iterator.hpp"

#include <gtest/gtest.h>

#include "morvex-engine/src/runtime/session.hpp"
#include "morvex-engine/tests/support/term_text.hpp"

namespace morvex_engine {
namespace {

TEST(Iterator, gives_the_values_of_the_body) {
  Session session;
  session.definitions.write_binding(session.terms.symbols.intern("y"), read_term(session, "7"));
  // From 5 to 1 in steps of -2, i is 5, 3 and 1, so an end that is hit exactly counts. In `{3}` no
  // name is given a value and i stays a symbol.
  const std::pair<const char*, const char*> rows[] = {
      {"{3}", "{{i, 7}, {i, 7}, {i, 7}}"},
      {"{i, 2}", "{{1, 7}, {2, 7}}"},
      {"{i, 5, 6}", "{{5, 7}, {6, 7}}"},
      {"{i, 5, 1, -2}", "{{5, 7}, {3, 7}, {1, 7}}"},
      {"{i, 0}", "{}"},
      // Other shapes are somebody else's.
      {"{i, 1, 10, 0}", "none"},
      {"{x}", "none"},
      {"{}", "none"},
      {"{i, 1, n}", "none"},
      {"{1, 1, 3}", "none"},
      {"{i, 1, 2, 3, 4}", "none"},
      {"i", "none"},
  };
  for (const auto& [iterator, answer] : rows) {
    const auto values = table_values_session(session, read_term(session, "{i, y}"), read_term(session, iterator));
    ASSERT_TRUE(values) << iterator;
    EXPECT_EQ(*values ? write_term(session, push_list(session, **values)) : "none", answer) << iterator;
  }
  // The first value that can't be had ends it.
  session.definitions.write_residual_binding(session.terms.symbols.intern("z"), read_term(session, "z"));
  // `{i, 2}` is accepted above, so the failure comes from the body z.
  EXPECT_FALSE(table_values_session(session, read_term(session, "z"), read_term(session, "{i, 2}")));
}

}  // namespace
}  // namespace morvex_engine
