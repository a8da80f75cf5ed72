// The statements of the typed syntax tree. They lie where its expressions do.
#pragma once

#include <span>
#include <variant>

#include "vek-matlab/src/ast/expression_nodes.hpp"

namespace vek_matlab {

struct Statement;
using Statements = std::span<const Statement* const>;

// What follows a keyword: a condition, a case's value or a header, and the statements under it.
struct Clause {
  const Expression* header = nullptr;
  Statements body;
};
using Clauses = std::span<const Clause>;

struct If {
  Clauses clauses;  // of `if`, then of each `elseif`
  Statements else_body;
};
struct While : Clause {};
struct For : Clause {};
struct Parfor : Clause {};
struct Spmd {
  Statements body;
};
struct Switch {
  const Expression* discriminant;
  Clauses cases;
  Statements otherwise_body;
};
struct Try {
  Statements body;
  const Expression* catch_variable;  // a symbol, or null
  Statements catch_body;
};
struct Command {
  Expressions words;  // its name, then symbols and literals
};
struct Global {
  Expressions names;
};
struct Persistent {
  Expressions names;
};
struct Function : Clause {};
struct Return {
  const Expression* value;  // or null
};
// A token that begins no statement, the place of a missing `end`, or text that is nested too deep.
struct Error {};

struct Statement {
  Span span;  // with the white space and the comments behind it
  std::variant<const Expression*, If, While, For, Parfor, Spmd, Switch, Try, Command, Global, Persistent, Function,
               Return, Error>
      form;
};

}  // namespace vek_matlab
