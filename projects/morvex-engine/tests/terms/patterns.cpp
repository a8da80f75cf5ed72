/*
 * Checks matching of terms and the replacement functions on terms read from text. Each test gets a
 * fresh fixture, and so a fresh session, in which its term ids are made and used. Some results are
 * compared as written text, others as ids, which relies on equal terms of one session having equal
 * ids.
 */
#include "morvex-engine/src/terms/patterns.hpp"

#include <gtest/gtest.h>

#include "morvex-engine/src/runtime/session.hpp"
#include "morvex-engine/tests/support/term_text.hpp"

namespace morvex_engine {
namespace {

struct Patterns : testing::Test {
  TermId term(std::string_view text) { return read_term(session, text); }
  Session session;
};

TEST_F(Patterns, a_term_matches_itself_only) {
  const auto matches = [&](TermId subject, std::string_view pattern) {
    return pattern_matches(session, subject, term(pattern));
  };
  EXPECT_TRUE(matches(term("f[1, {x, \"x\"}]"), "f[1, {x, \"x\"}]"));
  EXPECT_FALSE(matches(term("f[1, x]"), "f[1, y]"));
  EXPECT_FALSE(matches(term("f[1, x]"), "f[1]"));
  EXPECT_FALSE(matches(term("f[1]"), "g[1]"));
  const TermId set = session.terms.push_collection({3}, {term("1"), term("2")});  // another kind of collection
  // The kind of a collection doesn't count, neither for a term used as pattern nor for the
  // structural pattern below.
  EXPECT_TRUE(matches(set, "{1, 2}"));
  morvex_rewriter::BindingMap none;
  EXPECT_TRUE(match_pattern(session.terms, set, structural_pattern_from_term(session, term("{1, 2}")), none));
  // An id far beyond the session's few terms gives no match instead of an error.
  EXPECT_FALSE(pattern_matches(session, term("x"), TermId(1'000'000)));
}

TEST_F(Patterns, replacement_takes_the_whole_literal_once) {
  const struct {
    const char *subject, *answer;
    std::vector<std::pair<const char*, const char*>> rules;
  } rows[] = {
      {"h[f[x], f[y]]", "h[z, f[y]]", {{"f[x]", "z"}}},
      {"f[x]", "z", {{"f[x]", "z"}}},
      {"f[a, {b, a}]", "f[b, {a, b}]", {{"a", "b"}, {"b", "a"}}},
      {"f[a]", "f[1]", {{"a", "1"}, {"a", "2"}}},
      {"f[a]", "f[g[a]]", {{"a", "g[a]"}}},
  };
  for (const auto& [subject, answer, texts] : rows) {
    std::vector<Replacement> rules;
    for (const auto& [literal, by] : texts) rules.push_back({term(literal), term(by)});
    EXPECT_EQ(write_term(session, replace_literals(session, term(subject), rules)), answer);
  }
  // Where nothing is replaced, the same id comes back, even for an id that no term has.
  EXPECT_EQ(replace_literal(session, term("g[y]"), term("x"), term("2")), term("g[y]"));
  EXPECT_EQ(replace_literal(session, TermId(1'000'000), term("x"), term("2")), TermId(1'000'000));
}

TEST_F(Patterns, replacing_a_name_leaves_bound_ones) {
  const auto replaced = [&](std::string_view text) {
    return write_term(session, substitute_symbol(session, term(text), *session.terms.symbol(term("x")), term("2")));
  };
  // The x that Function binds stays, while the free ones, also inside the list, become 2.
  EXPECT_EQ(replaced("f[x, {x, y}, Function[x, x]]"), "f[2, {2, y}, Function[x, x]]");
}

TEST_F(Patterns, shared_and_deep_terms_are_walked_once) {
  TermId tree = term("f[x]");
  // Each level uses the one below twice, so the tree has few distinct terms but 2^4000 paths to x.
  // A walk that visits a shared term once per path would never end.
  for (int level = 0; level < 4000; ++level) tree = push_extension(session, "g", {tree, tree});
  EXPECT_TRUE(pattern_matches(session, tree, tree));
  const TermId replaced = replace_literal(session, tree, term("x"), term("y"));
  // The way back restores the very same id because the first tree has no y of its own.
  EXPECT_EQ(replace_literal(session, replaced, term("y"), term("x")), tree);
}

}  // namespace
}  // namespace morvex_engine
