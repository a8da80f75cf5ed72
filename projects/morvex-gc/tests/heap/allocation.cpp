#include <gtest/gtest.h>

#include <algorithm>
#include <span>
#include <vector>

#include "base/src/random.hpp"
#include "morvex-gc/src/heap/state.hpp"

namespace morvex_gc {
namespace {

constexpr std::uint64_t kib = 1024, mib = 1024 * kib;

std::uint64_t* keep(GcHeap& heap, std::uint64_t limbs) {
  std::uint64_t* payload = heap.allocate_traced_numeric(limbs).value();
  EXPECT_TRUE(heap.register_numeric_root(payload, GcHeap::numeric_root_kind));
  return payload;
}

TEST(GcHeap, PayloadsLieEndToEndInSegmentsOfTheirSize) {
  const HeapHandle heap = GcHeap::new_shared();
  const auto segment_of = [&](std::uint64_t limbs) {
    return ObjectHeader::of(*heap->allocate_traced_numeric(limbs)).segment;
  };
  EXPECT_EQ(heap->accounting().arena_bytes, 0u);
  std::uint64_t* first = *heap->allocate_traced_numeric(1);
  EXPECT_EQ(heap->accounting().arena_bytes, 256 * kib);
  EXPECT_EQ(ObjectHeader::of(first).segment, 0u);
  EXPECT_EQ(ObjectHeader::of(first).segment_generation, 1u);
  EXPECT_EQ(ObjectHeader::of(first).heap_id, heap->heap_id());
  EXPECT_EQ(*heap->allocate_traced_numeric(1) - first, 6);

  // Other classes have segments of their own.
  std::byte* other = *heap->allocate_payload(1, PayloadKind::GraphBlock, 5, 0, Lifecycle::Published);
  EXPECT_EQ(ObjectHeader::of(other).segment, 1u);
  EXPECT_EQ(*heap->allocate_payload(1, PayloadKind::GraphBlock, 8, 0, Lifecycle::Published) - other, 48);

  // The header counts: 2^15 - 5 limbs fill a segment of 256 KiB, 2^15 need one of 512.
  EXPECT_EQ(segment_of((1 << 15) - 5), 2u);
  EXPECT_EQ(heap->accounting().arena_bytes, 768 * kib);
  EXPECT_EQ(segment_of(1 << 15), 3u);
  EXPECT_EQ(heap->accounting().arena_bytes, 1280 * kib);
  // What fits a small segment stays out of the large one, although that has room.
  EXPECT_EQ(segment_of((1 << 15) - 5), 4u);
}

TEST(GcHeap, RefusesBeyondItsLimitsAndChangesNothing) {
  const HeapHandle heap = GcHeap::new_shared();
  keep(*heap, 1);
  const struct {
    std::uint64_t limbs;
    GcError refusal;
  } cases[] = {
      {0, GcError::invalid_capacity()},
      {(std::uint64_t{1} << 26) + 1, GcError::limb_limit((std::uint64_t{1} << 26) + 1, std::uint64_t{1} << 26)},
      {std::uint64_t{1} << 25, GcError::arena_bytes_limit(537133056, 256 * mib)},
  };
  for (const auto& [limbs, refusal] : cases) {
    EXPECT_EQ(heap->allocate_traced_numeric(limbs).error(), refusal);
    EXPECT_EQ(heap->check_room(limbs).error(), refusal);
  }
  EXPECT_EQ(heap->accounting().total_allocations, 1u);
  EXPECT_EQ(heap->accounting().collections, 0u);  // collecting couldn't have helped

  const HeapHandle narrow = GcHeap::new_shared({.segment_count_limit = 3});
  std::uint64_t* kept[3];
  for (auto& payload : kept) payload = keep(*narrow, 30000);
  EXPECT_EQ(narrow->allocate_traced_numeric(30000).error(), GcError::segment_count_limit(4, 3));
  EXPECT_EQ(narrow->accounting().collections, 1u);
  // With something to reclaim the same request is granted, in the freed slot, under a new generation.
  ASSERT_TRUE(narrow->unregister_one_numeric_root(kept[1]));
  EXPECT_TRUE(narrow->check_room(30000));
  const ObjectHeader& again = ObjectHeader::of(*narrow->allocate_traced_numeric(30000));
  EXPECT_EQ(again.segment, 1u);
  EXPECT_EQ(again.segment_generation, 4u);

  // A session's heap never collects by itself.
  narrow->controller().mode = GcController::session_heap;
  EXPECT_EQ(narrow->allocate_traced_numeric(30000).error(), GcError::segment_count_limit(4, 3));
  EXPECT_EQ(narrow->accounting().collections, 2u);
}

TEST(GcHeap, CollectsWhenEnoughWasAllocated) {
  const HeapHandle heap = GcHeap::new_shared();
  const std::uint64_t limbs = 2 * mib / 8 - 5;  // 2 MiB with the header
  for (int i = 0; i < 7; ++i) ASSERT_TRUE(heap->allocate_traced_numeric(limbs));
  EXPECT_EQ(heap->accounting().collections, 0u);
  std::uint64_t* last = *heap->allocate_traced_numeric(limbs);
  EXPECT_EQ(heap->accounting().collections, 1u);
  EXPECT_EQ(heap->controller().bytes_since_collection, 0u);
  EXPECT_FALSE(heap->controller().collection_requested);
  // Only the payload that set it off is left, and it can still be rooted.
  EXPECT_EQ(heap->accounting().arena_bytes, 2 * mib);
  EXPECT_TRUE(heap->register_numeric_root(last, 9));

  heap->controller().mode = GcController::session_heap;
  for (int i = 0; i < 8; ++i) ASSERT_TRUE(heap->allocate_traced_numeric(limbs));
  EXPECT_EQ(heap->accounting().collections, 1u);
  EXPECT_TRUE(heap->controller().collection_requested);
}

// Random sizes come and go. What is kept must keep its limbs, fresh payloads must be zero, and memory between survivors
// must be used again.
TEST(GcHeap, ReusesMemoryBetweenSurvivors) {
  Random random;
  struct Kept {
    std::uint64_t* ptr;
    std::uint64_t limbs, fill;
  };
  const HeapHandle heap = GcHeap::new_shared();
  std::vector<Kept> kept;
  for (std::uint64_t round = 1; round <= 100000; ++round) {
    const std::uint64_t limbs = 1 + random.below(random.one_in(50) ? 40000 : 200);
    const auto payload = heap->allocate_traced_numeric(limbs);
    ASSERT_TRUE(payload) << payload.error().message();
    const std::span words(*payload, limbs);
    ASSERT_TRUE(std::ranges::all_of(words, [](std::uint64_t limb) { return limb == 0; })) << "round " << round;
    std::ranges::fill(words, round);
    if (!random.one_in(4)) continue;
    ASSERT_TRUE(heap->register_numeric_root(*payload, 9));
    kept.push_back({*payload, limbs, round});
    if (kept.size() <= 2000) continue;
    std::swap(kept[random.below(kept.size())], kept.back());
    const Kept& gone = kept.back();
    ASSERT_TRUE(
        std::ranges::all_of(std::span(gone.ptr, gone.limbs), [&](std::uint64_t limb) { return limb == gone.fill; }));
    ASSERT_TRUE(heap->unregister_one_numeric_root(gone.ptr));
    kept.pop_back();
  }
  EXPECT_LT(heap->accounting().peak_arena_bytes, 64 * mib);  // of 400 MiB handed out
  for (const Kept& payload : kept) ASSERT_TRUE(heap->unregister_one_numeric_root(payload.ptr));
  heap->collect();
  EXPECT_EQ(heap->accounting().arena_bytes, 0u);
}

}  // namespace
}  // namespace morvex_gc
