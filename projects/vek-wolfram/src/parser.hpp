// The Wolfram-language grammar: what expressions are made of, and how tightly the operators bind.
//
// Nothing is refused while parsing. A token that fits nowhere becomes an `Error` node, and a missing closing bracket
// is done without.
#pragma once

#include "vek-core/src/parser/pratt.hpp"
#include "vek-wolfram/src/language.hpp"

namespace vek_wolfram {

using ParserState = vek_core::ParserState<WolframLanguage>;

// The word of any name, keywords included. `:=` is none.
bool is_name(const Token& token);

struct WolframParser {
  using Language = WolframLanguage;
  static constexpr auto prefix_node = WolframElementType::PrefixExpr;
  static constexpr auto binary_node = WolframElementType::BinaryExpr;

  static const vek_core::OperatorRow<WolframLanguage>& row(const Token& token);
  static void primary(ParserState& state);

  // The whole text, as one `Root` node over its expressions.
  static const vek_core::GreenNode<WolframLanguage>* parse_root(ParserState& state);
};

}  // namespace vek_wolfram
