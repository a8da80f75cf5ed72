/*
 * Replaces the global operator new and delete of the program with versions on malloc and free that
 * count down a limit kept for each thread. ScarceMemory sets that limit and lifts it again.
 */
#include "scarce_memory.hpp"

#include <cstdint>
#include <cstdlib>
#include <new>

namespace {

thread_local size_t requests_left = SIZE_MAX;  // SIZE_MAX: plenty

void* allocate(size_t size) noexcept {
  if (requests_left == 0) return nullptr;
  // SIZE_MAX isn't counted down, so plenty stays plenty.
  if (requests_left != SIZE_MAX) --requests_left;
  // malloc(0) may give null, which would look like memory running out.
  return std::malloc(size ? size : 1);
}

}  // namespace

void* operator new(size_t size) {
  if (void* memory = allocate(size)) return memory;
  throw std::bad_alloc();
}
void* operator new(size_t size, const std::nothrow_t&) noexcept { return allocate(size); }
void operator delete(void* memory) noexcept { std::free(memory); }
void operator delete(void* memory, size_t) noexcept { std::free(memory); }

namespace morvex_engine {

ScarceMemory::ScarceMemory(size_t left) { requests_left = left; }
ScarceMemory::~ScarceMemory() { requests_left = SIZE_MAX; }

}  // namespace morvex_engine
