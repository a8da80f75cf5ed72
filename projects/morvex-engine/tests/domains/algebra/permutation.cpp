/*
 * Pins down the conventions that the group tests rely on: which fault is reported for a bad list
 * of images, the order of composition, and the removal of duplicates.
 */
#include "morvex-engine/src/domains/algebra/permutation.hpp"

#include <gtest/gtest.h>

#include "morvex-engine/tests/domains/algebra/permutations.hpp"

namespace morvex_engine::algebra {
namespace {

TEST(Permutations, TheFirstOffendingImageDecides) {
  // The length comes first, then images from left to right: in 0 3 0 the 3 is met before the
  // repeated 0, in 0 0 3 after it.
  const std::tuple<std::vector<uint32_t>, uint32_t, const char*> cases[] = {
      {{}, 0, "none"},
      {{2, 0, 1}, 3, "none"},
      {{0}, 2, "! PERMUTATION_INVALID group image_length"},
      {{0}, UINT32_MAX, "! PERMUTATION_INVALID group image_length"},
      {{2, 2}, 2, "! PERMUTATION_INVALID group image_out_of_range"},
      {{0, 3, 0}, 3, "! PERMUTATION_INVALID group image_out_of_range"},
      {{0, 0, 3}, 3, "! PERMUTATION_INVALID group not_bijective"},
  };
  for (const auto& [images, degree, want] : cases) EXPECT_EQ(refusal(validate_images(images, degree)), want);
}

TEST(Permutations, TheRightFactorActsFirst) {
  // Point 0 goes to 1 and then to 2. The opposite order would give [0 2 1].
  EXPECT_EQ(said(RawPerm::compose({{1, 2, 0}}, {{1, 0, 2}})), "[2 1 0]");
  EXPECT_EQ(said(RawPerm::compose({{1, 2, 0}}, {{1, 0}})), "! PERMUTATION_INVALID group degree_mismatch");
}

TEST(Permutations, RepeatedOnesAreDroppedInOrder) {
  const RawPerm a{{1, 0}}, b{{0, 1}}, c{{0, 1, 2}};
  EXPECT_EQ(said(dedupe_perms({a, b, a, c, b, a})), "[[1 0] [0 1] [0 1 2]]");
}

}  // namespace
}  // namespace morvex_engine::algebra
