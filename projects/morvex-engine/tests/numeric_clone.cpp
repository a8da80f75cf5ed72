/*
 * Checks that growing, shrinking and cloning vectors of Integer keeps the values intact, using
 * numbers beyond 64 bits.
 */
#include "morvex-engine/src/numeric_clone.hpp"

#include <gtest/gtest.h>

namespace morvex_engine {
namespace {

TEST(NumericClone, ResizedByIndependentCopies) {
  std::vector<Integer> values;
  for (int64_t value = 1; value <= 3; ++value) values.push_back(Integer::mul(*Integer::pow_u32(10, 30), value));
  // The fill value is one of those that move.
  resize_integers(values, 5, values[2]);
  ASSERT_EQ(values.size(), 5u);
  EXPECT_EQ(values[4], values[2]);
  const std::vector<Integer> copies = clone_integers(values);
  const std::string text = values[4].to_decimal_string();
  // The text was taken before this cut, so the clone is compared with the value it had then.
  resize_integers(values, 2, 0);
  EXPECT_EQ(values.size(), 2u);
  EXPECT_EQ(copies[4].to_decimal_string(), text);
  EXPECT_TRUE(clone_numbers({}).empty());
}

}  // namespace
}  // namespace morvex_engine
