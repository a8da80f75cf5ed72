/*
 * Cuts parts out of a text only at character boundaries, and decodes UTF-8 by hand, one byte at a
 * time where it is broken.
 */
#include "vek-core/src/source.hpp"

namespace vek_core {
namespace {

constexpr bool continues(char byte) { return (byte & 0xc0) == 0x80; }

}  // namespace

std::string_view SourceText::get_text_in(uint64_t start, uint64_t end) const {
  const auto inside_character = [&](uint64_t offset) { return offset < text.size() && continues(text[offset]); };
  if (start > end || end > text.size() || inside_character(start) || inside_character(end)) return {};
  return text.substr(start, end - start);
}

SourceCursor::Character SourceCursor::decode() const {
  if (at_end()) return {end_of_text, 0};
  const auto first = static_cast<unsigned char>(peek());
  // Bytes from 0x80 to 0xc1 can't begin a valid character, nor can those from 0xf5 on.
  const size_t length = first < 0xc2 ? 1 : first < 0xe0 ? 2 : first < 0xf0 ? 3 : first < 0xf5 ? 4 : 1;
  if (length == 1) return {first, 1};
  // For π, cf 80, the mask is 0x1f: 0x0f << 6 | 0 gives 0x3c0.
  char32_t value = first & (0x7f >> length);
  for (size_t ahead = 1; ahead < length; ++ahead) {
    if (!continues(peek(ahead))) return {first, 1};
    value = value << 6 | (static_cast<unsigned char>(peek(ahead)) & 0x3f);
  }
  return {value, length};
}

}  // namespace vek_core
