/*
 * Cuts the text into tokens in one pass and closes the list with an empty `Eof`. What a quote, a
 * sign or a line break means depends on its surroundings, so the lexer keeps the last token that
 * isn't trivia, the trivia since then and a stack of open brackets. For each token `next` reads
 * this state, `take_token` picks the kind by it, and `follow` updates it afterwards for the token
 * behind.
 */
#include "vek-matlab/src/lexer.hpp"

#include <vector>

#include "base/src/unicode.hpp"

namespace vek_matlab {
namespace {

using vek_core::SourceCursor;
using enum MatlabTokenType;

struct Spelling {
  std::string_view text;
  MatlabTokenType kind;
};
// The longer before the shorter.
// clang-format off
constexpr Spelling operators[] = {
    {"(", LeftParen}, {")", RightParen}, {",", Comma}, {";", Semicolon}, {"==", Equal}, {"=", Assign}, {"+", Plus},
    {"-", Minus}, {"*", Times}, {"/", Divide}, {"^", Power}, {"\\", LeftDivide}, {":", Colon}, {"[", LeftBracket},
    {"]", RightBracket}, {"{", LeftBrace}, {"}", RightBrace}, {"'", Transpose}, {".*", DotTimes}, {"./", DotDivide},
    {".^", DotPower}, {".\\", DotLeftDivide}, {".'", DotTranspose}, {".", Dot}, {"~=", NotEqual}, {"~", Not},
    {"<=", LessEqual}, {"<", Less}, {">=", GreaterEqual}, {">", Greater}, {"&&", AndAnd}, {"&", And}, {"||", OrOr},
    {"|", Or}, {"?", Question}, {"@", At},
};
// clang-format on

constexpr bool is_blank(char c) { return c == ' ' || c == '\t'; }
constexpr bool is_line_break(char c) { return c == '\n' || c == '\r'; }
constexpr bool is_name(char c) { return is_letter(c) || is_digit(c) || c == '_'; }

// The first match wins, hence the order of the table. A character that begins no spelling becomes
// an `Error` of its own.
MatlabTokenType take_operator(SourceCursor& cursor) {
  const char character = cursor.peek();
  for (const auto& [text, kind] : operators)
    if (text[0] == character && cursor.starts_with(text)) return cursor.advance(text.size()), kind;
  return cursor.advance_char(), Error;
}

// They nest.
MatlabTokenType take_block_comment(SourceCursor& cursor) {
  // The caller stands on `%{`, so the first pass makes this 1. `%{ a %{ b %} c %}` goes 1, 2, 1,
  // 0; if the text ends sooner, it stays above 0.
  size_t depth = 0;
  do {
    const bool opens = cursor.starts_with("%{"), closes = cursor.starts_with("%}");
    depth = depth + opens - closes;
    cursor.advance(opens || closes ? 2 : 1);
  } while (depth > 0 && !cursor.at_end());
  return depth == 0 ? BlockComment : Error;
}

// A doubled quote doesn't close the text.
MatlabTokenType take_text(SourceCursor& cursor) {
  const char quote = cursor.peek();
  // Each pass takes one quoted stretch. 'it''s' needs two: the quote directly behind the first
  // stretch starts the second.
  while (cursor.peek() == quote) {
    cursor.advance(1);
    cursor.skip_while([quote](char c) { return c != quote; });
    if (cursor.at_end()) return Error;
    cursor.advance(1);
  }
  return quote == '"' ? String : Character;
}

MatlabTokenType lex_number(SourceCursor& cursor) {
  cursor.skip_while(is_digit);
  // In 2.*x the point belongs to the operator.
  if (cursor.peek() == '.' && !std::string_view("*/\\^'").contains(cursor.peek(1))) {
    cursor.advance(1);
    cursor.skip_while(is_digit);
  }
  if (to_lower(cursor.peek()) == 'e') {
    cursor.advance(cursor.peek(1) == '+' || cursor.peek(1) == '-' ? 2 : 1);
    cursor.skip_while(is_digit);
  }
  if (cursor.peek() == 'i' || cursor.peek() == 'j') cursor.advance(1);
  return Number;
}

MatlabTokenType name_kind(std::string_view name) {
  static constexpr Spelling keywords[] = {
#define X(word) {#word, word},
      MATLAB_KEYWORDS(X)
#undef X
  };
  // The macro spells keywords with a capital, so just the first letter is lowered: `elseif`
  // matches Elseif, while `ELSEIF` stays an Identifier.
  for (const auto& [word, kind] : keywords)
    if (word.size() == name.size() && to_lower(word[0]) == name[0] && word.substr(1) == name.substr(1)) return kind;
  return Identifier;
}

class MatlabLexer {
 public:
  explicit MatlabLexer(const vek_core::SourceText& source) : text_(source.text), cursor_(source) {}

  bool at_end() const { return cursor_.at_end(); }
  Token next();

 private:
  // `Parameters` are parentheses directly behind `@`; a body follows them, so closing them
  // completes no operand. `Elements` are [] and {}, where blanks and line breaks can part
  // elements.
  enum class Bracket : uint8_t { Parentheses, Parameters, Elements };
  // What the last token that isn't trivia was.
  enum class Last : uint8_t {
    Operand,   // a quote transposes it
    Operator,  // its operand is still to come
    Handle,    // such an operator too: @
    Other,
  };

  MatlabTokenType take_token();
  Last follow(MatlabTokenType kind);

  bool among_elements() const { return !open_.empty() && open_.back() == Bracket::Elements; }
  // The innermost bracket decides: inside the call in `[f(a, b)]` a line break parts nothing.
  bool line_breaks_count() const { return open_.empty() || among_elements(); }
  // [a -b], [a (b)], [a 'b']
  bool begins_element() const {
    if (!after_blank_ || !among_elements()) return false;
    const char character = cursor_.peek();
    if (character == '+' || character == '-') return !is_blank(cursor_.peek(1));
    return character == '(' || character == '\'';
  }

  std::string_view text_;
  SourceCursor cursor_;
  std::vector<Bracket> open_;
  Last last_ = Last::Other;
  bool after_blank_ = false, after_line_break_ = false;  // since that token
};

Token MatlabLexer::next() {
  const size_t start = cursor_.position();
  // Must come before `take_token`, which moves the cursor that `begins_element` looks at, and
  // before `follow`, which may change the innermost bracket.
  const bool begins_line = (after_line_break_ && line_breaks_count()) || begins_element();
  const MatlabTokenType kind = take_token();
  // Trivia leaves `last_` alone, so outside brackets the quote in `a '` still transposes. Comments
  // count as blanks here.
  if (MatlabLanguage::is_trivia(kind)) {
    (kind == Newline ? after_line_break_ : after_blank_) = true;
    return {start, cursor_.position(), kind};
  }
  after_blank_ = after_line_break_ = false;
  last_ = follow(kind);
  return {start, cursor_.position(), kind, begins_line};
}

MatlabTokenType MatlabLexer::take_token() {
  const size_t start = cursor_.position();
  const char character = cursor_.peek();
  if (is_blank(character)) return cursor_.skip_while(is_blank), Whitespace;
  if (is_line_break(character)) {
    cursor_.advance(cursor_.starts_with("\r\n") ? 2 : 1);
    // Behind `x =` a break is an `Error`. That isn't trivia, so `follow` resets `last_` to
    // `Other`, and a second break is a plain `Newline`.
    return (last_ == Last::Operator || last_ == Last::Handle) && line_breaks_count() ? Error : Newline;
  }
  if (character == '%') {
    if (cursor_.peek(1) == '{') return take_block_comment(cursor_);
    return cursor_.skip_while([](char c) { return !is_line_break(c); }), Comment;
  }
  if (character == '"' || (character == '\'' && (last_ != Last::Operand || after_line_break_ || begins_element()))) {
    return take_text(cursor_);
  }
  // Numbers are tried before names because `is_name` accepts digits too; the other way round, `2x`
  // would be one Identifier.
  if (is_digit(character) || (character == '.' && is_digit(cursor_.peek(1)))) return lex_number(cursor_);
  if (is_name(character)) {
    cursor_.skip_while(is_name);
    return name_kind(text_.substr(start, cursor_.position() - start));
  }
  return take_operator(cursor_);
}

// Opens and closes brackets, and tells what the token is to the next one.
MatlabLexer::Last MatlabLexer::follow(MatlabTokenType kind) {
  switch (kind) {
    case LeftParen:
      open_.push_back(last_ == Last::Handle ? Bracket::Parameters : Bracket::Parentheses);
      return Last::Other;
    case LeftBracket:
    case LeftBrace:
      open_.push_back(Bracket::Elements);
      return Last::Other;
    case RightParen:
    case RightBracket:
    case RightBrace: {
      if (open_.empty()) return Last::Operand;
      // The body of `@(x) 'a'` is still to come, so the quote opens a text. Behind `f(x)` it
      // transposes.
      const bool body_follows = open_.back() == Bracket::Parameters;
      open_.pop_back();
      return body_follows ? Last::Operator : Last::Operand;
    }
    case Identifier:
    case Number:
    case Transpose:
    case DotTranspose:
      return Last::Operand;
    case At:
      return Last::Handle;
    default:
      // Relies on the order of the enum: a kind inserted between `Plus` and `Assign` counts as an
      // operator here. Keywords and texts give `Other`, so a single quote behind them opens a
      // text.
      return (kind >= Plus && kind <= Assign) || kind == Colon || kind == Dot ? Last::Operator : Last::Other;
  }
}

}  // namespace

Tokens lex(const vek_core::SourceText& source) {
  Tokens tokens;
  for (MatlabLexer lexer(source); !lexer.at_end();) tokens.push_back(lexer.next());
  tokens.emplace_back(source.text.size(), source.text.size(), Eof);
  return tokens;
}

}  // namespace vek_matlab
