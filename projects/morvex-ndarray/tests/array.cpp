/*
 * Checks that a two-dimensional array accepts a storage only if its size is the product of the
 * extents.
 */
#include "morvex-ndarray/src/array.hpp"

#include <gtest/gtest.h>

#include "morvex-numeric/src/value/number.hpp"

using namespace morvex_ndarray;
using Storage = std::vector<morvex_numeric::NumericValue>;

TEST(Array, TakesAStorageOfItsLength) {
  const std::array<uint64_t, 4> layout = {1, 2, 3, 4};
  const auto empty = array2d_from_storage(0, 5, Storage(), layout);
  ASSERT_TRUE(empty);
  EXPECT_EQ(empty->len, 0u);
  EXPECT_EQ(empty->shape, (std::vector<uint64_t>{0, 5}));

  const auto full = array2d_from_storage(3, 2, Storage(6), layout);
  ASSERT_TRUE(full);
  EXPECT_EQ(full->storage.size(), 6u);
  EXPECT_EQ(full->layout, layout);

  EXPECT_EQ(array2d_from_storage(3, 2, Storage(5), layout).error(), ArrayError(LengthMismatch{6, 5}));
  const uint64_t huge = uint64_t{1} << 32;
  // 2^32 * 2^32 wraps to 0, which the empty storage would match, so the overflow has to be caught
  // before the lengths are compared.
  EXPECT_EQ(array2d_from_storage(huge, huge, Storage(), layout).error(), ArrayError(ShapeOverflow{huge}));
}
