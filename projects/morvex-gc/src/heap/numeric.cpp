// Roots and releases of numeric payloads.
#include "base/src/try.hpp"
#include "morvex-gc/src/heap/state.hpp"

namespace morvex_gc {

// Counts refusals where the payload exists but is of the wrong sort. Unknown payloads are refused
// without being counted.
std::unexpected<GcError> GcHeap::mismatch() noexcept {
  ++accounting_.lifecycle_mismatches;
  return std::unexpected(GcError::lifecycle_mismatch());
}

auto GcHeap::register_numeric_root(std::uint64_t* payload, std::uint8_t kind) -> Outcome<std::uint64_t> {
  const ObjectHeader* header = find_live(payload);
  if (!header) return std::unexpected(GcError::unknown_allocation());
  if (header->kind != PayloadKind::Numeric || header->lifecycle != Lifecycle::Published) return mismatch();
  // A number may have several roots; each call adds one and needs its own unregistering.
  return roots_.add(payload, kind);
}

auto GcHeap::unregister_one_numeric_root(std::uint64_t* payload) -> Outcome<void> {
  const ObjectHeader* header = find_live(payload);
  if (!header) return std::unexpected(GcError::unknown_allocation());
  if (header->roots == 0) return mismatch();  // only published numbers can have any
  // Takes the lowest entry, which needn't be the one that the caller's own registration made.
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

// The memory isn't listed as free here; the next sweep does that. The segment may be closed before
// this returns, so the header mustn't be touched afterwards.
void GcHeap::release(ObjectHeader& header) noexcept {
  header.mark = 0;
  header.state = ObjectHeader::released;
  --segments_.slots()[header.segment].live;
  if (!controller_.suppressed()) try_reclaim_segment(header.segment, header.segment_generation);
}

void GcHeap::try_reclaim_segment(std::uint32_t segment, std::uint32_t generation) {
  SegmentStorage* found = segments_.find(segment, generation);
  if (!found || found->live != 0) return;
  // The lists may hold ranges of the closing segment. Those of other segments are forgotten with
  // them until a sweep lists them again.
  segments_.forget_free_ranges();
  close(*found);
}

void GcHeap::close(SegmentStorage& segment) noexcept {
  // Must come first, since closing wipes the segment and its size.
  accounting_.arena_bytes -= segment.size;
  segments_.close(segment);
}

}  // namespace morvex_gc
