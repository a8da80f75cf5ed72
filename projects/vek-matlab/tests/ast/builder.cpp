/*
 * Runs one small script through lexer, parser and builder, and reads the spans of the built
 * statements back from the source text. The builder writes into the arena of the session.
 */
#include "vek-matlab/src/ast/builder.hpp"

#include <gtest/gtest.h>

#include "vek-matlab/src/lexer.hpp"
#include "vek-matlab/src/parser.hpp"

namespace vek_matlab {
namespace {

// What no form shows: where a statement lies, and the variable of a `catch`.
TEST(MatlabBuilder, SpansAndCatchVariables) {
  const vek_core::SourceText source{.text = "% a\nx = 1 % b\ntry, [1\n2], catch err, y, end; z", .source_id = {}};
  const Tokens tokens = lex(source);
  vek_core::ParseSession<MatlabLanguage> session(source, tokens);
  const auto* root = MatlabParser::parse_root(session.state);
  EXPECT_EQ(root->text_length, source.text.size());
  const Statements statements = MatlabBuilder(session.arena, source).build_root(*root).value();
  const auto text = [&](Span span) { return source.get_text_in(span.start, span.end); };

  ASSERT_EQ(statements.size(), 3u);
  // The comment and the line break behind a statement belong to its span, the comment line before
  // it doesn't.
  EXPECT_EQ(text(statements[0]->span), "x = 1 % b\n");
  EXPECT_EQ(text(statements[1]->span), "try, [1\n2], catch err, y, end");
  EXPECT_EQ(text(statements[2]->span), "z");
  const Try& block = std::get<Try>(statements[1]->form);
  ASSERT_TRUE(block.catch_variable);
  EXPECT_EQ(text(block.catch_variable->span), "err");
  // `y` alone counts: `err` is the variable, and commas make no statement.
  EXPECT_EQ(block.catch_body.size(), 1u);
}

}  // namespace
}  // namespace vek_matlab
