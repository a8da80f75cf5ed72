/*
 * Grows a vector over several chunks and moves it, checking that addresses and order hold. The
 * owner count of a shared pointer shows whether each entry is destroyed once.
 */
#include "base/src/stable_vector.hpp"

#include <gtest/gtest.h>

#include <memory>
#include <vector>

namespace {

TEST(StableVector, KeepsAddressesOrderAndOwnership) {
  const auto token = std::make_shared<int>();
  {
    StableVector<std::pair<std::size_t, std::shared_ptr<int>>> entries;
    std::vector<const void*> addresses;
    // The last of these entries lies in chunk 7, which starts at index 8128.
    for (std::size_t i = 0; i < 10000; ++i) addresses.push_back(&entries.emplace_back(i, token));
    auto moved = std::move(entries);
    EXPECT_TRUE(entries.empty());
    ASSERT_EQ(moved.size(), 10000u);
    EXPECT_EQ(moved.back().first, 9999u);
    std::size_t index = 0;
    for (const auto& entry : moved) {
      ASSERT_EQ(entry.first, index);
      ASSERT_EQ(&entry, addresses[index]);
      ASSERT_EQ(&moved[index], addresses[index]);
      ++index;
    }
    EXPECT_EQ(index, 10000u);
    // The 10000 entries and `token` itself.
    EXPECT_EQ(token.use_count(), 10001);
    // Gives the assignment a target that isn't empty.
    entries.push_back({1, token});
    entries = std::move(moved);
    EXPECT_EQ(entries.size(), 10000u);
  }
  EXPECT_EQ(token.use_count(), 1);
}

TEST(StableVector, AnEntryCanBeMadeFromAnother) {
  StableVector<std::string> entries;
  entries.push_back("the first entry, long enough to need memory of its own");
  // Entries 64 and 192 open new chunks while entries[0] stays the source.
  for (int i = 0; i < 200; ++i) entries.push_back(entries[0]);
  EXPECT_EQ(entries[200], entries[0]);
}

}  // namespace
