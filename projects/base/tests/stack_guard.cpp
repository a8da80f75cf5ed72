/*
 * Runs a guarded recursion on threads with stacks of one and four mebibytes and checks that it
 * stops with the reserve still free, yet not before half of the usable stack is counted. descend()
 * adds up its frames until StackGuard::low() holds, and use_the_reserve() then really writes into
 * the reserve at the deepest point.
 */
#include "base/src/stack_guard.hpp"

#include <gtest/gtest.h>
#include <pthread.h>

namespace {

[[gnu::noinline]] void use_the_reserve() {
  // The 64 KiB left out are room for the frames already on the stack when the guard answers.
  volatile char reserve[StackGuard::reserve - 64 * 1024];
  for (std::size_t i = 0; i < sizeof reserve; i += 1024) reserve[i] = 1;
}

// Goes down until the guard refuses.
[[gnu::noinline]] std::size_t descend(std::size_t used) {
  volatile char frame[4096];
  frame[0] = 0;
  if (StackGuard::low()) {
    use_the_reserve();
    return used;
  }
  const std::size_t result = descend(used + sizeof frame);
  // Work after the call keeps the recursion from becoming a loop, which would use no stack.
  frame[1] = 0;
  return result;
}

std::size_t usable_in_thread(std::size_t stack_size) {
  pthread_attr_t attributes;
  pthread_attr_init(&attributes);
  pthread_attr_setstacksize(&attributes, stack_size);
  std::size_t used = 0;
  pthread_t thread;
  const auto run = [](void* used) -> void* {
    *static_cast<std::size_t*>(used) = descend(0);
    return nullptr;
  };
  EXPECT_EQ(pthread_create(&thread, &attributes, run, &used), 0);
  pthread_join(thread, nullptr);
  pthread_attr_destroy(&attributes);
  return used;
}

TEST(StackGuard, StopsBeforeTheReserveOfEachThreadsOwnStack) {
  constexpr std::size_t mebibyte = 1 << 20;
  for (const std::size_t size : {1 * mebibyte, 4 * mebibyte}) {
    const std::size_t used = usable_in_thread(size);
    EXPECT_LE(used, size - StackGuard::reserve);
    EXPECT_GE(used, (size - StackGuard::reserve) / 2);
  }
  EXPECT_FALSE(StackGuard::low());
  EXPECT_GT(descend(0), 0u);
}

}  // namespace
