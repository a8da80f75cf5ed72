// The typed syntax tree. It lies in the arena of its parse and looks into the source text; nothing in it has a
// destructor.
#pragma once

#include <span>
#include <string_view>
#include <variant>

#include "vek-wolfram/src/language.hpp"

namespace vek_wolfram {

struct Expression;
using Expressions = std::span<const Expression* const>;

// An operator's kind, and its text since some share a kind. A product without an operator is `Times` without text.
struct OperatorToken {
  WolframTokenType kind{};
  std::string_view text;
};

struct Symbol {
  std::string_view name;  // slots included: "#2"
};
struct Literal {
  WolframTokenType kind;
  std::string_view text;  // its token
};
struct List {
  Expressions elements;
};
struct Call {
  const Expression* head;
  Expressions arguments;
};
struct Part {
  const Expression* expression;
  Expressions indices;
};
struct Binary {
  const Expression *left, *right;  // `right` is null only for ===, =!= and ;
  OperatorToken operator_;
};
struct Prefix {
  OperatorToken operator_;
  const Expression* operand;
};
struct Postfix {
  const Expression* operand;
  OperatorToken operator_;
};
struct Blank {
  WolframTokenType kind;
  std::string_view head;  // may be empty
};
struct Pattern {
  const Expression* name;
  Blank blank;
};
struct Grouped {
  const Expression* inner;
};
struct Error {
  WolframTokenType token;  // `Eof` where an expression is missing
};

struct Expression {
  // What it was built from, with the white space and the comments behind it.
  std::string_view text;
  std::variant<Symbol, Literal, List, Call, Part, Binary, Prefix, Postfix, Blank, Pattern, Grouped, Error> form;
};

}  // namespace vek_wolfram
