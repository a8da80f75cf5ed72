#include "vek-core/src/arena.hpp"

#include <gtest/gtest.h>

#include <thread>

namespace vek_core {
namespace {

// Chunks of the usual size are kept for the next parse, up to 64; larger ones are freed.
TEST(SyntaxArena, ReusesChunks) {
  std::thread([] {
    const auto fill = [](size_t blocks, size_t bytes) {
      SyntaxArena arena(16);
      for (size_t i = 0; i < blocks; ++i) {
        auto* block = static_cast<char*>(arena.allocate(bytes));
        EXPECT_EQ(reinterpret_cast<uintptr_t>(block) % 8, 0u);
        std::fill_n(block, bytes, 'x');
      }
      return SyntaxArena::pool_size();
    };
    EXPECT_EQ(fill(1, SyntaxArena::chunk_size - 7), 0u);
    fill(1, SyntaxArena::chunk_size - 8);
    EXPECT_EQ(SyntaxArena::pool_size(), 1u);
    EXPECT_EQ(fill(1000, 3), 0u);  // they share the pooled chunk
    EXPECT_EQ(SyntaxArena::pool_size(), 1u);
    fill(70, 60000);
    EXPECT_EQ(SyntaxArena::pool_size(), 64u);
  }).join();
}

}  // namespace
}  // namespace vek_core
