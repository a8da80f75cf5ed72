#include "vek-matlab/src/ast/builder.hpp"

#include <cassert>
#include <utility>

#include "base/src/stack_guard.hpp"
#include "base/src/try.hpp"

namespace vek_matlab {
namespace {

using Element = MatlabElementType;
using Kind = MatlabTokenType;

bool is_any(Kind) { return true; }
bool is_not_semicolon(Kind kind) { return kind != Kind::Semicolon; }
bool is_between_statements(Kind kind) {
  return MatlabLanguage::is_trivia(kind) || kind == Kind::Semicolon || kind == Kind::Comma;
}

}  // namespace

std::expected<Statements, vek_core::VekError> MatlabBuilder::build_root(const Node& root) {
  Children children = root.children;
  if (const auto statements = build_body(children)) return assert(children.empty()), *statements;
  if (error_) return std::unexpected(*error_);
  statements_.assign(1, arena_.make(Statement{{0, root.text_length}, Error()}));
  return take_from(statements_, 0);
}

std::unexpected<MatlabBuilder::Refused> MatlabBuilder::refuse(std::string message, uint32_t offset) {
  error_ = vek_core::VekError(vek_core::VekErrorKind::SyntaxError,
                              {std::move(message), uint64_t{offset}, source_.source_id});
  return std::unexpected(Refused());
}

// Parentheses are a level here and none in a form, and each level of a printed form may have a pair.
bool MatlabBuilder::too_deep() const { return depth_ > 2 * max_form_levels || StackGuard::low(); }

template <class T>
std::span<const T> MatlabBuilder::take_from(std::vector<T>& waiting, size_t first) {
  const std::span<const T> taken = arena_.copy(std::span<const T>(waiting).subspan(first));
  waiting.resize(first);
  return taken;
}

void MatlabBuilder::pass_token(Children& children) {
  const Kind kind = children.front().token;
  after_line_break_ = kind == Kind::Newline || (after_line_break_ && MatlabLanguage::is_trivia(kind));
  offset_ += children.front().text_length;
  children = children.subspan(1);
}

// Passes over such tokens, and tells whether a node is next.
bool MatlabBuilder::pass_while(Children& children, bool (*passes)(Kind)) {
  while (!children.empty() && !children.front().node && passes(children.front().token)) pass_token(children);
  return !children.empty() && children.front().node;
}

// Passes over all tokens before it. The caller has to build it.
const MatlabBuilder::Node* MatlabBuilder::next_node(Children& children) {
  if (!pass_while(children, is_any)) return nullptr;
  return std::exchange(children, children.subspan(1)).front().node;
}

bool MatlabBuilder::take_keyword(Children& children, Kind keyword) {
  if (pass_while(children, is_between_statements) || children.empty() || children.front().token != keyword)
    return false;
  return pass_token(children), true;
}

auto MatlabBuilder::build_expr(const Node& node) -> Built<const Expression*> {
  if (too_deep()) return std::unexpected(Refused());
  ++depth_;
  const auto expression = build_compound(node);
  --depth_;
  return expression;
}

// The parser leaves a node wherever one is needed, if only an `Error`.
auto MatlabBuilder::build_operand(Children& children) -> Built<const Expression*> {
  const Node* node = next_node(children);
  assert(node);
  return build_expr(*node);
}

auto MatlabBuilder::build_compound(const Node& node) -> Built<const Expression*> {
  const uint32_t start = offset_;
  Children children = node.children;
  const auto token_text = [this](Children tokens) { return source_.text.substr(offset_, tokens.front().text_length); };
  Expression made{{start, start + node.text_length}, {}};
  switch (node.kind) {
    case Element::Symbol:
      made.form = Symbol{token_text(children)};
      break;
    case Element::Literal:
      made.form = Literal{token_text(children)};
      break;
    case Element::Expression:
      made.form = Grouped{TRY(build_operand(children))};
      break;
    case Element::Array:
      made.form = Array{TRY(build_rows(children))};
      break;
    case Element::CellArray:
      made.form = CellArray{TRY(build_rows(children))};
      break;
    case Element::Call:
      made.form = Call{TRY(build_operand(children)), TRY(build_arguments(children))};
      break;
    case Element::MemberAccess: {
      const Expression* object = TRY(build_operand(children));
      const Node* field = next_node(children);
      if (field->kind != Element::Symbol) return refuse("Member missing field", start);
      children = field->children;
      made.form = Member{object, token_text(children)};
      break;
    }
    case Element::BinaryExpr:
      made.form = Binary{children[1].token, TRY(build_operand(children)), TRY(build_operand(children))};
      break;
    case Element::PrefixExpr:
      made.form = Prefix{children[0].token, TRY(build_operand(children))};
      break;
    case Element::PostfixExpr:
      made.form = Postfix{children[1].token, TRY(build_operand(children))};
      break;
    case Element::AnonymousFunction:
      made.form = AnonymousFunction{TRY(build_arguments(children)), TRY(build_operand(children))};
      break;
    case Element::FunctionHandle:
      made.form = FunctionHandle{TRY(build_operand(children))};
      break;
    default:
      return refuse(std::string("Unexpected MATLAB expression kind: ").append(MatlabLanguage::name(node.kind)), start);
  }
  // A node that is left stands for a missing parenthesis.
  TRY(build_expressions(children));
  return arena_.make(made);
}

// All nodes that are left.
auto MatlabBuilder::build_expressions(Children& children) -> Built<Expressions> {
  const size_t first = expressions_.size();
  while (const Node* node = next_node(children)) expressions_.push_back(TRY(build_expr(*node)));
  return take_from(expressions_, first);
}

auto MatlabBuilder::build_arguments(Children& children) -> Built<Expressions> {
  Children arguments = next_node(children)->children;
  return build_expressions(arguments);
}

// A row ends where an element follows it behind a semicolon or a line break.
auto MatlabBuilder::build_rows(Children& children) -> Built<Rows> {
  const size_t first_row = rows_.size(), first = expressions_.size();
  while (true) {
    const bool after_semicolon = !pass_while(children, is_not_semicolon);
    const Node* element = next_node(children);
    if (!element) break;
    if ((after_semicolon || after_line_break_) && expressions_.size() > first) {
      rows_.push_back(take_from(expressions_, first));
    }
    expressions_.push_back(TRY(build_expr(*element)));
  }
  rows_.push_back(take_from(expressions_, first));
  return take_from(rows_, first_row);
}

auto MatlabBuilder::build_stmt(const Node& node) -> Built<const Statement*> {
  Statement made{{offset_, offset_ + node.text_length}, {}};
  Children children = node.children;
  switch (node.kind) {
    case Element::IfStmt:
      made.form = TRY(build_if(children));
      break;
    case Element::WhileStmt:
      made.form = While{TRY(build_clause(children))};
      break;
    case Element::ForStmt:
      made.form = For{TRY(build_clause(children))};
      break;
    case Element::ParforStmt:
      made.form = Parfor{TRY(build_clause(children))};
      break;
    case Element::FunctionStmt:
      made.form = Function{TRY(build_clause(children))};
      break;
    case Element::SpmdStmt:
      pass_token(children);
      made.form = Spmd{TRY(build_body(children))};
      break;
    case Element::SwitchStmt:
      made.form = TRY(build_switch(children));
      break;
    case Element::TryStmt:
      made.form = TRY(build_try(children));
      break;
    case Element::CommandStmt:
      made.form = Command{TRY(build_expressions(children))};
      break;
    case Element::GlobalStmt:
      made.form = Global{TRY(build_expressions(children))};
      break;
    case Element::PersistentStmt:
      made.form = Persistent{TRY(build_expressions(children))};
      break;
    case Element::ReturnStmt:
      made.form = Return{pass_while(children, is_any) ? TRY(build_operand(children)) : nullptr};
      break;
    case Element::Error:
      // A text that is never closed is a malformed expression, wherever it stands.
      if (node.text_length == 0 || (source_.text[offset_] != '\'' && source_.text[offset_] != '"')) {
        made.form = Error();
        break;
      }
      [[fallthrough]];
    default:
      made.form = TRY(build_expr(node));
      children = {};
  }
  pass_while(children, is_any);
  return arena_.make(made);
}

// Up to the next keyword.
auto MatlabBuilder::build_body(Children& children) -> Built<Statements> {
  if (too_deep()) return std::unexpected(Refused());
  ++depth_;
  const size_t first = statements_.size();
  while (pass_while(children, is_between_statements)) statements_.push_back(TRY(build_stmt(*next_node(children))));
  --depth_;
  return take_from(statements_, first);
}

auto MatlabBuilder::build_clause(Children& children) -> Built<Clause> {
  return Clause{TRY(build_operand(children)), TRY(build_body(children))};
}

// For as long as they begin with this keyword, or with `if`.
auto MatlabBuilder::build_clauses(Children& children, Kind keyword) -> Built<Clauses> {
  const size_t first = clauses_.size();
  while (take_keyword(children, Kind::If) || take_keyword(children, keyword)) {
    clauses_.push_back(TRY(build_clause(children)));
  }
  return take_from(clauses_, first);
}

auto MatlabBuilder::build_if(Children& children) -> Built<If> {
  const Clauses clauses = TRY(build_clauses(children, Kind::Elseif));
  take_keyword(children, Kind::Else);
  return If{clauses, TRY(build_body(children))};
}

auto MatlabBuilder::build_switch(Children& children) -> Built<Switch> {
  const Expression* discriminant = TRY(build_operand(children));
  const Clauses cases = TRY(build_clauses(children, Kind::Case));
  take_keyword(children, Kind::Otherwise);
  return Switch{discriminant, cases, TRY(build_body(children))};
}

auto MatlabBuilder::build_try(Children& children) -> Built<Try> {
  pass_token(children);
  const Statements body = TRY(build_body(children));
  take_keyword(children, Kind::Catch);
  const bool follows = pass_while(children, MatlabLanguage::is_trivia) && !after_line_break_;
  const bool is_variable = follows && children.front().node->kind == Element::Symbol &&
                           children.front().node->children.front().token == Kind::Identifier;
  const Expression* variable = is_variable ? TRY(build_operand(children)) : nullptr;
  return Try{body, variable, TRY(build_body(children))};
}

}  // namespace vek_matlab
