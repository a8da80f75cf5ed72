/*
 * Checks that a pattern nested 200'000 levels deep can be dropped, also while its inner part is
 * held elsewhere.
 */
#include "morvex-rewriter/src/pattern.hpp"

#include <gtest/gtest.h>

namespace morvex_rewriter {
namespace {

TEST(TermPattern, DeepPatternsAreDroppedWithoutRecursion) {
  TermPattern pattern;
  for (int level = 0; level < 200'000; ++level) pattern = TermPattern::collection({pattern});
  const TermPattern shared = pattern.inner();
  // Frees the outermost node alone; the rest goes with `shared`.
  pattern = {};
  EXPECT_EQ(shared.kind(), TermPattern::Kind::Collection);
}

}  // namespace
}  // namespace morvex_rewriter
