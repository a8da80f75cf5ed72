/*
 * Checks how heaps are found by id and payloads by address through the static calls of GcHeap. A
 * payload pointer may outlive its heap, so lookups and drops have to cope with an owner that is
 * borrowed, destroyed or out of reach at thread exit. Tests that depend on exact heap ids or on
 * the order of teardown run in a thread of their own.
 */
#include <gtest/gtest.h>

#include <optional>
#include <thread>

#include "morvex-gc/src/heap/state.hpp"

namespace morvex_gc {
namespace {

std::uint64_t* rooted(GcHeap& heap) {
  std::uint64_t* payload = *heap.allocate_traced_numeric(3);
  EXPECT_TRUE(heap.register_numeric_root(payload, 9));
  return payload;
}

TEST(Registry, IdsAreUsedAgain) {
  // A new thread has no heaps yet, so ids start at 0 whatever other tests have made.
  std::thread([] {
    std::optional a = GcHeap::new_shared();
    const HeapHandle b = GcHeap::new_shared();
    EXPECT_EQ((*a)->heap_id(), 0u);
    EXPECT_EQ(b->heap_id(), 1u);
    a.reset();
    // Id 0 came free with the reset and is given out again while b still holds 1.
    EXPECT_EQ(GcHeap::new_shared()->heap_id(), 0u);
    EXPECT_EQ(GcHeap::shared_default(), GcHeap::shared_default());
    EXPECT_EQ(GcHeap::unregister_one_numeric_root_registered(7, nullptr).error(), GcError::unknown_allocation());
  }).join();
}

TEST(Registry, NumbersThatGoWhileTheHeapIsBorrowedAreCounted) {
  const HeapHandle heap = GcHeap::new_shared();
  std::uint64_t* payload = rooted(*heap);
  {
    // Shared borrows can overlap, but an exclusive one fails while this one lives, and so does the
    // removal of a root.
    const auto borrow = HeapBorrow::shared(*heap);
    EXPECT_TRUE(HeapBorrow::shared(*heap));
    EXPECT_EQ(HeapBorrow::exclusive(*heap).error(), GcError::heap_busy());
    EXPECT_EQ(GcHeap::unregister_one_numeric_root_registered(heap->heap_id(), payload).error(), GcError::heap_busy());
    // The drop cannot take effect during the borrow, so it is counted as a leak and the root
    // stays. The direct record after it makes the second.
    GcHeap::drop_numeric(payload, true);
    GcHeap::record_drop_busy_leak(heap->heap_id());
  }
  EXPECT_EQ(heap->accounting().busy_leaks, 2u);
  EXPECT_EQ(heap->collect().numeric_freed, 0u);
  GcHeap::drop_numeric(payload, true);
  EXPECT_EQ(heap->collect().numeric_freed, 1u);
}

TEST(Registry, PayloadsOutliveTheirHeapUnread) {
  std::optional heap = GcHeap::new_shared();
  std::uint64_t* payload = rooted(**heap);
  EXPECT_EQ(GcHeap::find_owner(payload).value(), *heap);
  heap.reset();
  EXPECT_EQ(GcHeap::find_owner(payload).error(), GcError::unknown_allocation());
  // The heap is gone, so this must do nothing and must not read the payload.
  GcHeap::drop_numeric(payload, true);
}

TEST(Registry, CopiesComeWithTheirRoot) {
  const HeapHandle heap = GcHeap::new_shared();
  const std::uint64_t limbs[3] = {1, 2, 3};
  for (std::uint64_t capacity : {0, 2})
    EXPECT_EQ(heap->alloc_copy_in(limbs, capacity).error(), GcError::invalid_capacity());
  std::uint64_t* copy = *heap->alloc_copy_in(limbs, 5);
  EXPECT_EQ(std::vector(copy, copy + 5), (std::vector<std::uint64_t>{1, 2, 3, 0, 0}));
  EXPECT_EQ(heap->collect().numeric_freed, 0u);

  // What its owner dropped is used again for the next number of that size, and unknown to everybody else.
  GcHeap::drop_numeric(copy, true);
  EXPECT_EQ(heap->register_numeric_root(copy, 9).error(), GcError::unknown_allocation());
  EXPECT_EQ(*heap->alloc_copy_in(limbs, 5), copy);
  // The reused payload has a root again, just as a new copy has. Once it is dropped again, the
  // next collection frees it.
  EXPECT_EQ(heap->collect().numeric_freed, 0u);
  GcHeap::drop_numeric(copy, true);
  EXPECT_EQ(heap->collect().numeric_freed, 1u);
  EXPECT_EQ(heap->accounting().arena_bytes, 0u);
}

// Made before the thread's heaps, so destroyed after them.
TEST(Registry, PayloadsOutliveTheirThreadsHeaps) {
  struct Late {
    std::uint64_t* payload = nullptr;
    HeapHandle session;
    GcError* seen = nullptr;
    ~Late() {
      if (!payload) return;
      GcHeap::drop_numeric(payload, true);
      *seen = GcHeap::find_owner(payload).error();
      GcHeap::record_drop_busy_leak(0);
    }
  };
  // Starts as an error other than the expected one, so the test fails if the destructor never
  // writes to it.
  GcError seen = GcError::heap_busy();
  std::thread([&seen] {
    // This has to be reached before the first heap call below. Otherwise late would be destroyed
    // while the heaps still stand, and its lookup would not find the registry unavailable.
    static thread_local Late late;
    late.seen = &seen;
    late.session = GcHeap::new_shared();
    late.payload = rooted(*GcHeap::shared_default());
  }).join();
  EXPECT_EQ(seen, GcError::registry_unavailable());
}

}  // namespace
}  // namespace morvex_gc
