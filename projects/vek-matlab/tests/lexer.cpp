/*
 * Checks the MATLAB lexer row by row: the tokens of a text are written out as one line and
 * compared with the expected one. The helper that writes them also checks that the tokens cover
 * the text without gaps.
 */
#include "vek-matlab/src/lexer.hpp"

#include <gtest/gtest.h>

#include <string>

namespace vek_matlab {
namespace {

// The tokens besides blanks and the end, with | before one that ends the expression before it.
std::string tokens_of(std::string_view text) {
  std::string result;
  uint64_t covered = 0;
  const Tokens tokens = lex({.text = text, .source_id = {}});
  for (const Token& token : tokens) {
    // `exchange` gives the end of the token before and stores this one's. It runs before blanks
    // are skipped, so a gap beside them is noticed too.
    EXPECT_EQ(std::exchange(covered, token.end), token.start) << text;
    // The end is told by its place and not by its kind, so an `Eof` in the middle would show in
    // the result.
    if (token.kind == MatlabTokenType::Whitespace || &token == &tokens.back()) continue;
    result.append(result.empty() ? "" : " ")
        .append(token.begins_line ? "|" : "")
        .append(MatlabLanguage::name(token.kind));
    // The comparison relies on the order of the enumeration: kinds up to `Character` are shown
    // with their text.
    if (token.kind <= MatlabTokenType::Character || token.kind == MatlabTokenType::Error) {
      result.append("<").append(text.substr(token.start, token.length())).append(">");
    }
  }
  EXPECT_EQ(tokens.back().kind, MatlabTokenType::Eof);
  EXPECT_EQ(tokens.back().start, text.size());
  return result;
}

// In `1..2` the first number takes one dot and the other begins `.2`. In `[a -b - c]` the first
// minus has a blank before it and none behind it, so it begins a new element; the second has both
// and subtracts.
TEST(MatlabLexer, Tokens) {
  const std::pair<std::string_view, std::string_view> rows[] = {
      {"", ""},
      {"end End end_x _t1 elseif", "End Identifier<End> Identifier<end_x> Identifier<_t1> Elseif"},
      {".5 1. 1.e3 2e-3i 1e+", "Number<.5> Number<1.> Number<1.e3> Number<2e-3i> Number<1e+>"},
      {"3ij 1..2 ...5", "Number<3i> Identifier<j> Number<1.> Number<.2> Dot Dot Number<.5>"},
      {"1.*2./3.\\4.^5.'",
       "Number<1> DotTimes Number<2> DotDivide Number<3> DotLeftDivide Number<4> DotPower Number<5> DotTranspose"},
      {"===~=~<=>=&&&|||?", "Equal Assign NotEqual Not LessEqual GreaterEqual AndAnd And OrOr Or Question"},
      {"a!é\xff", "Identifier<a> Error<!> Error<é> Error<\xff>"},
      // A quote transposes an operand, and begins a text anywhere else.
      {"x '' + 'it''s'", "Identifier<x> Transpose Transpose Plus Character<'it''s'>"},
      {R"(case 'a\' "b""\")", R"(Case Character<'a\'> String<"b""\">)"},
      {"a\n's'", "Identifier<a> Newline<\n> |Character<'s'>"},
      {"@() 'a'", "At LeftParen RightParen Character<'a'>"},
      {"'a'' b", "Error<'a'' b>"},
      {"% a\r\n\r%{ %{ %} %}b", "Comment<% a> Newline<\r\n> Newline<\r> BlockComment<%{ %{ %} %}> |Identifier<b>"},
      {"%{ %{ %}", "Error<%{ %{ %}>"},
      // The innermost bracket says what blanks and line breaks mean.
      {"[a -b - c]", "LeftBracket Identifier<a> |Minus Identifier<b> Minus Identifier<c> RightBracket"},
      {"{(a -\nb) 'c'}",
       "LeftBrace LeftParen Identifier<a> Minus Newline<\n> Identifier<b> RightParen |Character<'c'> RightBrace"},
      {"a - % b\nc", "Identifier<a> Minus Comment<% b> Error<\n> Identifier<c>"},
  };
  for (const auto& [text, tokens] : rows) EXPECT_EQ(tokens_of(text), tokens) << text;
}

}  // namespace
}  // namespace vek_matlab
