// One pass marks what objects refer to, frees the other objects, and then walks every segment once. The walk releases
// published numbers that have neither a root nor a mark, joins neighbouring free memory and clears the marks. Roots of
// numbers needn't be visited: a payload's header counts them.
#include <algorithm>
#include <chrono>

#include "morvex-gc/src/heap/state.hpp"

namespace morvex_gc {

// Keeps its own stack of objects still to be traced, so a long chain of references doesn't deepen
// the call stack.
class MarkingTracer final : public Tracer {
 public:
  explicit MarkingTracer(GcHeap& heap) : heap_(heap), slots_(heap.objects_.slots) {}

  void mark_object(GcObjectId object) override {
    if (object.index >= slots_.size()) return;
    ObjectSlot& slot = slots_[object.index];
    // Ids of an earlier generation and empty slots are passed over. The mark is set before the
    // object is pushed, so an object is pushed once at most and cycles come to an end.
    if (slot.generation != object.generation || !slot.payload || slot.marked) return;
    slot.marked = true;
    mark_allocation(slot.payload);
    waiting_.push_back(object);
  }

  void mark_allocation(std::byte* payload) override {
    ObjectHeader* header = payload ? heap_.find_live(payload) : nullptr;
    if (!header) return;
    header->mark = 1;
    // A graph block's tag is its slot. Marking the slot as well keeps sweep_objects from releasing
    // a block that was reached by its address.
    if (header->kind == PayloadKind::GraphBlock && header->tag < slots_.size()) slots_[header->tag].marked = true;
  }

  void follow(ObjectGraph& graph) {
    while (!waiting_.empty()) {
      // Copied and popped before the call, because tracing may push more objects and move the
      // stack's memory.
      const GcObjectId object = waiting_.back();
      waiting_.pop_back();
      graph.trace_object(object, *this);
    }
  }

 private:
  GcHeap& heap_;
  std::vector<ObjectSlot>& slots_;
  std::vector<GcObjectId> waiting_;
};

GcCollectionStats GcHeap::collect() {
  EmptyObjectGraph graph;
  return collect_traced(graph);
}

GcCollectionStats GcHeap::collect_traced(ObjectGraph& graph) {
  const auto start = std::chrono::steady_clock::now();
  GcCollectionStats stats;
  const bool deferred = controller_.defer_count != 0;
  // Suppression wins over everything. A deferred collection runs even when the controller's mode
  // is disabled.
  if (controller_.suppress_count != 0 || (!deferred && controller_.mode == GcController::disabled)) {
    stats.mode = 2;
  } else {
    stats.mode = deferred ? 1 : controller_.mode;
    // Slots that survived the last collection still have their marks; headers had theirs cleared
    // by the sweep.
    for (ObjectSlot& slot : objects_.slots) slot.marked = false;
    MarkingTracer tracer(*this);
    for (const ObjectRoot& root : roots_.object_roots) tracer.mark_object(root.object);
    tracer.follow(graph);
    // Objects go first, so that the walk over the segments can join the memory of their blocks in
    // the same collection.
    sweep_objects(stats);
    sweep_segments(stats);
  }
  // Reset even when nothing was swept, or the byte count would stay over its threshold and request
  // a collection at each allocation.
  controller_.bytes_since_collection = 0;
  controller_.allocations_since_collection = 0;
  controller_.collection_requested = false;

  const auto elapsed = std::chrono::steady_clock::now() - start;
  stats.elapsed_ns = static_cast<std::uint64_t>(std::chrono::duration_cast<std::chrono::nanoseconds>(elapsed).count());
  ++accounting_.collections;
  accounting_.collection_ns += stats.elapsed_ns;
  accounting_.segments_reclaimed += stats.segments_reclaimed;
  stats.arena_bytes = accounting_.arena_bytes;
  stats.peak_arena_bytes = accounting_.peak_arena_bytes;
  stats.peak_scratch_bytes = accounting_.peak_scratch_bytes;
  return stats;
}

void GcHeap::sweep_objects(GcCollectionStats& stats) {
  for (std::uint32_t index = 0; index < objects_.slots.size(); ++index) {
    ObjectSlot& slot = objects_.slots[index];
    if (!slot.payload || slot.marked) continue;
    ObjectHeader* header = find_live(slot.payload);
    // Only graph blocks are released here. A number in an object's slot is left to sweep_segments,
    // which judges it by its own roots and mark.
    if (header && header->kind == PayloadKind::GraphBlock) release(*header);
    // The new generation makes old ids of this slot stale. After 0xFFFFFFFF the sum wraps to 0 and
    // becomes 1, so 0 is never given.
    slot = {nullptr, std::max(slot.generation + 1, 1u), false};
    objects_.free_slots.push_back(index);
    ++stats.objects_freed;
  }
}

void GcHeap::sweep_segments(GcCollectionStats& stats) {
  // The lists point at ranges that are about to be joined or closed. The walk builds them anew.
  segments_.forget_free_ranges();
  auto& segments = segments_.slots();
  // The lists give out what was added last, so the first segments fill up and the last ones come free.
  for (std::size_t index = segments.size(); index-- > 0;) {
    SegmentStorage& segment = segments[index];
    if (!segment.buffer) continue;
    const bool was_empty = segment.live == 0;
    std::byte* const end = segment.buffer + segment.used;
    std::byte* free_from = nullptr;
    // Steps from header to header by their extents and stops at `used`, because the tail behind it
    // has no headers.
    for (std::byte* at = segment.buffer; end - at >= static_cast<std::ptrdiff_t>(sizeof(ObjectHeader));) {
      auto& header = *reinterpret_cast<ObjectHeader*>(at);
      const bool taken = header.state != ObjectHeader::released;
      // Temporary numbers and graph blocks aren't traced, so they stay whatever their mark.
      if (taken && header.traced && header.roots == 0 && header.mark == 0) {
        header.state = ObjectHeader::released;
        --segment.live;
        ++stats.numeric_freed;
      }
      const std::uint64_t extent = header.extent();
      if (header.state == ObjectHeader::released) {
        if (!free_from) free_from = at;
      } else {
        header.mark = 0;
        // A run of free memory ends at the next taken header: two free extents of 64 bytes in
        // front of it become one range of 128.
        if (free_from) segments_.add_free_range(segment, free_from, static_cast<std::uint64_t>(at - free_from));
        free_from = nullptr;
      }
      at += extent;
    }
    if (segment.live == 0) {
      if (was_empty || controller_.suppressed()) ++stats.segments_reclaimed;
      close(segment);
    } else if (free_from) {
      // Free memory at the end goes back to the tail instead of a list: with `used` at 4096 and
      // the last 1024 bytes free, it drops to 3072.
      segment.used = static_cast<std::uint64_t>(free_from - segment.buffer);
    }
  }
}

}  // namespace morvex_gc
