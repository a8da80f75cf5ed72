// MATLAB text to tokens. Nothing is refused here. An `Error` token is a character without a meaning, a text or block
// comment that is never closed, or a line break that would part an operator from its operand.
//
// Line breaks and blanks are trivia, but outside parentheses they can end an expression. The token behind them has
// `begins_line` then: any token after a line break, and directly inside [] and {} also `(`, a quote, or a sign that
// touches its operand, after a blank.
#pragma once

#include "vek-core/src/source.hpp"
#include "vek-matlab/src/language.hpp"

namespace vek_matlab {

Tokens lex(const vek_core::SourceText& source);

}  // namespace vek_matlab
