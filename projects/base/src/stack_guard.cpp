#include "base/src/stack_guard.hpp"

#include <pthread.h>

bool StackGuard::low_at(std::uintptr_t here) {
  if (lowest_ != UINTPTR_MAX) return true;  // asked before, so `here` was compared with the real bound
  pthread_attr_t attributes;
  void* bottom = nullptr;
  std::size_t size = 0;
  if (pthread_getattr_np(pthread_self(), &attributes) == 0) {
    pthread_attr_getstack(&attributes, &bottom, &size);
    pthread_attr_destroy(&attributes);
  }
  // Without bounds (no /proc) only a little more than what is in use now can be relied on.
  lowest_ = bottom ? reinterpret_cast<std::uintptr_t>(bottom) + reserve : here - reserve;
  return here < lowest_;
}
