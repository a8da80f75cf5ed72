/*
 * Checks both texts of an error, the message and the structural form, against exact strings, for
 * errors with two numbers and errors with none.
 */
#include "morvex-gc/src/error.hpp"

#include <gtest/gtest.h>

namespace morvex_gc {
namespace {

TEST(GcError, HasTwoTexts) {
  // The two numbers of a case differ, so swapped ones would show; the generation of a stale object
  // has another name in each text.
  const struct {
    GcError error;
    std::string_view message, structural;
  } cases[] = {
      {GcError::arena_bytes_limit(9, 8), "arena bytes limit: requested_total=9 limit=8",
       "ArenaBytesLimit { requested_total: 9, limit: 8 }"},
      {GcError::limb_limit(9, 8), "limb limit: requested=9 limit=8", "LimbLimit { requested: 9, limit: 8 }"},
      {GcError::stale_object(3, 0), "stale object: index=3 generation=0",
       "StaleObject { index: 3, expected_generation: 0 }"},
      {GcError::invalid_capacity(), "invalid capacity", "InvalidCapacity"},
      {GcError::wrong_heap(), "graph domain block belongs to a different heap", "WrongHeap"},
  };
  for (const auto& [error, message, structural] : cases) {
    EXPECT_EQ(error.message(), message);
    EXPECT_EQ(error.structural_text(), structural);
  }
}

}  // namespace
}  // namespace morvex_gc
