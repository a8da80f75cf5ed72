/*
 * Turns the lossless syntax tree into typed statements and expressions in an arena, in one
 * recursive walk. Nodes don't know their place, so `offset_` is carried along and moves only as
 * tokens are passed; each token has to be passed once and in order, or later spans and slices of
 * the text are wrong. Finished parts wait on vectors shared by all levels, and each level takes
 * off what lies above the size it found. A failure goes up through every level as `Refused`, and
 * the root decides what becomes of it.
 */
#include "vek-matlab/src/ast/builder.hpp"

#include <cassert>
#include <string>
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
  // A body stops at a keyword it doesn't know, and at the top level none may be left.
  if (const auto statements = build_body(children)) return assert(children.empty()), *statements;
  if (error_) return std::unexpected(*error_);
  // Refused with no error noted means that the text was nested too deeply. The whole of it becomes
  // one `Error` statement, and `assign` drops the statements still waiting from the abandoned
  // walk.
  statements_.assign(1, arena_.make(Statement{{0, root.text_length}, Error()}));
  return take_from(statements_, 0);
}

// `Refused` carries nothing, so the results of the recursion stay small; the error itself waits in
// `error_` for the root.
[[gnu::noinline]] std::unexpected<MatlabBuilder::Refused> MatlabBuilder::refuse(const char* message, uint32_t offset) {
  error_ = vek_core::VekError(vek_core::VekErrorKind::SyntaxError,
                              {std::string(message), uint64_t{offset}, source_.source_id});
  return std::unexpected(Refused());
}

// Parentheses are a level here and none in a form, and each level of a printed form may have a pair.
bool MatlabBuilder::too_deep() const { return depth_ > 2 * max_form_levels || StackGuard::low(); }

template <class T>
std::span<const T> MatlabBuilder::take_from(std::vector<T>& waiting, size_t first) {
  // Entries below `first` belong to outer levels that are still collecting, so they have to stay.
  const std::span<const T> taken = arena_.copy(std::span<const T>(waiting).subspan(first));
  waiting.resize(first);
  return taken;
}

// The front has to be a token. For a node this would skip its whole text without building it.
void MatlabBuilder::pass_token(Children& children) {
  const Kind kind = children.front().token;
  // Stays true over trivia behind the newline and is cleared by any other token, at whatever depth
  // of the tree these lie.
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
  // `exchange` hands back the old span, whose front is the node. The offset doesn't move yet: it
  // does when the caller builds the node and so passes its tokens.
  return std::exchange(children, children.subspan(1)).front().node;
}

bool MatlabBuilder::take_keyword(Children& children, Kind keyword) {
  // Separators before the keyword are passed even if it turns out to be another one. A node in
  // front means that no keyword is next.
  if (pass_while(children, is_between_statements) || children.empty() || children.front().token != keyword)
    return false;
  return pass_token(children), true;
}

auto MatlabBuilder::build_expr(const Node& node) -> Built<const Expression*> {
  // No error is noted here, which is how the root tells too deep a nesting from a malformed text.
  if (too_deep()) return std::unexpected(Refused());
  const uint32_t start = offset_;
  if (node.kind == Element::Error) return refuse("Unexpected MATLAB expression kind: Error", start);
  const bool has_rows = node.kind == Element::Array || node.kind == Element::CellArray;
  // Rows and operands wait in different vectors, so the mark has to come from the one that
  // `compose` will take from.
  const size_t first = has_rows ? rows_.size() : expressions_.size();
  ++depth_;
  TRY(has_rows ? build_rows(node) : build_operands(node));
  --depth_;
  return compose(node, start, first);
}

// What its nodes give, arguments included, waits in `expressions_`.
auto MatlabBuilder::build_operands(const Node& node) -> Built<void> {
  const uint32_t start = offset_;
  Children children = node.children;
  while (const Node* child = next_node(children)) {
    if (child->kind == Element::Arguments) {
      // Flattened into the same list: `f(a, b)` leaves `f`, `a` and `b` waiting, and `compose`
      // separates the first from the rest.
      TRY(build_operands(*child));
    } else if (node.kind == Element::MemberAccess && children.empty() && child->kind == Element::Error) {
      // Has to be caught before `build_expr`, which would refuse the same `Error` with a more
      // general message. The empty `children` tell that this is the last child, the field.
      return refuse("Member missing field", start);
    } else {
      expressions_.push_back(TRY(build_expr(*child)));
    }
  }
  return {};
}

// They wait in `rows_`. A row ends where an element follows it behind a semicolon or a line break.
auto MatlabBuilder::build_rows(const Node& node) -> Built<void> {
  const size_t first = expressions_.size();
  Children children = node.children;
  while (true) {
    // False also at the end of the children, but then there is no element and the row is closed
    // anyway.
    const bool after_semicolon = !pass_while(children, is_not_semicolon);
    const Node* element = next_node(children);
    if (!element || ((after_semicolon || after_line_break_) && expressions_.size() > first)) {
      // For `[1 2; 3]` the element 3 closes the row 1 2, and the end closes the row 3. Repeated or
      // trailing semicolons add no row, since one closes only before an element or at the end.
      // `[]` gives a single empty row.
      rows_.push_back(take_from(expressions_, first));
    }
    if (!element) return {};
    expressions_.push_back(TRY(build_expr(*element)));
  }
}

// The expression of a node whose rows or operands wait from `first` on. The parser leaves a node wherever one is
// needed, if only an `Error`, so none is missing here. Kept out of the recursion's frames.
[[gnu::noinline]] const Expression* MatlabBuilder::compose(const Node& node, uint32_t start, size_t first) {
  const Span span{start, start + node.text_length};
  if (node.kind == Element::Array) return arena_.make(Expression{span, Array{take_from(rows_, first)}});
  if (node.kind == Element::CellArray) return arena_.make(Expression{span, CellArray{take_from(rows_, first)}});

  // A view into the waiting vector, so forms that keep a list copy it into the arena first.
  const Expressions operands = Expressions(expressions_).subspan(first);
  // The first child alone, since the node's length can take in white space behind the token.
  const std::string_view first_token = source_.text.substr(start, node.children[0].text_length);
  const auto made = [&](auto form) {
    // The form was made from the operands before this call, so they can be dropped now.
    expressions_.resize(first);
    return arena_.make(Expression{span, form});
  };
  switch (node.kind) {
    case Element::Symbol:
      return made(Symbol{first_token});
    case Element::Literal:
      return made(Literal{first_token});
    case Element::Expression:
      return made(Grouped{operands[0]});
    case Element::Call:
      return made(Call{operands[0], arena_.copy(operands.subspan(1))});
    case Element::MemberAccess:
      // `std::get` throws for any other form, so the field has to be a symbol.
      return made(Member{operands[0], std::get<Symbol>(operands[1]->form).name});
    case Element::BinaryExpr:
      // Counts on the operator being the second child, with no white space as a child of its own
      // before it.
      return made(Binary{node.children[1].token, operands[0], operands[1]});
    case Element::PrefixExpr:
      return made(Prefix{node.children[0].token, operands[0]});
    case Element::PostfixExpr:
      return made(Postfix{node.children[1].token, operands[0]});
    case Element::AnonymousFunction:
      // For `@(x, y) x + y` the operands are `x`, `y` and the sum: the last is the body, those
      // before it the parameters.
      return made(AnonymousFunction{arena_.copy(operands.first(operands.size() - 1)), operands.back()});
    default:
      assert(node.kind == Element::FunctionHandle);
      return made(FunctionHandle{operands[0]});
  }
}

auto MatlabBuilder::build_next(Children& children) -> Built<const Expression*> {
  // There has to be a node left, since the pointer isn't checked.
  return build_expr(*next_node(children));
}

auto MatlabBuilder::build_value(Children& children) -> Built<const Expression*> {
  // Null if the statement has no value, as in a bare `return`.
  return pass_while(children, is_any) ? build_next(children) : nullptr;
}

auto MatlabBuilder::build_words(Children& children) -> Built<Expressions> {
  const size_t first = expressions_.size();
  while (const Node* node = next_node(children)) expressions_.push_back(TRY(build_expr(*node)));
  return take_from(expressions_, first);
}

// Kept out of the recursion's frames, since a statement is as large as its largest form.
template <class Form>
[[gnu::noinline]] static const Statement* make_statement(vek_core::SyntaxArena& arena, Span span, const Form& form) {
  return arena.make(Statement{span, form});
}

// The statement of what `build` makes of a node's children. A frame for each kind keeps the recursion's frames small.
template <class Form, auto build>
[[gnu::noinline]] auto MatlabBuilder::build_as(const Node& node) -> Built<const Statement*> {
  // Taken before `build` runs, since that moves the offset.
  const Span span{offset_, offset_ + node.text_length};
  Children children = node.children;
  const Form form{TRY((this->*build)(children))};
  // What `build` left, such as a closing keyword, still has to be passed, so that the offset
  // arrives at the end of the node.
  pass_while(children, is_any);
  return make_statement(arena_, span, form);
}

auto MatlabBuilder::build_stmt(const Node& node) -> Built<const Statement*> {
  // Each case pairs a form with the method that reads its parts. Loops and functions share one
  // method, as all of them are a node followed by a body.
  switch (node.kind) {
    case Element::IfStmt:
      return build_as<If, &MatlabBuilder::build_if>(node);
    case Element::WhileStmt:
      return build_as<While, &MatlabBuilder::build_clause>(node);
    case Element::ForStmt:
      return build_as<For, &MatlabBuilder::build_clause>(node);
    case Element::ParforStmt:
      return build_as<Parfor, &MatlabBuilder::build_clause>(node);
    case Element::FunctionStmt:
      return build_as<Function, &MatlabBuilder::build_clause>(node);
    case Element::SpmdStmt:
      return build_as<Spmd, &MatlabBuilder::build_block>(node);
    case Element::SwitchStmt:
      return build_as<Switch, &MatlabBuilder::build_switch>(node);
    case Element::TryStmt:
      return build_as<Try, &MatlabBuilder::build_try>(node);
    case Element::CommandStmt:
      return build_as<Command, &MatlabBuilder::build_words>(node);
    case Element::GlobalStmt:
      return build_as<Global, &MatlabBuilder::build_words>(node);
    case Element::PersistentStmt:
      return build_as<Persistent, &MatlabBuilder::build_words>(node);
    case Element::ReturnStmt:
      return build_as<Return, &MatlabBuilder::build_value>(node);
    default:
      return build_plain_stmt(node);
  }
}

// An expression, or an `Error`. A text that is never closed is a malformed expression, wherever it stands.
[[gnu::noinline]] auto MatlabBuilder::build_plain_stmt(const Node& node) -> Built<const Statement*> {
  const Span span{offset_, offset_ + node.text_length};
  const std::string_view text = source_.text.substr(offset_, node.text_length);
  // `build_expr` refuses every `Error`, so an unclosed text fails the whole build, while any other
  // `Error` becomes a statement and the walk goes on.
  if (node.kind != Element::Error || text.starts_with('\'') || text.starts_with('"')) {
    return arena_.make(Statement{span, TRY(build_expr(node))});
  }
  Children children = node.children;
  pass_while(children, is_any);
  return arena_.make(Statement{span, Error()});
}

// Up to the next keyword.
auto MatlabBuilder::build_body(Children& children) -> Built<Statements> {
  if (too_deep()) return std::unexpected(Refused());
  ++depth_;
  const size_t first = statements_.size();
  while (pass_while(children, is_between_statements)) statements_.push_back(TRY(build_stmt(*next_node(children))));
  --depth_;
  // The keyword that ended the loop is still in front of `children`, for the caller to take or
  // leave.
  return take_from(statements_, first);
}

// A keyword, and the body behind it.
auto MatlabBuilder::build_block(Children& children) -> Built<Statements> {
  // The keyword has to be the very first child.
  pass_token(children);
  return build_body(children);
}

auto MatlabBuilder::build_clause(Children& children) -> Built<Clause> {
  // Braces evaluate from left to right, so the node is read before the body. `build_next` also
  // passes the keyword in front of it, if that is still there.
  return Clause{TRY(build_next(children)), TRY(build_body(children))};
}

// For as long as they begin with this keyword, or with `if`.
auto MatlabBuilder::build_clauses(Children& children, Kind keyword) -> Built<Clauses> {
  const size_t first = clauses_.size();
  // The body of each clause stops at the next keyword, which is tested here again.
  while (take_keyword(children, Kind::If) || take_keyword(children, keyword)) {
    clauses_.push_back(TRY(build_clause(children)));
  }
  return take_from(clauses_, first);
}

auto MatlabBuilder::build_if(Children& children) -> Built<If> {
  // `if a, x, elseif b, y, else, z, end` gives the clauses a with x and b with y. `else` belongs
  // to neither keyword and ends the list.
  const Clauses clauses = TRY(build_clauses(children, Kind::Elseif));
  // The result doesn't matter: without an `else` the body below stops at once and is empty.
  take_keyword(children, Kind::Else);
  return If{clauses, TRY(build_body(children))};
}

auto MatlabBuilder::build_switch(Children& children) -> Built<Switch> {
  // Passes `switch` on its way to the node.
  const Expression* discriminant = TRY(build_next(children));
  const Clauses cases = TRY(build_clauses(children, Kind::Case));
  take_keyword(children, Kind::Otherwise);
  return Switch{discriminant, cases, TRY(build_body(children))};
}

auto MatlabBuilder::build_try(Children& children) -> Built<Try> {
  const Statements body = TRY(build_block(children));
  take_keyword(children, Kind::Catch);
  // Only trivia may lie between `catch` and its variable, and no line break: in `catch err` it is
  // the variable, but on the next line `err` is the first statement of the body.
  const bool follows = pass_while(children, MatlabLanguage::is_trivia) && !after_line_break_;
  const bool is_variable = follows && children.front().node->kind == Element::Symbol &&
                           children.front().node->children.front().token == Kind::Identifier;
  // If it isn't a variable, the node hasn't been taken and `build_body` reads it as a statement.
  const Expression* variable = is_variable ? TRY(build_next(children)) : nullptr;
  return Try{body, variable, TRY(build_body(children))};
}

}  // namespace vek_matlab
