/*
 * Checks which bounds give a part of a text, and how the cursor walks over valid and broken UTF-8.
 */
#include "vek-core/src/source.hpp"

#include <gtest/gtest.h>

namespace vek_core {
namespace {

TEST(SourceText, PartsOfIt) {
  const SourceText source{.text = "aπb", .source_id = {}};
  // π takes the bytes 1 and 2, so the offset 2 lies inside it and both rows that use it give
  // nothing.
  const std::tuple<uint64_t, uint64_t, std::string_view> rows[] = {
      {0, 4, "aπb"}, {1, 3, "π"}, {3, 4, "b"}, {4, 4, ""}, {0, 5, ""}, {3, 1, ""}, {0, 2, ""}, {2, 4, ""},
  };
  for (const auto& [start, end, part] : rows) EXPECT_EQ(source.get_text_in(start, end), part) << start << " " << end;
}

// Broken UTF-8 is read byte by byte and never past the end.
TEST(SourceCursor, Characters) {
  // After 0xcf no continuation follows, 0xf0 lacks two of its three, and 0x9d is a continuation on
  // its own.
  const SourceText source{.text = "aπ𝜋\xcf\xf0\x9d", .source_id = {}};
  SourceCursor cursor(source);
  for (const char32_t expected : {U'a', U'π', U'𝜋', char32_t{0xcf}, char32_t{0xf0}, char32_t{0x9d}}) {
    EXPECT_EQ(cursor.peek_char(), expected);
    cursor.advance_char();
  }
  EXPECT_EQ(cursor.peek_char(), SourceCursor::end_of_text);
  cursor.advance(5);
  EXPECT_EQ(cursor.position(), source.text.size());
  EXPECT_EQ(cursor.peek(), '\0');
}

}  // namespace
}  // namespace vek_core
