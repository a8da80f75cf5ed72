/*
 * Throws past both guards and checks that each did its work; the move-only pointer shows that
 * Restore needs no copy.
 */
#include "base/src/scope_guard.hpp"

#include <gtest/gtest.h>

#include <memory>
#include <stdexcept>

namespace {

TEST(ScopeGuard, UndoesWhenAnExceptionPasses) {
  auto owner = std::make_unique<int>(1);
  int closed = 0;
  try {
    Restore keep(owner, std::make_unique<int>(2));
    OnExit close([&] { ++closed; });
    EXPECT_EQ(*owner, 2);
    // Emptying the variable doesn't touch the saved value.
    owner.reset();
    throw std::runtime_error("");
  } catch (const std::runtime_error&) {
  }
  EXPECT_EQ(*owner, 1);
  EXPECT_EQ(closed, 1);
}

}  // namespace
