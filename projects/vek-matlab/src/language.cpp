/*
 * Names token and element kinds by indexing tables that are expanded from the same macro lists as
 * the enums, so an entry's position is its kind's number.
 */
#include "vek-matlab/src/language.hpp"

namespace vek_matlab {

std::string_view MatlabLanguage::name(TokenKind kind) {
  static constexpr std::string_view names[] = {
#define X(kind) #kind,
      MATLAB_TOKEN_TYPES(X)
#undef X
  };
  static_assert(std::size(names) == 77 && static_cast<int>(TokenKind::Eof) == 76);
  return names[static_cast<size_t>(kind)];
}

std::string_view MatlabLanguage::name(ElementKind kind) {
  static constexpr std::string_view names[] = {
#define X(kind) #kind,
      MATLAB_ELEMENT_TYPES(X)
#undef X
  };
  return names[static_cast<size_t>(kind)];
}

}  // namespace vek_matlab
