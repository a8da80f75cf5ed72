// Runs a check on a stack of 4 MiB, as the workers of Node.js have.
#pragma once

#include <gtest/gtest.h>
#include <pthread.h>

namespace zun_dialect_mathematica {

template <void (*check)()>
void run_on_small_stack() {
#ifdef __SANITIZE_ADDRESS__
  constexpr size_t stack = 64 << 20;  // frames are many times as large
#else
  constexpr size_t stack = 4 << 20;
#endif
  pthread_attr_t attributes;
  pthread_attr_init(&attributes);
  pthread_attr_setstacksize(&attributes, stack);
  pthread_t thread;
  const auto run = [](void*) -> void* { return check(), nullptr; };
  ASSERT_EQ(pthread_create(&thread, &attributes, run, nullptr), 0);
  pthread_join(thread, nullptr);
  pthread_attr_destroy(&attributes);
}

}  // namespace zun_dialect_mathematica
