// The kinds of tokens and of syntax nodes in MATLAB text.
#pragma once

#include <cstdint>
#include <string_view>

#include "vek-core/src/token.hpp"

namespace vek_matlab {

// clang-format off
// Typed in lower case.
#define MATLAB_KEYWORDS(X) \
  X(Function) X(End) X(If) X(Else) X(Elseif) X(While) X(For) X(Parfor) X(Spmd) X(Break) X(Continue) X(Return) \
  X(Switch) X(Case) X(Otherwise) X(Try) X(Catch) X(Global) X(Persistent) X(Classdef) X(Properties) X(Methods) X(Events)

// `String` stands in double quotes, `Character` in single ones. `Operator`, `Delimiter` and `Script` to `Statement` only
// hold their numbers.
#define MATLAB_TOKEN_TYPES(X) \
  X(Whitespace) X(Newline) X(Comment) X(BlockComment) X(Identifier) X(Number) X(String) X(Character) \
  MATLAB_KEYWORDS(X) \
  X(Plus) X(Minus) X(Times) X(Divide) X(Power) X(LeftDivide) X(DotTimes) X(DotDivide) X(DotPower) X(DotLeftDivide) \
  X(Equal) X(NotEqual) X(Less) X(Greater) X(LessEqual) X(GreaterEqual) X(And) X(Or) X(Not) X(AndAnd) X(OrOr) X(Assign) \
  X(LeftParen) X(RightParen) X(LeftBracket) X(RightBracket) X(LeftBrace) X(RightBrace) X(Semicolon) X(Comma) X(Dot) \
  X(Colon) X(Question) X(At) X(Transpose) X(DotTranspose) X(Operator) X(Delimiter) X(Error) X(Script) X(FunctionDef) \
  X(ClassDef) X(Block) X(Expression) X(Statement) X(Eof)

// `Expression` stands in parentheses. `Error` holds a token that fits nowhere, or nothing where something is missing.
#define MATLAB_ELEMENT_TYPES(X) \
  X(Root) X(Expression) X(Symbol) X(Literal) X(Call) X(Arguments) X(Array) X(CellArray) X(MemberAccess) X(BinaryExpr) \
  X(PrefixExpr) X(PostfixExpr) X(IfStmt) X(WhileStmt) X(ForStmt) X(ParforStmt) X(SpmdStmt) X(SwitchStmt) X(TryStmt) \
  X(CommandStmt) X(GlobalStmt) X(PersistentStmt) X(FunctionStmt) X(ReturnStmt) X(AnonymousFunction) X(FunctionHandle) \
  X(Error)
// clang-format on

enum class MatlabTokenType : uint8_t {
#define X(kind) kind,
  MATLAB_TOKEN_TYPES(X)
#undef X
};

enum class MatlabElementType : uint8_t {
#define X(kind) kind,
  MATLAB_ELEMENT_TYPES(X)
#undef X
};

struct MatlabLanguage {
  using TokenKind = MatlabTokenType;
  using ElementKind = MatlabElementType;

  static constexpr bool is_trivia(TokenKind kind) { return kind <= TokenKind::BlockComment; }
  static std::string_view name(TokenKind kind);
  static std::string_view name(ElementKind kind);
};

using Token = vek_core::Token<MatlabLanguage>;
using Tokens = vek_core::Tokens<MatlabLanguage>;

// How tightly the operators bind: the larger, the tighter. Only assignments group to the right.
struct BindingPower {
  static constexpr uint8_t assignment = 20;
  static constexpr uint8_t or_or = 40;
  static constexpr uint8_t and_and = 50;
  static constexpr uint8_t elementwise_or = 52;
  static constexpr uint8_t elementwise_and = 55;
  static constexpr uint8_t comparison = 60;
  static constexpr uint8_t range = 70;
  static constexpr uint8_t sum = 80;
  static constexpr uint8_t product = 90;
  static constexpr uint8_t prefix = 110;
  static constexpr uint8_t power = 120;  // and the transposes
};

}  // namespace vek_matlab
