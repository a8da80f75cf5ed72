/*
 * Checks trim() against is_white_space() for each code point from U+0001 to U+FFFF, which it
 * encodes by hand, and then against fixed texts with runs of white space and broken UTF-8.
 */
#include "base/src/unicode.hpp"

#include <gtest/gtest.h>

namespace {

TEST(Unicode, TrimsEveryWhiteSpaceCharacterAndNoOther) {
  for (char32_t c = 1; c < 0x10000; ++c) {
    // Surrogates have no encoding in UTF-8.
    if (c >= 0xd800 && c < 0xe000) continue;
    std::string utf8;
    if (c < 0x80) {
      utf8 = {static_cast<char>(c)};
    } else if (c < 0x800) {
      // U+00A0 gives 0xc0 | 2 and 0x80 | 0x20, which are the bytes c2 a0.
      utf8 = {static_cast<char>(0xc0 | c >> 6), static_cast<char>(0x80 | (c & 0x3f))};
    } else {
      utf8 = {static_cast<char>(0xe0 | c >> 12), static_cast<char>(0x80 | (c >> 6 & 0x3f)),
              static_cast<char>(0x80 | (c & 0x3f))};
    }
    // The blank between x and y has to survive, since only the ends are trimmed.
    const std::string text = utf8 + "x y" + utf8;
    ASSERT_EQ(trim(text), is_white_space(c) ? "x y" : text) << "U+" << std::hex << static_cast<unsigned>(c);
  }
}

TEST(Unicode, TrimsRunsAndLeavesBrokenTextAlone) {
  const struct {
    std::string_view text, trimmed;
  } cases[] = {
      {"", ""},
      {" \t\r\n\v\f ", ""},
      {"\u3000 \u00a0a\u2028 \u0085", "a"},
      {"\u3000", ""},
      {"\x80", "\x80"},          // a continuation byte alone
      {"\xe3\x80", "\xe3\x80"},  // a character cut off
      {"x\xc2", "x\xc2"},
      {"\U000100a0", "\U000100a0"},  // ends in a byte that a no-break space ends in too
  };
  for (const auto& [text, trimmed] : cases) EXPECT_EQ(trim(text), trimmed);
}

}  // namespace
