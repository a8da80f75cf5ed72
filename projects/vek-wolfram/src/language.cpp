/*
 * Gives the kinds their names, from tables written by the same macro lists as the enumerations, so
 * that a kind's value is its index.
 */
#include "vek-wolfram/src/language.hpp"

namespace vek_wolfram {

std::string_view WolframLanguage::name(TokenKind kind) {
  static constexpr std::string_view names[] = {
#define X(kind) #kind,
      WOLFRAM_TOKEN_TYPES(X)
#undef X
  };
  // The parser's table of rows has 93 entries too and must grow along.
  static_assert(std::size(names) == 93 && static_cast<int>(TokenKind::Eof) == 92);
  return names[static_cast<size_t>(kind)];
}

std::string_view WolframLanguage::name(ElementKind kind) {
  static constexpr std::string_view names[] = {
#define X(kind) #kind,
      WOLFRAM_ELEMENT_TYPES(X)
#undef X
  };
  return names[static_cast<size_t>(kind)];
}

}  // namespace vek_wolfram
