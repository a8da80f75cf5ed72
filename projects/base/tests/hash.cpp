/*
 * Holds both hashes to fixed values, then feeds random pieces to a SipHash13 stream while
 * collecting the same bytes in a string. Hashing that string in one go must give the stream's
 * result.
 */
#include "base/src/hash.hpp"

#include <gtest/gtest.h>

#include "base/src/random.hpp"

namespace {

TEST(Hash, KnownValues) {
  // Lengths 0, 1, 7, 8 and 9 lie around the block size of 8 bytes.
  const std::pair<std::string_view, std::uint64_t> cases[] = {{"", 0xd1fba762150c532c},
                                                              {"a", 0x407448d2b89b1813},
                                                              {"abcdefg", 0x6db12aae9070f506},
                                                              {"abcdefgh", 0x3f7b849c0b8e35ea},
                                                              {"abcdefghi", 0xf89b34a3d11eb6e5}};
  for (const auto& [text, hash] : cases) EXPECT_EQ(SipHash13().bytes(text).finish(), hash) << text;
  EXPECT_EQ(fnv1a(""), 0xcbf29ce484222325);
  EXPECT_EQ(fnv1a("a"), 0xaf63dc4c8601ec8c);
  EXPECT_EQ(fnv1a("foobar"), 0x85944171f73967e8);
  EXPECT_EQ(fnv1a("bar", fnv1a("foo")), fnv1a("foobar"));
}

// However a stream is cut into pieces, its hash is that of its bytes.
TEST(Hash, PiecesDoNotMatter) {
  Random random;
  for (int i = 0; i < 2000; ++i) {
    std::string all;
    SipHash13 pieces;
    for (std::uint64_t n = random.below(12); n > 0; --n) {
      const std::uint64_t value = random.corner();
      const auto* bytes = reinterpret_cast<const char*>(&value);
      const std::uint64_t kind = random.below(4);
      // The narrowed value is the low bytes, which a little-endian machine stores first, so the
      // string gets just what the stream gets.
      if (kind == 0) pieces.u8(static_cast<std::uint8_t>(value)), all.append(bytes, 1);
      if (kind == 1) pieces.u32(static_cast<std::uint32_t>(value)), all.append(bytes, 4);
      if (kind == 2) pieces.u64(value), all.append(bytes, 8);
      if (kind == 3) {
        // Up to 19 bytes: nothing, a part of a block, or two blocks and a rest, at whatever offset
        // the earlier pieces left.
        const std::string text(random.below(20), static_cast<char>(value));
        pieces.bytes(text), all += text;
      }
    }
    ASSERT_EQ(pieces.finish(), SipHash13().bytes(all).finish());
  }
}

}  // namespace
