/*
 * Cuts the text into tokens from front to back. Blanks and comments become tokens as well, so
 * nothing of the text is lost. `take_token` chooses a reader by the next characters, and the
 * reader moves the shared cursor behind its token. `lex` keeps what reaches beyond one token: the
 * open brackets, and whether a line break has passed since the last token that is neither blank
 * nor comment.
 */
#include "vek-wolfram/src/lexer.hpp"

#include <array>
#include <optional>
#include <unordered_map>
#include <utility>
#include <vector>

#include "base/src/hash.hpp"
#include "base/src/unicode.hpp"

namespace vek_wolfram {
namespace {

using vek_core::SourceCursor;
using enum WolframTokenType;

constexpr std::string_view comment_start = "(*", comment_end = "*)";  // they nest
constexpr char quote = '"', escape = '\\';

struct Operator {
  std::string_view text;
  WolframTokenType kind;
};
// By first character, and the longer before the shorter.
// clang-format off
constexpr Operator operators[] = {
    {"!=", NotEqual}, {"!!", Factorial}, {"!", Factorial}, {"&&", And}, {"&", Ampersand}, {"'", Prime},
    {"(", LeftParen}, {")", RightParen}, {"*=", TimesBy}, {"*", Times}, {"+=", AddTo}, {"+", Plus}, {",", Comma},
    {"->", Arrow}, {"-=", SubtractFrom}, {"-", Minus}, {".", Dot}, {"//@", MapAllOperator}, {"//", SlashSlash},
    {"/@", MapOperator}, {"/*", StarSlash}, {"/=", DivideBy}, {"/", Divide}, {"::", MessageName}, {":=", SetDelayed},
    {":>", RuleDelayedOp}, {":", Colon}, {";", Semicolon}, {"<>", StringJoin}, {"<=", LessEqual}, {"<", Less},
    {"===", Equal}, {"=!=", NotEqual}, {"==", Equal}, {"=>", DoubleArrow}, {"=", Assign}, {">=", GreaterEqual},
    {">", Greater}, {"??", DoubleQuestion}, {"?", Question}, {"@@@", ApplyLevelOperator}, {"@@", ApplyOperator},
    {"@*", AtStar}, {"@", At}, {"[", LeftBracket}, {"]", RightBracket}, {"^", Power}, {"___", TripleUnderscore},
    {"__", DoubleUnderscore}, {"_", Underscore}, {"{", LeftBrace}, {"||", Or}, {"}", RightBrace},
};
// clang-format on

// Where the operators that begin with a character begin in the table; its length where there are none.
constexpr auto first_operator = [] {
  std::array<uint8_t, 128> first{};
  // With the table's length as its start, the loop in `take_operator` ends at once and the
  // character becomes an error.
  first.fill(std::size(operators));
  // Goes backwards so that the first row of a character is written last and stays: for `!` the
  // places 2, 1 and 0 are written in turn.
  for (size_t i = std::size(operators); i-- > 0;) first[static_cast<size_t>(operators[i].text[0])] = i;
  return first;
}();

WolframTokenType take_operator(SourceCursor& cursor) {
  const char character = cursor.peek();
  // A negative value belongs to a character beyond ASCII and can't be an index into the 128
  // entries.
  if (character < 0) return cursor.advance_char(), Error;
  // The first match is the longest one, so `=!=` is taken whole and not as `=` and `!=`.
  for (size_t i = first_operator[character]; i < std::size(operators) && operators[i].text[0] == character; ++i) {
    if (!cursor.starts_with(operators[i].text)) continue;
    cursor.advance(operators[i].text.size());
    return operators[i].kind;
  }
  return cursor.advance_char(), Error;
}

// An unfinished comment runs to the end of the text.
void skip_comment(SourceCursor& cursor) {
  size_t depth = 0;
  // The cursor stands on `(*`, so the first round raises the depth before it is tested. Through
  // `(* a (* b *) c *)` it goes 1, 2, 1, 0.
  do {
    if (cursor.starts_with(comment_start)) {
      ++depth;
      cursor.advance(comment_start.size());
    } else if (cursor.starts_with(comment_end)) {
      --depth;
      cursor.advance(comment_end.size());
    } else {
      cursor.advance(1);
    }
  } while (depth > 0 && !cursor.at_end());
}

// Takes the string with its quotes. In `"a\"b"` the scan stops at the backslash, passes it and
// then the quote behind it, which therefore doesn't close. A string that is never closed runs to
// the end of the text and is still a `String`.
void skip_string(SourceCursor& cursor) {
  cursor.advance(1);
  while (!cursor.at_end()) {
    cursor.skip_while([](char c) { return c != quote && c != escape; });
    const bool closes = cursor.peek() == quote;
    cursor.advance(1);
    if (closes) return;
    cursor.advance_char();  // the escaped one
  }
}

WolframTokenType take_number(SourceCursor& cursor) {
  WolframTokenType kind = Integer;
  cursor.skip_while(is_digit);
  if (cursor.peek() == '.') {
    kind = Real;
    cursor.advance(1);
    cursor.skip_while(is_digit);
  }
  const char after_e = cursor.peek(1);
  // Without a sign or a digit behind it, the `e` isn't an exponent: `2e5` is one `Real`, but `2ex`
  // is the `Integer` 2 and the name `ex`.
  if (to_lower(cursor.peek()) == 'e' && (after_e == '+' || after_e == '-' || is_digit(after_e))) {
    kind = Real;
    cursor.advance(2);
    cursor.skip_while(is_digit);
  }
  return kind;
}

WolframTokenType name_kind(std::string_view name) {
  // Built at the first call and kept. Its keys look into string literals, which outlive it.
  static const std::unordered_map<std::string_view, WolframTokenType, TextHash> keywords = {
#define X(word) {#word, word},
      WOLFRAM_KEYWORDS(X)
#undef X
  };
  const auto keyword = keywords.find(name);
  return keyword == keywords.end() ? Identifier : keyword->second;
}

// The order of the tests matters. A comment comes before the operators, since `(*` would otherwise
// be a bracket and a product, and a number before a name, since `is_name` accepts digits too.
WolframTokenType take_token(const vek_core::SourceText& source, SourceCursor& cursor) {
  const size_t start = cursor.position();
  const char character = cursor.peek();
  const auto is_name = [](char c) { return is_letter(c) || is_digit(c) || c == '$'; };
  if (character == '\r' || character == '\n') {
    cursor.advance(cursor.starts_with("\r\n") ? 2 : 1);
    return Newline;
  }
  if (is_white_space(cursor.peek_char())) {
    do cursor.advance_char();
    while (!cursor.at_end() && is_white_space(cursor.peek_char()));
    return Whitespace;
  }
  if (cursor.starts_with(comment_start)) return skip_comment(cursor), Comment;
  if (character == quote) return skip_string(cursor), String;
  if (is_digit(character)) return take_number(cursor);
  if (is_name(character)) {
    cursor.skip_while(is_name);
    return name_kind(source.text.substr(start, cursor.position() - start));
  }
  if (character == '#') {
    const bool sequence = cursor.peek(1) == '#';
    cursor.advance(sequence ? 2 : 1);
    cursor.skip_while(is_digit);
    return sequence ? SlotSequence : Slot;
  }
  // A span and a decrement aren't read. Taken sign by sign they would mean something else.
  if (cursor.starts_with(";;") || (cursor.starts_with("--") && !is_digit(cursor.peek(2)))) {
    // With a digit behind them, as in `5--3`, the two signs don't get here and become two `Minus`
    // tokens.
    return cursor.advance(2), Error;
  }
  return take_operator(cursor);
}

// The bracket that this one closes.
std::optional<WolframTokenType> opening_of(WolframTokenType kind) {
  if (kind == RightParen) return LeftParen;
  if (kind == RightBracket) return LeftBracket;
  if (kind == RightBrace) return LeftBrace;
  return std::nullopt;
}

}  // namespace

// A bracket without a partner is an error. Behind one that is never closed, all lines would be read as factors.
Tokens lex(const vek_core::SourceText& source) {
  Tokens tokens;
  SourceCursor cursor(source);
  // Places and not pointers, because the vector may move its tokens when it grows. For the same
  // reason `token` below is good only until the next `emplace_back`.
  std::vector<size_t> open_brackets;  // their places among the tokens
  bool line_break = false;
  while (!cursor.at_end()) {
    const size_t start = cursor.position();
    const WolframTokenType kind = take_token(source, cursor);
    Token& token = tokens.emplace_back(start, cursor.position(), kind);
    if (kind == Newline || kind == Whitespace) {
      // The text is searched instead of asking for `Newline`, since a run of white space may hold
      // line breaks behind its first blank.
      line_break |= source.text.substr(start, token.length()).find_first_of("\r\n") != std::string_view::npos;
    } else if (kind != Comment) {
      // Comments leave the mark standing, so `b` begins a line in `a`, line break, `(* c *) b`.
      // Within brackets the mark is used up without effect. The brackets are looked at before this
      // token changes them, so an opening one can itself begin a line.
      token.begins_line = std::exchange(line_break, false) && open_brackets.empty();
    }
    if (kind == LeftParen || kind == LeftBracket || kind == LeftBrace) open_brackets.push_back(tokens.size() - 1);
    if (const auto opening = opening_of(kind)) {
      // Only the innermost open bracket can be closed. In `([)]` the `)` meets `[` and becomes an
      // error, `]` closes `[`, and `(` is left over for the loop at the end.
      if (!open_brackets.empty() && tokens[open_brackets.back()].kind == *opening) {
        open_brackets.pop_back();
      } else {
        token.kind = Error;
      }
    }
  }
  for (const size_t open : open_brackets) tokens[open].kind = Error;
  // Stands there for an empty text too, so the list is never empty.
  tokens.emplace_back(source.text.size(), source.text.size(), Eof);
  return tokens;
}

}  // namespace vek_wolfram
