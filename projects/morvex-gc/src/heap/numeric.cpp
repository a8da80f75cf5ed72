// Roots and releases of numeric payloads. An address is looked up among the heap's segments before the header in front
// of it is read: the memory may be gone.
#include "base/src/try.hpp"
#include "morvex-gc/src/heap/state.hpp"

namespace morvex_gc {

ObjectHeader* GcHeap::find_live(const void* payload) noexcept {
  const SegmentStorage* segment = segments_.find(payload);
  if (!segment) return nullptr;
  const auto offset = static_cast<std::uint64_t>(static_cast<const std::byte*>(payload) - segment->buffer);
  if (offset < sizeof(ObjectHeader) || offset >= segment->used || offset % 8 != 0) return nullptr;
  ObjectHeader& header = ObjectHeader::of(const_cast<void*>(payload));
  const bool matches = header.heap_id == heap_id_ && header.state == ObjectHeader::live &&
                       header.segment == segment->index && header.segment_generation == segment->generation;
  return matches ? &header : nullptr;
}

std::unexpected<GcError> GcHeap::mismatch() noexcept {
  ++accounting_.lifecycle_mismatches;
  return std::unexpected(GcError::lifecycle_mismatch());
}

auto GcHeap::register_numeric_root(std::uint64_t* payload, std::uint8_t kind) -> Outcome<std::uint64_t> {
  const ObjectHeader* header = find_live(payload);
  if (!header) return std::unexpected(GcError::unknown_allocation());
  if (header->kind != PayloadKind::Numeric || header->lifecycle != Lifecycle::Published) return mismatch();
  return roots_.add(payload, kind);
}

auto GcHeap::unregister_one_numeric_root(std::uint64_t* payload) -> Outcome<void> {
  const ObjectHeader* header = find_live(payload);
  if (!header) return std::unexpected(GcError::unknown_allocation());
  if (header->roots == 0) return mismatch();  // only published numbers can have any
  roots_.remove(header->first_root);
  return {};
}

auto GcHeap::release_temporary_numeric(std::uint64_t* payload) -> Outcome<void> {
  ObjectHeader* header = find_live(payload);
  if (!header) return std::unexpected(GcError::unknown_allocation());
  if (header->kind != PayloadKind::Numeric || header->lifecycle != Lifecycle::Temporary) return mismatch();
  release(*header);
  return {};
}

void GcHeap::release(ObjectHeader& header) noexcept {
  header.mark = 0;
  header.state = ObjectHeader::released;
  --segments_.slots()[header.segment].live;
  if (!controller_.suppressed()) try_reclaim_segment(header.segment, header.segment_generation);
}

void GcHeap::try_reclaim_segment(std::uint32_t segment, std::uint32_t generation) {
  SegmentStorage* found = segments_.find(segment, generation);
  if (!found || found->live != 0) return;
  segments_.forget_free_ranges();
  close(*found);
}

void GcHeap::close(SegmentStorage& segment) noexcept {
  accounting_.arena_bytes -= segment.size;
  segments_.close(segment);
}

}  // namespace morvex_gc
