/*
 * Builds the lossless tree from the tokens, by recursive descent for statements and with
 * vek_core::PrattParser for expressions. `parse_root` reads bodies, `parse_statement` chooses by
 * the current token, and the Pratt parser comes back to `primary` for operands and to `row` for
 * operators. A node is made by noting a checkpoint, taking tokens and then finishing the node over
 * what was added since. Wrong input doesn't stop the parse: a token that fits nowhere goes into an
 * `Error` node, and a missing one leaves an empty `Error` node.
 */
#include "vek-matlab/src/parser.hpp"

#include <algorithm>
#include <array>
#include <initializer_list>

#include "base/src/stack_guard.hpp"

namespace vek_matlab {
namespace {

using enum MatlabTokenType;
using vek_core::Gap;
using Element = MatlabElementType;
using Row = vek_core::OperatorRow<MatlabLanguage>;
using Kinds = std::initializer_list<MatlabTokenType>;

// The minimum 0 lies below every binding power in the table, the lowest being 20 for assignments.
// So `x = 1` is an ordinary expression here.
void parse_expression(ParserState& state) { vek_core::PrattParser<MatlabParser>::parse(state, 0); }

// Past the end the current token is still `Eof`.
bool at_any(const ParserState& state, Kinds kinds) { return std::ranges::count(kinds, state.current().kind) > 0; }

bool take(ParserState& state, MatlabTokenType kind) { return state.at(kind) && (state.bump(), true); }

// The current token as a node of its own.
void take_node(ParserState& state, Element element) {
  const size_t start = state.checkpoint();
  state.bump();
  state.finish_node(start, element);
}

// The checkpoint is taken at the finish, so the node is empty. No token is used up, and the caller
// goes on at the same one.
void mark_missing(ParserState& state) { state.finish_node(state.checkpoint(), Element::Error); }

void take_closing(ParserState& state, MatlabTokenType kind) {
  if (!take(state, kind)) mark_missing(state);
}

// (a, b)
void parse_call_args(ParserState& state) {
  const size_t start = state.checkpoint();
  state.bump();
  // `f()` must skip the loop: `primary` would take the `)` as an `Error`, and the closing would
  // then be missing.
  if (!state.at(RightParen)) {
    do parse_expression(state);
    while (take(state, Comma));
  }
  take_closing(state, RightParen);
  state.finish_node(start, Element::Arguments);
}

// [a b; c, d] or {a b; c, d}. The last element may have a separator behind it too.
void parse_elements(ParserState& state, MatlabTokenType closing) {
  state.bump();
  while (!state.at_end() && !state.at(closing)) {
    parse_expression(state);
    // Read before a separator is taken, as it tells what lies behind the element just parsed. In
    // `[a b]` the blank alone parts the elements. In `[a)` there is neither gap nor separator, so
    // the loop stops and the missing `]` is marked.
    const Gap gap = state.gap();
    const bool separated = take(state, Semicolon) || (gap != Gap::LineBreak && take(state, Comma));
    if (!separated && gap == Gap::Nothing) break;
  }
  take_closing(state, closing);
}

// @name or @(x, y) body
Element parse_function_value(ParserState& state) {
  state.bump();
  // Only a primary is read for the name, so `@f + 1` is a sum with a handle in it. The body of
  // `@(x) x + 1` is a whole expression and includes the sum.
  if (!state.at(LeftParen)) return MatlabParser::primary(state), Element::FunctionHandle;
  parse_call_args(state);
  parse_expression(state);
  return Element::AnonymousFunction;
}

// `operand` is the checkpoint where the operand began, so the new node wraps it: `f(1)(2)` is a
// Call around a Call.
void take_call(ParserState& state, size_t operand) {
  parse_call_args(state);
  state.finish_node(operand, Element::Call);
}

void take_member(ParserState& state, size_t operand) {
  state.bump();
  take_node(state, state.at(Identifier) ? Element::Symbol : Element::Error);
  state.finish_node(operand, Element::MemberAccess);
}

void take_transpose(ParserState& state, size_t operand) {
  state.bump();
  state.finish_node(operand, Element::PostfixExpr);
}

// One row for each token kind, indexed by its number; kinds that aren't set keep an empty row. The
// larger power wins an operand: `1:n+1` is 1:(n+1), as 80 beats 70, and `-2^2` is -(2^2), as 120
// beats 110.
constexpr auto rows = [] {
  std::array<Row, static_cast<size_t>(Eof) + 1> rows{};
  const auto set = [&rows](Kinds kinds, Row row) {
    row.begins = true;
    for (const MatlabTokenType kind : kinds) rows[static_cast<size_t>(kind)] = row;
  };
  set({Assign}, {.infix = BindingPower::assignment, .right = true});
  set({OrOr}, {.infix = BindingPower::or_or});
  set({AndAnd}, {.infix = BindingPower::and_and});
  set({Or}, {.infix = BindingPower::elementwise_or});
  set({And}, {.infix = BindingPower::elementwise_and});
  set({Equal, NotEqual, Less, Greater, LessEqual, GreaterEqual}, {.infix = BindingPower::comparison});
  set({Colon}, {.infix = BindingPower::range});
  // A sign in an exponent takes only the next operand: 2^-1^2 is (2^-1)^2.
  set({Plus, Minus}, {.prefix = BindingPower::prefix, .infix = BindingPower::sum, .keeps_minimum = true});
  set({Not}, {.prefix = BindingPower::prefix, .keeps_minimum = true});
  set({Times, Divide, LeftDivide, DotTimes, DotDivide, DotLeftDivide}, {.infix = BindingPower::product});
  set({Power, DotPower}, {.infix = BindingPower::power});
  set({Transpose, DotTranspose}, {.suffix = take_transpose, .suffix_limit = BindingPower::power});
  set({LeftParen}, {.suffix = take_call});
  set({Dot}, {.suffix = take_member});
  return rows;
}();

void parse_statement(ParserState& state);

void take_separators(ParserState& state) {
  while (at_any(state, {Semicolon, Comma})) state.bump();
}

// The stopping token is left for the caller, who knows what it means. Separators are skipped
// before each test, so `;;` makes no empty statements.
void parse_body(ParserState& state, Kinds stops) {
  for (take_separators(state); !at_any(state, {Eof}) && !at_any(state, stops); take_separators(state)) {
    parse_statement(state);
  }
}

// All blocks stop at `else` and `catch`, not just those that have such a part. A `while` without
// its `end` inside an `if` thus gives the `else` back to the `if`.
void parse_block_body(ParserState& state) { parse_body(state, {End, Else, Elseif, Catch}); }
void parse_switch_arm_body(ParserState& state) { parse_body(state, {End, Case, Otherwise}); }

bool on_same_line(const ParserState& state) { return state.gap() != Gap::LineBreak; }

// A keyword, and the expression that stands behind it on its line.
void parse_header(ParserState& state) {
  state.bump();
  // Without the test for the line, the first statement of the body would be read as the missing
  // condition.
  on_same_line(state) ? parse_expression(state) : mark_missing(state);
}

void parse_if(ParserState& state) {
  do {
    parse_header(state);
    parse_block_body(state);
  } while (state.at(Elseif));
  if (take(state, Else)) parse_block_body(state);
  take_closing(state, End);
}

void parse_loop(ParserState& state) {
  parse_header(state);
  parse_block_body(state);
  take_closing(state, End);
}

void parse_spmd(ParserState& state) {
  state.bump();
  parse_block_body(state);
  take_closing(state, End);
}

void parse_switch(ParserState& state) {
  parse_header(state);
  // For the comma in `switch x, case 1`.
  take_separators(state);
  while (state.at(Case)) {
    parse_header(state);
    parse_switch_arm_body(state);
  }
  if (take(state, Otherwise)) parse_switch_arm_body(state);
  take_closing(state, End);
}

void parse_try(ParserState& state) {
  state.bump();
  parse_block_body(state);
  if (take(state, Catch)) {
    // A name on the line below `catch` is the first statement of the body, not the variable.
    if (state.at(Identifier) && on_same_line(state)) parse_expression(state);
    parse_block_body(state);
  }
  take_closing(state, End);
}

// The one block that needs no `end`.
void parse_function(ParserState& state) {
  parse_header(state);
  // Stopping at `function` as well lets a file leave out each `end`: the next definition closes
  // this one.
  parse_body(state, {End, Function});
  take(state, End);
}

void parse_return(ParserState& state) {
  state.bump();
  // `end` has to be excluded because `primary` reads it as a Symbol, and the enclosing block would
  // lose its closing.
  if (on_same_line(state) && !at_any(state, {End, Else, Elseif, Catch, Semicolon, Comma, Eof})) parse_expression(state);
}

// global a b
void parse_declaration(ParserState& state) {
  state.bump();
  while (state.at(Identifier) && on_same_line(state)) take_node(state, Element::Symbol);
}

bool is_literal(MatlabTokenType kind) { return kind == Number || kind == String || kind == Character; }
// Relies on the order of the enum, where literals and keywords lie between these two. So `clear
// global` is a command with two symbols.
bool is_word(const Token& token) { return token.kind >= Identifier && token.kind <= Events && !token.begins_line; }

// A name with a word behind it, unless that is a name which is assigned to.
bool at_command(const ParserState& state) {
  if (!is_word(state.next())) return false;
  const Token& third = state.next(2);
  // `hold on` is a command, but `a b = 1` is the expression `a` and then an assignment.
  return state.next().kind != Identifier || third.kind != Assign || third.begins_line;
}

// hold on
void parse_command(ParserState& state) {
  do take_node(state, is_literal(state.current().kind) ? Element::Literal : Element::Symbol);
  while (is_word(state.current()));
}

void parse_as(ParserState& state, Element element, void (*parse)(ParserState&)) {
  const size_t start = state.checkpoint();
  parse(state);
  state.finish_node(start, element);
}

void parse_statement(ParserState& state) {
  // Nested blocks come through here and nested brackets through `primary`, so both look at the
  // stack.
  if (StackGuard::low()) state.give_up();
  switch (state.current().kind) {
    case Identifier:
      return at_command(state) ? parse_as(state, Element::CommandStmt, parse_command) : parse_expression(state);
    case If:
      return parse_as(state, Element::IfStmt, parse_if);
    case While:
      return parse_as(state, Element::WhileStmt, parse_loop);
    case For:
      return parse_as(state, Element::ForStmt, parse_loop);
    case Parfor:
      return parse_as(state, Element::ParforStmt, parse_loop);
    case Spmd:
      return parse_as(state, Element::SpmdStmt, parse_spmd);
    case Switch:
      return parse_as(state, Element::SwitchStmt, parse_switch);
    case Try:
      return parse_as(state, Element::TryStmt, parse_try);
    case Return:
      return parse_as(state, Element::ReturnStmt, parse_return);
    case Global:
      return parse_as(state, Element::GlobalStmt, parse_declaration);
    case Persistent:
      return parse_as(state, Element::PersistentStmt, parse_declaration);
    // These arrive when no enclosing body stops at them, such as an `end` too many. The token must
    // be taken, or `parse_body` would meet it again forever.
    case End:
    case Function:
    case Else:
    case Elseif:
    case Case:
    case Otherwise:
    case Catch:
    case Break:
    case Continue:
    case Classdef:
      return take_node(state, Element::Error);
    default:
      return parse_expression(state);
  }
}

}  // namespace

const Row& MatlabParser::row(const Token& token) { return rows[static_cast<size_t>(token.kind)]; }

void MatlabParser::primary(ParserState& state) {
  if (StackGuard::low()) state.give_up();
  const size_t start = state.checkpoint();
  Element element = Element::Error;
  // `end` and `:` are operands in `x(end)` and `x(:)`.
  if (at_any(state, {Identifier, End, Colon, Properties, Methods, Events})) {
    element = Element::Symbol;
    state.bump();
  } else if (take(state, LeftParen)) {
    element = Element::Expression;
    parse_expression(state);
    take_closing(state, RightParen);
  } else if (state.at(LeftBracket)) {
    element = Element::Array;
    parse_elements(state, RightBracket);
  } else if (state.at(LeftBrace)) {
    element = Element::CellArray;
    parse_elements(state, RightBrace);
  } else if (state.at(At)) {
    element = parse_function_value(state);
  } else {
    if (is_literal(state.current().kind)) element = Element::Literal;
    state.bump();
  }
  state.finish_node(start, element);
}

const vek_core::GreenNode<MatlabLanguage>* MatlabParser::parse_root(ParserState& state) {
  // Trivia belongs to the token before it. At the start of the text there is none, so it is taken
  // by itself.
  if (MatlabLanguage::is_trivia(state.current().kind)) state.bump();
  // Functions are defined only here, outside all blocks.
  for (parse_body(state, {Function}); state.at(Function); parse_body(state, {Function})) {
    parse_as(state, Element::FunctionStmt, parse_function);
  }
  // Checkpoint 0 lies before the leading trivia, so the root covers that too.
  return state.finish_node(0, Element::Root);
}

}  // namespace vek_matlab
