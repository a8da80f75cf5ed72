/*
 * Checks that number storage can back a 2 by 2 array: four zeros fit and read back as exact
 * integers, while three are refused for four places.
 */
#include "morvex-engine/src/runtime/values/ndarray_number.hpp"

#include <gtest/gtest.h>

#include "morvex-ndarray/src/array.hpp"

namespace morvex_engine {
namespace {

TEST(NumberInMemoryStorage, BacksAnArrayOfItsSize) {
  const auto array = morvex_ndarray::array2d_from_storage(2, 2, NumberInMemoryStorage::zeros(4), {});
  ASSERT_TRUE(array);
  EXPECT_EQ(array->len, 4u);
  for (const auto& element : array->storage.elements) EXPECT_EQ(element.as_exact_integer(), 0);
  EXPECT_FALSE(morvex_ndarray::array2d_from_storage(2, 2, NumberInMemoryStorage::zeros(3), {}));
}

}  // namespace
}  // namespace morvex_engine
