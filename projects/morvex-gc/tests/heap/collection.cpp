/*
 * Runs collections on small private heaps and checks what each one frees, through the returned
 * stats, the accounting and the errors of later calls. A traced numeric payload survives while a
 * root names it; a temporary one needs no root and stays until its owner releases it. Graph
 * objects live as long as a chain of references from an object root reaches them. The tests
 * compare exact root ids and byte counts, so the order of allocations, registrations and
 * collections within a test matters.
 */
#include <gtest/gtest.h>

#include "morvex-gc/src/heap/state.hpp"

namespace morvex_gc {
namespace {

TEST(Collection, ReclaimsWhatHasNoRoot) {
  const HeapHandle heap = GcHeap::new_shared();
  EXPECT_EQ(heap->collect().numeric_freed, 0u);
  std::uint64_t* payload = *heap->allocate_traced_numeric(3);
  // Each registration makes a root of its own, even for a payload that has one already. Payload
  // now holds ids 0 and 1, so the first collection after this frees only other.
  EXPECT_EQ(heap->register_numeric_root(payload, 9), 0u);
  EXPECT_EQ(heap->register_numeric_root(payload, 9), 1u);
  std::uint64_t* other = *heap->allocate_traced_numeric(3);
  EXPECT_EQ(heap->collect().numeric_freed, 1u);
  EXPECT_EQ(heap->register_numeric_root(other, 9).error(), GcError::unknown_allocation());

  // One of the two roots goes and the other still holds the payload, so the next collection frees
  // nothing.
  EXPECT_TRUE(heap->unregister_one_numeric_root(payload));
  EXPECT_EQ(heap->collect().numeric_freed, 0u);
  // Numeric roots are removed by a call of their own: unregister does not find id 1, while
  // unregister_numeric does, and only once.
  EXPECT_FALSE(heap->roots().unregister(1));
  EXPECT_TRUE(heap->roots().unregister_numeric(1));
  EXPECT_FALSE(heap->roots().unregister_numeric(1));
  // The payload is still allocated but has no root left, which counts as a lifecycle mismatch.
  // After the collection below, the same call reports an unknown allocation instead.
  EXPECT_EQ(heap->unregister_one_numeric_root(payload).error(), GcError::lifecycle_mismatch());
  EXPECT_EQ(heap->accounting().lifecycle_mismatches, 1u);

  const GcCollectionStats stats = heap->collect();
  EXPECT_EQ(stats.numeric_freed, 1u);
  EXPECT_EQ(stats.arena_bytes, 0u);
  EXPECT_EQ(stats.segments_reclaimed, 0u);  // it went with its last payload
  // The segment's memory is gone, and nobody may look at it.
  EXPECT_EQ(heap->register_numeric_root(payload, 9).error(), GcError::unknown_allocation());
  EXPECT_EQ(heap->unregister_one_numeric_root(payload).error(), GcError::unknown_allocation());
  // Ids go on from 2: dropped roots give no number back, and the failed registrations in between
  // have used none up.
  EXPECT_EQ(heap->register_numeric_root(*heap->allocate_traced_numeric(3), 9), 2u);
}

TEST(Collection, SeveralRootsOfOnePayloadGoLowestFirst) {
  const HeapHandle heap = GcHeap::new_shared();
  std::uint64_t* a = *heap->allocate_traced_numeric(1);
  std::uint64_t* b = *heap->allocate_traced_numeric(1);
  for (std::uint64_t* payload : {b, a, b, a}) ASSERT_TRUE(heap->register_numeric_root(payload, 9));  // ids 0 to 3
  ASSERT_TRUE(heap->unregister_one_numeric_root(b));
  ASSERT_EQ(heap->register_numeric_root(a, 9), 4u);  // takes the lowest entry
  // Removal goes by entry, not by id. Here a has ids 4, 1 and 3, and 4 sits in the entry that id 0
  // left, so 4 goes first and 1 and 3 remain.
  ASSERT_TRUE(heap->unregister_one_numeric_root(a));
  EXPECT_FALSE(heap->roots().unregister_numeric(4));
  EXPECT_TRUE(heap->roots().unregister_numeric(1));
  EXPECT_TRUE(heap->roots().unregister_numeric(3));
  EXPECT_EQ(heap->collect().numeric_freed, 1u);
  EXPECT_TRUE(heap->unregister_one_numeric_root(b));
}

TEST(Collection, TemporaryPayloadsBelongToTheirOwner) {
  const HeapHandle heap = GcHeap::new_shared();
  const auto temporary = [&] {
    const auto payload = heap->allocate_payload(GcHeap::numeric_class, PayloadKind::Numeric, 24,
                                                ObjectHeader::numeric_tag, Lifecycle::Temporary);
    return reinterpret_cast<std::uint64_t*>(*payload);
  };
  std::uint64_t* first = temporary();
  std::uint64_t* published = *heap->allocate_traced_numeric(3);
  // The two lifecycles do not mix: a published payload cannot be released as a temporary one, and
  // a temporary one can be neither rooted nor unrooted.
  EXPECT_EQ(heap->release_temporary_numeric(published).error(), GcError::lifecycle_mismatch());
  EXPECT_EQ(heap->register_numeric_root(first, 9).error(), GcError::lifecycle_mismatch());
  EXPECT_EQ(heap->unregister_one_numeric_root(first).error(), GcError::lifecycle_mismatch());
  // This frees published; first has no root either, but stays for its owner.
  EXPECT_EQ(heap->collect().numeric_freed, 1u);
  EXPECT_TRUE(heap->release_temporary_numeric(first));
  EXPECT_EQ(heap->release_temporary_numeric(first).error(), GcError::unknown_allocation());
  EXPECT_EQ(heap->accounting().arena_bytes, 0u);

  // A segment that goes with its last temporary payload takes its free ranges along.
  std::uint64_t* before = *heap->allocate_traced_numeric(100);
  std::uint64_t* last = temporary();
  // Only before goes here, and last keeps the segment until its own release. If the range that
  // before left stayed on offer, the next allocation of 100 could land in memory that is gone.
  EXPECT_EQ(heap->collect().numeric_freed, 1u);
  EXPECT_TRUE(heap->release_temporary_numeric(last));
  std::uint64_t* next = *heap->allocate_traced_numeric(100);
  EXPECT_EQ(heap->accounting().arena_bytes, 262144u);
  EXPECT_TRUE(heap->register_numeric_root(next, 9));
  (void)before;
}

TEST(Collection, TellsHowItRan) {
  // The rows fix an order of precedence. A suppress count reports 2 and frees nothing, even beside
  // a defer count; without one, a defer count reports 1, even over mode 2; with both at 0 the mode
  // itself is reported. So {0, 1, 2} reports 1 and frees the payload.
  const struct {
    std::uint32_t suppress_count, defer_count;
    std::uint8_t mode;
    int reported;
    std::uint64_t freed;
  } cases[] = {
      {0, 0, 0, 0, 1}, {0, 0, 1, 1, 1}, {0, 1, 0, 1, 1}, {0, 1, 2, 1, 1},
      {0, 0, 2, 2, 0}, {1, 0, 0, 2, 0}, {1, 1, 0, 2, 0},
  };
  for (const auto& row : cases) {
    const HeapHandle heap = GcHeap::new_shared();
    ASSERT_TRUE(heap->allocate_traced_numeric(3));
    GcController& controller = heap->controller();
    controller.suppress_count = row.suppress_count;
    controller.defer_count = row.defer_count;
    controller.mode = row.mode;
    controller.collection_requested = true;
    const GcCollectionStats stats = heap->collect();
    EXPECT_EQ(stats.mode, row.reported);
    EXPECT_EQ(stats.numeric_freed, row.freed);
    // With 0 reported the payload is freed too, yet no segment is counted as reclaimed.
    EXPECT_EQ(stats.segments_reclaimed, row.reported == 1 ? 1u : 0u);
    // A run that frees nothing still clears the request, resets the byte count and counts as a
    // collection.
    EXPECT_FALSE(controller.collection_requested);
    EXPECT_EQ(controller.bytes_since_collection, 0u);
    EXPECT_EQ(heap->accounting().collections, 1u);
  }
}

// Three objects in a chain and one that nothing refers to.
TEST(Collection, FollowsObjects) {
  // Object 0 marks 1, 1 marks 2, and 2 marks the number. The 1 beside each index is the generation
  // of a slot that has not been freed yet.
  struct Chain final : ObjectGraph {
    std::byte* number;
    void trace_object(GcObjectId object, Tracer& tracer) override {
      if (object.index < 2) tracer.mark_object({object.index + 1, 1});
      if (object.index == 2) tracer.mark_allocation(number);
    }
  } chain;
  const HeapHandle heap = GcHeap::new_shared();
  for (std::uint32_t i = 0; i < 4; ++i)
    heap->objects().slots.push_back({*heap->allocate_payload(1, PayloadKind::GraphBlock, 16, i, Lifecycle::Published)});
  chain.number = reinterpret_cast<std::byte*>(*heap->allocate_traced_numeric(3));
  heap->roots().object_roots.push_back({{0, 1}, 7, 0});

  GcCollectionStats stats = heap->collect_traced(chain);
  EXPECT_EQ(stats.objects_freed, 1u);
  EXPECT_EQ(stats.numeric_freed, 0u);
  EXPECT_EQ(heap->objects().free_slots, std::vector<std::uint32_t>{3});
  // Freeing the slot raises its generation from 1 to 2, so an id kept from before no longer
  // matches it.
  EXPECT_EQ(heap->objects().slots[3].generation, 2u);

  EXPECT_TRUE(heap->roots().unregister(7));
  // Without root 7 the whole chain goes in one collection, and the number with it, since object 2
  // was what marked it.
  stats = heap->collect_traced(chain);
  EXPECT_EQ(stats.objects_freed, 3u);
  EXPECT_EQ(stats.numeric_freed, 1u);
  EXPECT_EQ(stats.arena_bytes, 0u);
}

}  // namespace
}  // namespace morvex_gc
