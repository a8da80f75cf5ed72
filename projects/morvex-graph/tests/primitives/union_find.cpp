/*
 * Checks UnionFind in two ways. A fixed sequence of unions shows which root survives, and a random
 * one is compared with an array of labels. That array merges two sets by relabelling every element
 * of one.
 */
#include "morvex-graph/src/primitives/union_find.hpp"

#include <gtest/gtest.h>

#include "base/src/random.hpp"

namespace morvex_graph {
namespace {

TEST(UnionFind, RootsAndCounts) {
  EXPECT_EQ(UnionFind(0).set_count(), 0u);
  UnionFind sets(5);
  EXPECT_EQ(sets.set_count(), 5u);
  EXPECT_TRUE(sets.union_(0, 1));
  EXPECT_FALSE(sets.union_(1, 0));
  EXPECT_EQ(sets.find(1), 0u);  // equal ranks: the first root stays
  EXPECT_TRUE(sets.union_(2, 0));
  EXPECT_EQ(sets.find(2), 0u);  // the higher rank stays
  EXPECT_EQ(sets.set_count(), 3u);
}

TEST(UnionFind, AgreesWithRelabelling) {
  Random random;
  const size_t size = 200;
  UnionFind sets(size);
  std::vector<size_t> label(size);
  for (size_t element = 0; element < size; ++element) label[element] = element;
  for (int round = 0; round < 250; ++round) {
    const size_t a = random.below(size), b = random.below(size);
    ASSERT_EQ(sets.union_(a, b), label[a] != label[b]);
    // Both labels are read before the loop, which overwrites label[b] itself. If they are equal,
    // the loop changes nothing.
    const size_t from = label[b], to = label[a];
    for (size_t& each : label)
      if (each == from) each = to;
  }
  for (size_t element = 1; element < size; ++element)
    ASSERT_EQ(sets.find(element) == sets.find(0), label[element] == label[0]);
}

}  // namespace
}  // namespace morvex_graph
