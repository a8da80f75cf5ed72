// Wolfram-language text to tokens. Nothing is refused here: a character without a meaning becomes an `Error` token.
#pragma once

#include "vek-core/src/source.hpp"
#include "vek-wolfram/src/language.hpp"

namespace vek_wolfram {

Tokens lex(const vek_core::SourceText& source);

}  // namespace vek_wolfram
