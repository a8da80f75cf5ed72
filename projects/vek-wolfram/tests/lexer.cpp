/*
 * Checks the lexer in two ways: by a table of texts with the tokens they must give, and by random
 * bytes, for which only the invariants of the token list are checked. The table goes through
 * `kinds`, which turns a token list into one readable line. The random test walks the tokens
 * itself, since it needs their positions.
 */
#include "vek-wolfram/src/lexer.hpp"

#include <gtest/gtest.h>

#include "base/src/random.hpp"

namespace vek_wolfram {
namespace {

// The kinds of all tokens before `Eof`, parted by spaces. A length in bytes follows when it is
// above one: `a==b` gives "Identifier Equal2 Identifier".
std::string kinds(std::string_view text) {
  std::string names;
  for (const Token& token : lex({.text = text, .source_id = {}})) {
    if (token.kind == WolframTokenType::Eof) break;
    names += names.empty() ? "" : " ";
    names += WolframLanguage::name(token.kind);
    if (token.length() > 1) names += std::to_string(token.length());
  }
  return names;
}

// The rows pin down the longest match and where it stops. In `1.5e-3.5` the number ends before the
// second dot, and `1e` is an integer and a name, while `2e+` is a real even without exponent
// digits. Comments nest, and an unclosed comment or string runs to the end of the text. A bracket
// without its partner is an `Error`, also an opening one: in `}(]){[]` that holds for `}`, `]` and
// `{`.
TEST(Lexer, Kinds) {
  constexpr std::pair<std::string_view, std::string_view> rows[] = {
      {"", ""},
      {"\t\n \n\t\r\n", "Whitespace7"},
      {"\n\t\r\n\r", "Newline Whitespace4"},
      {"\r\n\r", "Newline2 Newline"},
      {"a==b!=c", "Identifier Equal2 Identifier NotEqual2 Identifier"},
      {"a:=b:>c=>d", "Identifier SetDelayed2 Identifier RuleDelayedOp2 Identifier DoubleArrow2 Identifier"},
      {"//@/@@@@@@//", "MapAllOperator3 MapOperator2 ApplyLevelOperator3 ApplyOperator2 SlashSlash2"},
      {"+=-=*=/=", "AddTo2 SubtractFrom2 TimesBy2 DivideBy2"},
      {"____ ?", "TripleUnderscore3 Underscore Whitespace Question"},
      {"#12##3#a##", "Slot3 SlotSequence3 Slot Identifier SlotSequence2"},
      {"1.5e-3.5 1e 2e+x", "Real6 Dot Integer Whitespace Integer Identifier Whitespace Real3 Identifier"},
      {"Rule ruler $x1 Sets True",
       "Rule4 Whitespace Identifier5 Whitespace Identifier3 Whitespace Identifier4 "
       "Whitespace True4"},
      {"(* a (* b *) c *)x(* (*", "Comment17 Identifier Comment5"},
      {R"("a\"b"c"d\)", "String6 Identifier String3"},
      {"({[]})", "LeftParen LeftBrace LeftBracket RightBracket RightBrace RightParen"},
      {"}(]){[]", "Error LeftParen Error RightParen Error LeftBracket RightBracket"},
      {"π|%`", "Error2 Error Error Error"},
  };
  for (const auto& [text, names] : rows) EXPECT_EQ(kinds(text), names) << text;
}

// Whatever the bytes are, the tokens cover the text without gaps.
TEST(Lexer, TokensCoverTheText) {
  Random random;
  // Stops at the first text that fails, so that one fault isn't reported thousands of times.
  for (int i = 0; i < 20000 && !HasFailure(); ++i) {
    std::string text(random.below(12), '\0');
    // Two bytes in three come from characters that begin or end longer tokens, as evenly random
    // bytes would seldom form comments, strings or numbers. `\xcf` is the first byte of a two-byte
    // UTF-8 character, here often left without its second.
    for (char& byte : text)
      byte = random.one_in(3) ? static_cast<char>(random()) : "\"\\(*)#1.e-=!@/ \n\xcf"[random.below(17)];
    uint64_t end = 0;
    const Tokens tokens = lex({.text = text, .source_id = {}});
    for (const Token& token : tokens) {
      EXPECT_EQ(token.start, end);
      // Only `Eof` may be empty. Any other empty token would mean that the lexer made no progress.
      EXPECT_EQ(token.length() == 0, token.kind == WolframTokenType::Eof);
      end = token.end;
    }
    EXPECT_EQ(end, text.size());
    EXPECT_EQ(tokens.back().kind, WolframTokenType::Eof);
  }
}

}  // namespace
}  // namespace vek_wolfram
