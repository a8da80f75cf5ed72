// Runs a check on a stack of 4 MiB, as the workers of Node.js have.
#pragma once

#include <gtest/gtest.h>
#include <pthread.h>

#include <functional>

inline void run_on_small_stack(std::function<void()> check) {
#ifdef __SANITIZE_ADDRESS__
  constexpr size_t stack = 64 << 20;  // frames are many times as large
#else
  constexpr size_t stack = 4 << 20;
#endif
  pthread_attr_t attributes;
  pthread_attr_init(&attributes);
  pthread_attr_setstacksize(&attributes, stack);
  pthread_t thread;
  const auto run = [](void* work) -> void* { return (*static_cast<std::function<void()>*>(work))(), nullptr; };
  ASSERT_EQ(pthread_create(&thread, &attributes, run, &check), 0);
  pthread_join(thread, nullptr);
  pthread_attr_destroy(&attributes);
}
