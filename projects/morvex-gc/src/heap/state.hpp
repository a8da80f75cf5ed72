// GcHeap: the managed heap in which the numeric tower keeps the limbs of long numbers.
//
// Payloads are cut from segments of 256 KiB and more, each behind a header. A published payload is reclaimed by the
// first collection that finds it without a root; the memory is then used again, inside its segment or, when the
// segment is empty, for a new one. A heap takes no memory for segments before its first payload.
//
// Limits are checked before memory is asked for, and a failed call changes nothing. A full heap collects once before
// it refuses. Process memory running out is std::bad_alloc.
//
// A heap belongs to the thread that made it, lives as long as a HeapHandle to it, and is used by one at a time: whoever
// works on it holds a HeapBorrow. Payloads don't hold their heap; they find it through the thread's list of heaps.
#pragma once

#include <cstddef>
#include <cstdint>
#include <expected>
#include <span>
#include <utility>

#include "morvex-gc/src/error.hpp"
#include "morvex-gc/src/heap/header.hpp"
#include "morvex-gc/src/heap/segment_store.hpp"
#include "morvex-gc/src/root.hpp"
#include "morvex-gc/src/trace.hpp"

namespace morvex_gc {

struct GcHeapLimits {
  std::uint64_t arena_bytes_limit = std::uint64_t{256} << 20;
  std::uint64_t segment_count_limit = 4096;
  std::uint64_t limb_limit = std::uint64_t{1} << 26;
  std::uint64_t scratch_bytes_limit = std::uint64_t{64} << 20;  // carried, never read
};

// When a heap collects. Counts what was allocated since the last pass, headers included.
struct GcController {
  static constexpr std::uint8_t normal = 0, session_heap = 1, disabled = 2;

  std::uint64_t bytes_since_collection = 0;
  std::uint64_t allocations_since_collection = 0;
  std::uint64_t collection_threshold_bytes = std::uint64_t{16} << 20;
  std::uint32_t suppress_count = 0;
  std::uint32_t defer_count = 0;
  std::uint8_t mode = normal;
  bool collection_requested = false;

  bool suppressed() const { return suppress_count != 0 || defer_count != 0 || mode != normal; }
  bool due() const { return collection_requested && !suppressed(); }
};

struct GcCollectionStats {
  std::uint64_t segments_reclaimed = 0;  // without those that went as their last payload was released
  std::uint64_t objects_freed = 0;
  std::uint64_t numeric_freed = 0;
  std::uint64_t arena_bytes = 0;
  std::uint64_t peak_arena_bytes = 0;
  std::uint64_t elapsed_ns = 0;
  std::uint64_t peak_scratch_bytes = 0;
  std::uint8_t mode = 0;  // 0 collected, 1 the same on a deferred or session heap, 2 skipped
};

struct GcAccounting {
  std::uint64_t arena_bytes = 0;  // size of all segments that exist
  std::uint64_t peak_arena_bytes = 0;
  std::uint64_t total_allocations = 0;
  std::uint64_t total_allocated_bytes = 0;
  std::uint64_t segments_created = 0;
  std::uint64_t segments_reclaimed = 0;
  std::uint64_t collections = 0;
  std::uint64_t collection_ns = 0;
  std::uint64_t peak_scratch_bytes = 0;
  std::uint64_t lifecycle_mismatches = 0;
  std::uint64_t busy_leaks = 0;  // numbers dropped while the heap was borrowed: their roots stay
};

class GcHeap;

// A counted handle, for one thread; empty after a move.
class HeapHandle {
 public:
  HeapHandle() = default;
  HeapHandle(const HeapHandle& other) noexcept;
  HeapHandle(HeapHandle&& other) noexcept : heap_(std::exchange(other.heap_, nullptr)) {}
  HeapHandle& operator=(HeapHandle other) noexcept {
    std::swap(heap_, other.heap_);
    return *this;
  }
  ~HeapHandle();

  GcHeap* get() const { return heap_; }
  GcHeap* operator->() const { return heap_; }
  GcHeap& operator*() const { return *heap_; }
  explicit operator bool() const { return heap_ != nullptr; }
  bool operator==(const HeapHandle&) const = default;

 private:
  friend class GcHeap;
  explicit HeapHandle(GcHeap* heap) noexcept;

  GcHeap* heap_ = nullptr;
};

// Holds a heap for a stretch of code: once exclusively, or any number of times shared.
class HeapBorrow {
 public:
  static std::expected<HeapBorrow, GcError> exclusive(GcHeap& heap);  // HeapBusy when it is held in any way
  static std::expected<HeapBorrow, GcError> shared(GcHeap& heap);     // HeapBusy when it is held exclusively
  HeapBorrow(HeapBorrow&& other) noexcept : heap_(std::exchange(other.heap_, nullptr)) {}
  ~HeapBorrow();

 private:
  explicit HeapBorrow(GcHeap& heap) : heap_(&heap) {}
  GcHeap* heap_;
};

class GcHeap {
 public:
  template <class T>
  using Outcome = std::expected<T, GcError>;

  static constexpr std::uint8_t numeric_class = 2;      // the allocation class of numbers
  static constexpr std::uint8_t numeric_root_kind = 9;  // the root kind of numbers

  static HeapHandle new_shared(const GcHeapLimits& limits = {});
  static const HeapHandle& shared_default();  // the thread's own, made on first use

  GcHeap(const GcHeap&) = delete;
  GcHeap& operator=(const GcHeap&) = delete;
  ~GcHeap();

  std::uint32_t heap_id() const { return heap_id_; }
  const GcHeapLimits& limits() const { return limits_; }
  const GcAccounting& accounting() const { return accounting_; }
  GcController& controller() { return controller_; }
  const GcController& controller() const { return controller_; }
  RootRegistry& roots() { return roots_; }
  ObjectTable& objects() { return objects_; }

  // The operations from here to `collect_traced` need the exclusive borrow.

  // May collect before it returns; the new payload survives that.
  Outcome<std::byte*> allocate_payload(std::uint8_t allocation_class, PayloadKind kind, std::uint64_t bytes,
                                       std::uint32_t tag, Lifecycle lifecycle);
  // A published payload of zeroed limbs. Root it before anything else is allocated.
  Outcome<std::uint64_t*> allocate_traced_numeric(std::uint64_t limbs);

  Outcome<std::uint64_t> register_numeric_root(std::uint64_t* payload, std::uint8_t kind);  // returns the root's id
  Outcome<void> unregister_one_numeric_root(std::uint64_t* payload);
  Outcome<void> release_temporary_numeric(std::uint64_t* payload);
  void try_reclaim_segment(std::uint32_t segment, std::uint32_t generation);

  GcCollectionStats collect();
  GcCollectionStats collect_traced(ObjectGraph& graph);

  // The rest borrows the heap itself.

  // A rooted payload of limbs that the caller writes at once.
  Outcome<std::uint64_t*> allocate_rooted(std::uint64_t limbs);
  // A rooted payload of `capacity` limbs that begins with `source`; the limbs above are zero.
  Outcome<std::uint64_t*> alloc_copy_in(std::span<const std::uint64_t> source, std::uint64_t capacity);
  // Whether a payload of that many limbs would be granted now; collects if that helps. To be asked before long work.
  Outcome<void> check_room(std::uint64_t limbs);

  // The living heap of this thread that holds the payload. UnknownAllocation when none does, RegistryUnavailable after
  // the thread's heaps were torn down. Never reads the payload or its header.
  static Outcome<HeapHandle> find_owner(const std::uint64_t* payload);
  // Gives back the payload of a number that goes: its root, or the payload itself when it is a temporary one.
  // Can't fail; a payload whose heap is gone is left alone.
  static void drop_numeric(std::uint64_t* payload, bool rooted) noexcept;

  // The same by heap id.
  static Outcome<void> unregister_one_numeric_root_registered(std::uint32_t heap_id, std::uint64_t* payload);
  static Outcome<void> release_temporary_numeric_registered(std::uint32_t heap_id, std::uint64_t* payload);
  static void record_drop_busy_leak(std::uint32_t heap_id) noexcept;

 private:
  friend class HeapHandle;
  friend class HeapBorrow;
  friend class Registry;
  friend class MarkingTracer;

  explicit GcHeap(const GcHeapLimits& limits) : limits_(limits) {}

  static GcHeap* owner_of(const std::uint64_t* payload) noexcept;
  Outcome<std::uint64_t> numeric_bytes(std::uint64_t limbs) const;
  Outcome<bool> make_room(std::uint8_t allocation_class, std::uint64_t total);
  Outcome<ObjectHeader*> reserve_anew(std::uint8_t allocation_class, std::uint64_t total);
  Outcome<std::uint64_t*> allocate_uninitialized(std::uint64_t limbs);
  // The header of a live payload of this heap, or null. An address is looked up among the heap's segments before the
  // header in front of it is read: the memory may be gone.
  ObjectHeader* find_live(const void* payload) noexcept {
    const SegmentStorage* segment = segments_.find(payload);
    return segment ? live_header(*segment, payload) : nullptr;
  }
  ObjectHeader* live_header(const SegmentStorage& segment, const void* payload) const noexcept {
    const auto offset = static_cast<std::uint64_t>(static_cast<const std::byte*>(payload) - segment.buffer);
    if (offset < sizeof(ObjectHeader) || offset >= segment.used || offset % 8 != 0) return nullptr;
    ObjectHeader& header = ObjectHeader::of(const_cast<void*>(payload));
    const bool matches = header.heap_id == heap_id_ && header.state == ObjectHeader::live &&
                         header.segment == segment.index && header.segment_generation == segment.generation;
    return matches ? &header : nullptr;
  }
  std::unexpected<GcError> mismatch() noexcept;
  void release(ObjectHeader& header) noexcept;
  void close(SegmentStorage& segment) noexcept;
  void sweep_objects(GcCollectionStats& stats);
  void sweep_segments(GcCollectionStats& stats);

  SegmentStore segments_;
  RootRegistry roots_;
  ObjectTable objects_;
  GcController controller_;
  GcHeapLimits limits_;
  GcAccounting accounting_;
  std::uint32_t heap_id_ = 0;
  bool registered_ = false;
  std::int32_t borrows_ = 0;  // -1: exclusively
  std::uint64_t handles_ = 0;
};

inline HeapHandle::HeapHandle(GcHeap* heap) noexcept : heap_(heap) { ++heap_->handles_; }
inline HeapHandle::HeapHandle(const HeapHandle& other) noexcept : heap_(other.heap_) {
  if (heap_) ++heap_->handles_;
}
inline HeapHandle::~HeapHandle() {
  if (heap_ && --heap_->handles_ == 0) delete heap_;
}

inline std::expected<HeapBorrow, GcError> HeapBorrow::exclusive(GcHeap& heap) {
  if (heap.borrows_ != 0) return std::unexpected(GcError::heap_busy());
  heap.borrows_ = -1;
  return HeapBorrow(heap);
}
inline std::expected<HeapBorrow, GcError> HeapBorrow::shared(GcHeap& heap) {
  if (heap.borrows_ < 0) return std::unexpected(GcError::heap_busy());
  ++heap.borrows_;
  return HeapBorrow(heap);
}
inline HeapBorrow::~HeapBorrow() {
  if (heap_) heap_->borrows_ = heap_->borrows_ < 0 ? 0 : heap_->borrows_ - 1;
}

}  // namespace morvex_gc
