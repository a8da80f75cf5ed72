// PrattParser: reads expressions by the binding powers of a grammar's operators. The larger power binds tighter.
//
// A grammar gives its elements, its table of operators, and what an expression begins with:
//
//   struct WolframParser {
//     using Language = WolframLanguage;
//     static constexpr auto prefix_node = WolframElementType::PrefixExpr;
//     static constexpr auto binary_node = WolframElementType::BinaryExpr;
//     static const OperatorRow<Language>& row(const Token<Language>& token);
//     static void primary(ParserState<Language>& state);  // takes at least one token and closes one node
//   };
#pragma once

#include <cstddef>
#include <cstdint>

#include "base/src/stack_guard.hpp"
#include "vek-core/src/parser/state.hpp"

namespace vek_core {

// What a token does in an expression; 0 and null: nothing.
template <class Language>
struct OperatorRow {
  uint8_t prefix = 0;             // power of the operand behind it
  uint8_t infix = 0;              // power between two operands
  bool right = false;             // a chain nests to the right
  bool implicit = false;          // the infix operator isn't written: this token begins the right operand
  bool optional_operand = false;  // nothing need follow before a token that ends expressions
  bool ends = false;              // closes a bracket, separates, or ends the text
  bool begins = false;            // at the beginning of a line it begins a new expression
  bool keeps_minimum = false;     // the operand of the prefix is read at no less than the current minimum power

  // Wraps the operand that was closed at the checkpoint; the token isn't taken yet.
  void (*suffix)(ParserState<Language>& state, size_t operand) = nullptr;
  uint8_t suffix_limit = UINT8_MAX;  // largest minimum power at which it is taken
};

template <class Grammar>
struct PrattParser {
  using Language = typename Grammar::Language;

  // Reads one expression whose infix operators have at least this power. Its node is the last pending child then.
  static void parse(ParserState<Language>& state, uint8_t minimum) {
    if (StackGuard::low()) state.give_up();
    const size_t left = state.checkpoint();
    if (const uint8_t power = state.at_end() ? 0 : Grammar::row(state.current()).prefix) {
      const bool keeps_minimum = Grammar::row(state.current()).keeps_minimum;
      state.bump();
      parse(state, keeps_minimum && minimum > power ? minimum : power);
      state.finish_node(left, Grammar::prefix_node);
    } else {
      Grammar::primary(state);
    }
    while (!state.at_end()) {
      const Token<Language>& token = state.current();
      const OperatorRow<Language>& row = Grammar::row(token);
      if (token.begins_line && row.begins) return;
      if (row.suffix) {
        if (minimum > row.suffix_limit) return;
        row.suffix(state, left);
        continue;
      }
      if (row.infix == 0 || row.infix < minimum) return;
      if (!row.implicit) state.bump();
      if (!row.optional_operand || !Grammar::row(state.current()).ends) parse(state, row.infix + (row.right ? 0 : 1));
      state.finish_node(left, Grammar::binary_node);
    }
  }
};

}  // namespace vek_core
