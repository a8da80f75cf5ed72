// Tokens of a language. A language is a type that names two one-byte enumerations and what it takes to print and
// skip tokens:
//
//   struct WolframLanguage {
//     using TokenKind = WolframTokenType;
//     using ElementKind = WolframElementType;               // of the syntax tree's nodes
//     static constexpr bool is_trivia(TokenKind kind);      // white space and comments
//     static constexpr std::string_view name(TokenKind kind);
//   };
#pragma once

#include <cstdint>
#include <vector>

namespace vek_core {

template <class Language>
struct Token {
  uint64_t start = 0, end = 0;  // byte offsets
  typename Language::TokenKind kind{};
  bool begins_line = false;  // comes after a line break outside all brackets, or what the language takes for one

  uint64_t length() const { return end - start; }
};

// They cover the text without gaps, trivia included. The last one marks the end and is empty.
template <class Language>
using Tokens = std::vector<Token<Language>>;

}  // namespace vek_core
