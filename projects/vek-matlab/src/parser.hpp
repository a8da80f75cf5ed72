// The MATLAB grammar: statements, and what expressions are made of.
//
// Nothing is refused while parsing, and nothing is guessed: a token that fits nowhere, and the place of a missing
// bracket, comma or `end`, become an `Error` node. What follows the first of them in the tree means nothing.
#pragma once

#include "vek-core/src/parser/pratt.hpp"
#include "vek-matlab/src/language.hpp"

namespace vek_matlab {

using ParserState = vek_core::ParserState<MatlabLanguage>;

struct MatlabParser {
  using Language = MatlabLanguage;
  static constexpr auto prefix_node = MatlabElementType::PrefixExpr;
  static constexpr auto binary_node = MatlabElementType::BinaryExpr;

  static const vek_core::OperatorRow<MatlabLanguage>& row(const Token& token);
  static void primary(ParserState& state);

  // The whole text, as one `Root` node over its statements.
  static const vek_core::GreenNode<MatlabLanguage>* parse_root(ParserState& state);
};

}  // namespace vek_matlab
