// The kinds of tokens and of syntax nodes in Wolfram-language text.
#pragma once

#include <cstdint>
#include <string_view>

#include "vek-core/src/token.hpp"

namespace vek_wolfram {

// clang-format off
// Names that have a kind of their own.
#define WOLFRAM_KEYWORDS(X) \
  X(If) X(Then) X(Else) X(While) X(For) X(Do) X(Function) X(Module) X(Block) X(With) X(Table) X(Map) X(Apply) \
  X(Select) X(Cases) X(Rule) X(RuleDelayed) X(Set) X(SetDelayed) X(Unset) X(Clear) X(ClearAll) X(Return) \
  X(Break) X(Continue) X(True) X(False) X(Null) X(Export) X(Import)

// Some kinds are shared: `==` and `===`, `!=` and `=!=`, `!` and `!!`, `:=` and the word SetDelayed. Their length
// tells them apart.
#define WOLFRAM_TOKEN_TYPES(X) \
  X(Root) X(Whitespace) X(Newline) X(Identifier) X(Integer) X(Real) X(String) WOLFRAM_KEYWORDS(X) \
  X(Plus) X(Minus) X(Times) X(Divide) X(Power) X(Equal) X(NotEqual) X(Less) X(Greater) X(LessEqual) \
  X(GreaterEqual) X(And) X(Or) X(Not) X(At) X(SlashSlash) X(MapOperator) X(ApplyOperator) X(ApplyLevelOperator) \
  X(MapAllOperator) X(Ampersand) X(AtStar) X(StarSlash) X(StringJoin) X(RuleDelayedOp) X(Assign) X(AddTo) \
  X(SubtractFrom) X(TimesBy) X(DivideBy) X(LeftParen) X(RightParen) X(LeftBracket) X(RightBracket) X(LeftBrace) \
  X(RightBrace) X(Comma) X(Semicolon) X(Colon) X(MessageName) X(Dot) X(Arrow) X(DoubleArrow) X(Question) \
  X(DoubleQuestion) X(Underscore) X(DoubleUnderscore) X(TripleUnderscore) X(Slot) X(SlotSequence) X(Factorial) \
  X(Prime) X(Comment) X(Text) X(Error) X(Eof)

// `Expression` stands in parentheses; `Error` holds a token that can't begin an expression, or nothing at all.
#define WOLFRAM_ELEMENT_TYPES(X) \
  X(Root) X(Expression) X(Call) X(Arguments) X(List) X(Symbol) X(Literal) X(BinaryExpr) X(PrefixExpr) \
  X(PostfixExpr) X(Part) X(Blank) X(Pattern) X(Error)
// clang-format on

enum class WolframTokenType : uint8_t {
#define X(kind) kind,
  WOLFRAM_TOKEN_TYPES(X)
#undef X
};

enum class WolframElementType : uint8_t {
#define X(kind) kind,
  WOLFRAM_ELEMENT_TYPES(X)
#undef X
};

struct WolframLanguage {
  using TokenKind = WolframTokenType;
  using ElementKind = WolframElementType;

  static constexpr bool is_trivia(TokenKind kind) {
    return kind == TokenKind::Whitespace || kind == TokenKind::Newline || kind == TokenKind::Comment;
  }
  static std::string_view name(TokenKind kind);
  static std::string_view name(ElementKind kind);
};

using Token = vek_core::Token<WolframLanguage>;
using Tokens = vek_core::Tokens<WolframLanguage>;

}  // namespace vek_wolfram
