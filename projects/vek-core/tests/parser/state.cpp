/*
 * Drives a parser state by hand over four bytes of text, and checks that nodes cover all of their
 * tokens, that bumping stops at the end, and that failed expectations are noted without moving on.
 */
#include "vek-core/src/parser/state.hpp"

#include <gtest/gtest.h>

namespace vek_core {
namespace {

struct Letters {
  enum class TokenKind : uint8_t { Blank, Letter, Eof };
  enum class ElementKind : uint8_t { Word, Empty };
  static constexpr bool is_trivia(TokenKind kind) { return kind == TokenKind::Blank; }
  static constexpr std::string_view name(TokenKind kind) {
    return kind == TokenKind::Blank ? "Blank" : kind == TokenKind::Letter ? "Letter" : "Eof";
  }
};

TEST(ParserState, NodesCoverTheirText) {
  using enum Letters::TokenKind;
  const SourceText source{.text = "a  b", .source_id = 9};
  // The blanks are two tokens, so `next` has to skip both to reach the letter at 3.
  const Tokens<Letters> tokens{{0, 1, Letter}, {1, 2, Blank}, {2, 3, Blank}, {3, 4, Letter}, {4, 4, Eof}};
  ParseSession<Letters> session(source, tokens);
  auto& state = session.state;
  EXPECT_EQ(state.next().start, 3u);
  EXPECT_TRUE(state.expect(Letter));
  // The current token is `b`, so the error gets its offset, 3, and `b` stays current.
  EXPECT_FALSE(state.expect(Eof));
  const auto* word = state.finish_node(0, Letters::ElementKind::Word);
  EXPECT_EQ(word->text_length, 3u);  // with the blanks
  EXPECT_EQ(word->children.size(), 3u);

  state.bump();
  state.bump();
  state.bump();  // past the end: nothing left
  EXPECT_TRUE(state.at_end());
  EXPECT_FALSE(state.expect(Letter));
  // A checkpoint taken at the end closes over nothing, yet the empty node becomes a pending child.
  const auto* empty = state.finish_node(state.checkpoint(), Letters::ElementKind::Empty);
  EXPECT_TRUE(empty->children.empty());
  const auto* all = state.finish_node(0, Letters::ElementKind::Word);
  EXPECT_EQ(all->text_length, source.text.size());
  // The word, `b`, the end token and the empty node.
  EXPECT_EQ(all->children.size(), 4u);
  EXPECT_EQ(all->children[0].node, word);

  ASSERT_EQ(state.diagnostics().size(), 2u);
  EXPECT_EQ(state.diagnostics()[0].to_string(), R"(ExpectedToken { expected: "Eof", offset: 3, source_id: Some(9) })");
  EXPECT_EQ(state.diagnostics()[1].to_string(),
            R"(ExpectedToken { expected: "Letter", offset: 4, source_id: Some(9) })");
}

}  // namespace
}  // namespace vek_core
