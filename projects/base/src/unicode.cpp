/*
 * Decodes the first character of a text and tests it; trimming repeats that at the front, then on
 * suffixes of one to three bytes. No white space takes four bytes in UTF-8.
 */
#include "base/src/unicode.hpp"

namespace {
constexpr bool continues(char byte) { return (byte & 0xc0) == 0x80; }
}  // namespace

std::size_t leading_white_space(std::string_view text) {
  if (text.empty()) return 0;
  const auto bits = [&](std::size_t at, int mask) { return static_cast<char32_t>(text[at] & mask); };
  const auto first = static_cast<unsigned char>(text[0]);
  if (first < 0x80) return is_white_space(first);
  if (first == 0xc2 && text.size() >= 2 && continues(text[1])) return is_white_space(0x80 | bits(1, 0x3f)) ? 2 : 0;
  if (first >= 0xe1 && first <= 0xe3 && text.size() >= 3 && continues(text[1]) && continues(text[2])) {
    return is_white_space(bits(0, 0x0f) << 12 | bits(1, 0x3f) << 6 | bits(2, 0x3f)) ? 3 : 0;
  }
  return 0;
}

std::string_view trim(std::string_view text) {
  while (const std::size_t length = leading_white_space(text)) text.remove_prefix(length);
  // A continuation byte alone is no white space, so the tail of another character isn't cut off.
  const auto ends_with_white_space = [&](std::size_t length) {
    return text.size() >= length && leading_white_space(text.substr(text.size() - length)) == length;
  };
  for (std::size_t length = 1; length <= 3;) {
    if (ends_with_white_space(length)) {
      text.remove_suffix(length);
      // The character now at the end may be shorter, so start again from one byte.
      length = 1;
    } else {
      ++length;
    }
  }
  return text;
}
