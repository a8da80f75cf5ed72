/*
 * Holds the grammar: a table that says how tightly each token binds, hooks for what stands behind
 * an operand, and `primary` for the operands themselves. The shared Pratt parser joins them, and
 * the hooks and `primary` call it again for what stands in brackets. Nodes are made afterwards:
 * `finish_node` wraps what has come since a checkpoint, so inner nodes must be finished before
 * outer ones.
 */
#include "vek-wolfram/src/parser.hpp"

#include <array>

namespace vek_wolfram {
namespace {

using enum WolframTokenType;
using Element = WolframElementType;
using Row = vek_core::OperatorRow<WolframLanguage>;
using Parser = vek_core::PrattParser<WolframParser>;

// A mark behind its operand: x!, f', body &
void take_mark(ParserState& state, size_t operand) {
  state.bump();
  state.finish_node(operand, Element::PostfixExpr);
}

// _, and right behind it the name of a head: _Integer
void take_blank(ParserState& state) {
  // Read before the token is taken, to be compared with the start of the next one: `_Integer` is
  // one blank, while in `_ Integer` the name is a factor of its own.
  const uint64_t end = state.current().end;
  state.bump();
  // A name with a bracket behind it is left alone, since it is the head of a call: `_f[y]` is `_`
  // times `f[y]`.
  if (is_name(state.current()) && state.current().start == end && state.next().kind != LeftBracket) state.bump();
}

// The name was parsed before as an operand. Wrapping from there makes `x_Integer` one `Pattern`
// over the symbol `x` and both tokens.
void take_pattern(ParserState& state, size_t operand) {
  take_blank(state);
  state.finish_node(operand, Element::Pattern);
}

// Expressions up to the closing bracket, with commas between them.
void take_items(ParserState& state, WolframTokenType closing) {
  // A comma right before the closing bracket adds no item, since the loop ends there.
  while (!state.at_end() && !state.at(closing)) {
    Parser::parse(state, 0);
    if (state.at(Comma)) state.bump();
  }
  state.expect(closing);
}

// f[x] or e[[i]]
void take_brackets(ParserState& state, size_t operand) {
  state.bump();
  // `[[` comes as two tokens, and no expression begins with `[`, so a second one can only mean a
  // part. In `f[g[x]]` each call takes one of the two closing brackets.
  const bool part = state.at(LeftBracket);
  if (part) state.bump();
  // Set behind the opening brackets, so that `Arguments` holds the items and the closing ones, and
  // the outer node the operand and the opening ones.
  const size_t arguments = state.checkpoint();
  take_items(state, RightBracket);
  if (part) state.expect(RightBracket);
  state.finish_node(arguments, Element::Arguments);
  state.finish_node(operand, part ? Element::Part : Element::Call);
}

constexpr uint8_t product = 90;

constexpr auto rows = [] {
  std::array<Row, 93> rows{};
  const auto row = [&rows](WolframTokenType kind) -> Row& { return rows[static_cast<size_t>(kind)]; };

  // A product without an operator.
  for (size_t kind = 0; kind < rows.size(); ++kind) {
    // Names, numbers, strings and keywords lie side by side in the enumeration from `Identifier`
    // to `Import`; a kind put between them would become a factor as well.
    const auto token = static_cast<WolframTokenType>(kind);
    if ((token >= Identifier && token <= Import) || token == LeftParen || token == LeftBrace || token == Slot ||
        token == SlotSequence) {
      rows[kind] = {.infix = product, .implicit = true, .begins = true};
    }
  }
  // Has to follow the loop, which gave these words the row of a product. They can still begin an
  // expression, being names too.
  row(Rule) = row(RuleDelayed) = {.infix = 30, .right = true, .begins = true};
  row(Set) = row(SetDelayed) = {.infix = 20, .right = true, .begins = true};

  // `x;` may end without a right side, which the builder accepts as well.
  row(Semicolon) = {.infix = 5, .optional_operand = true, .ends = true};
  row(Assign) = {.infix = 20, .right = true};
  row(SlashSlash) = {.infix = 22};
  row(Arrow) = row(RuleDelayedOp) = {.infix = 30, .right = true};
  row(Or) = {.infix = 50};
  row(And) = {.infix = 60};
  row(Equal) = row(NotEqual) = row(Less) = row(Greater) = row(LessEqual) = row(GreaterEqual) = {.infix = 70};
  row(Plus) = {.infix = 80};
  // The sign binds tighter than a product and looser than a power: `-x^2` is the negative of
  // `x^2`.
  row(Minus) = {.prefix = 100, .infix = 80, .begins = true};
  row(Times) = row(Divide) = {.infix = product};
  row(Power) = {.infix = 120, .right = true};
  row(MapOperator) = row(ApplyOperator) = row(ApplyLevelOperator) = row(MapAllOperator) = {.infix = 130, .right = true};
  row(At) = {.infix = 140, .right = true};
  row(AtStar) = row(StarSlash) = {.infix = 145};
  row(MessageName) = {.infix = 150};

  row(DoubleQuestion) = {.prefix = 155, .begins = true};
  // 2^n! is a power, f@n! a factorial.
  row(Factorial) = {.prefix = 65, .begins = true, .suffix = take_mark, .suffix_limit = 125};
  row(Prime) = {.suffix = take_mark};
  // Looser than an assignment, which therefore assigns the function.
  row(Ampersand) = {.suffix = take_mark, .suffix_limit = 25};
  // At the beginning of an expression they are a blank of their own, behind an operand a pattern.
  row(Underscore) = row(DoubleUnderscore) = row(TripleUnderscore) = {.begins = true, .suffix = take_pattern};
  row(LeftBracket) = {.suffix = take_brackets};

  row(Comma) = row(RightParen) = row(RightBracket) = row(RightBrace) = row(Eof) = {.ends = true};
  return rows;
}();

// Tokens that share their kind with another one.
constexpr Row identity = {.infix = 68, .optional_operand = true};  // === and =!=
constexpr Row set_delayed = {.infix = 20, .right = true};          // :=

}  // namespace

bool is_name(const Token& token) {
  // `:=` has two characters and the word SetDelayed ten, so the length decides which was written.
  const bool written_out = token.kind != SetDelayed || token.length() > std::string_view(":=").size();
  return token.kind == Identifier || (token.kind >= If && token.kind <= Import && written_out);
}

const Row& WolframParser::row(const Token& token) {
  // `==` and `!=` have two characters and stay with the table.
  if ((token.kind == Equal || token.kind == NotEqual) && token.length() == 3) return identity;
  if (token.kind == SetDelayed && !is_name(token)) return set_delayed;
  return rows[static_cast<size_t>(token.kind)];
}

void WolframParser::primary(ParserState& state) {
  const size_t start = state.checkpoint();
  const WolframTokenType kind = state.current().kind;
  Element element = Element::Error;
  // The node is still finished below, as an `Error` without children, which the builder takes for
  // a missing operand.
  if (state.at_end()) {
    // Nothing is left to take.
  } else if (is_name(state.current()) || kind == Slot || kind == SlotSequence) {
    element = Element::Symbol;
    state.bump();
  } else if (kind == Integer || kind == Real || kind == String) {
    element = Element::Literal;
    state.bump();
  } else if (kind == LeftParen) {
    element = Element::Expression;
    state.bump();
    Parser::parse(state, 0);
    state.expect(RightParen);
  } else if (kind == LeftBrace) {
    element = Element::List;
    state.bump();
    take_items(state, RightBrace);
  } else if (kind == Underscore || kind == DoubleUnderscore || kind == TripleUnderscore) {
    element = Element::Blank;
    take_blank(state);
  } else {
    // A token that fits nowhere is taken all the same: the loops that call the parser move on, and
    // the tree keeps its text.
    state.bump();
  }
  state.finish_node(start, element);
}

const vek_core::GreenNode<WolframLanguage>* WolframParser::parse_root(ParserState& state) {
  while (!state.at_end() && !state.at(Eof)) Parser::parse(state, 0);
  // Checkpoint 0 lies before everything, so all expressions become children of the root.
  return state.finish_node(0, Element::Root);
}

}  // namespace vek_wolfram
