// The expressions of the typed syntax tree. It lies in the arena of its parse and looks into the source text; nothing
// in it has a destructor.
#pragma once

#include <cstdint>
#include <span>
#include <string_view>
#include <variant>

#include "vek-matlab/src/language.hpp"

namespace vek_matlab {

// Byte offsets into the source text.
struct Span {
  uint32_t start = 0, end = 0;
};

struct Expression;
using Expressions = std::span<const Expression* const>;
using Rows = std::span<const Expressions>;  // at least one

struct Symbol {
  std::string_view name;  // also "end" and ":"
};
struct Literal {
  std::string_view value;  // the token, with its quotes
};
struct Array {
  Rows rows;
};
struct CellArray {
  Rows rows;
};
struct Call {
  const Expression* head;
  Expressions arguments;
};
struct Member {
  const Expression* object;
  std::string_view field;
};
struct Binary {
  MatlabTokenType operator_;  // also of assignments and ranges
  const Expression *lhs, *rhs;
};
struct Prefix {
  MatlabTokenType operator_;
  const Expression* operand;
};
struct Postfix {
  MatlabTokenType operator_;
  const Expression* operand;
};
struct Grouped {
  const Expression* expression;
};
struct AnonymousFunction {
  Expressions parameters;
  const Expression* body;
};
struct FunctionHandle {
  const Expression* target;
};

struct Expression {
  Span span;  // with the white space and the comments behind it
  std::variant<Symbol, Literal, Array, CellArray, Call, Member, Binary, Prefix, Postfix, Grouped, AnonymousFunction,
               FunctionHandle>
      form;
};

}  // namespace vek_matlab
