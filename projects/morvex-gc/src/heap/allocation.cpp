#include <cassert>
#include <cstring>
#include <new>

#include "base/src/try.hpp"
#include "morvex-gc/src/heap/state.hpp"

namespace morvex_gc {

auto GcHeap::numeric_bytes(std::uint64_t limbs) const -> Outcome<std::uint64_t> {
  if (limbs == 0) return std::unexpected(GcError::invalid_capacity());
  if (limbs > limits_.limb_limit) return std::unexpected(GcError::limb_limit(limbs, limits_.limb_limit));
  if (limbs >= std::uint64_t{1} << 61) return std::unexpected(GcError::invalid_capacity());
  return 8 * limbs;
}

// Whether `total` bytes fit into a segment that exists (true) or may have a new one (false). A full heap collects once
// before it refuses, unless the new segment alone is beyond the limit.
auto GcHeap::make_room(std::uint8_t allocation_class, std::uint64_t total) -> Outcome<bool> {
  const std::uint64_t size = SegmentStore::size_for(total);
  for (bool last_try = controller_.suppressed() || size > limits_.arena_bytes_limit;; last_try = true) {
    if (segments_.has_room(allocation_class, total)) return true;
    const std::uint64_t count = segments_.count() + 1, bytes = accounting_.arena_bytes + size;
    const bool too_many = count > limits_.segment_count_limit;
    if (!too_many && bytes <= limits_.arena_bytes_limit) return false;
    if (last_try)
      return std::unexpected(too_many ? GcError::segment_count_limit(count, limits_.segment_count_limit)
                                      : GcError::arena_bytes_limit(bytes, limits_.arena_bytes_limit));
    collect();
  }
}

auto GcHeap::reserve(std::uint8_t allocation_class, std::uint64_t total) -> Outcome<SegmentStore::Reservation> {
  if (auto room = segments_.reserve(allocation_class, total)) return *room;
  if (!TRY(make_room(allocation_class, total))) {
    const std::uint64_t size = segments_.open(allocation_class, SegmentStore::size_for(total)).size;
    ++accounting_.segments_created;
    accounting_.arena_bytes += size;
    accounting_.peak_arena_bytes = std::max(accounting_.peak_arena_bytes, accounting_.arena_bytes);
  }
  return *segments_.reserve(allocation_class, total);
}

auto GcHeap::allocate_payload(std::uint8_t allocation_class, PayloadKind kind, std::uint64_t bytes, std::uint32_t tag,
                              Lifecycle lifecycle) -> Outcome<PayloadAllocation> {
  if (bytes > 0xFFFFFFFF) return std::unexpected(GcError::invalid_capacity());
  const auto room = TRY(reserve(allocation_class, sizeof(ObjectHeader) + ((bytes + 7) & ~std::uint64_t{7})));
  const std::uint32_t segment = room.segment->index, generation = room.segment->generation;
  ++room.segment->live;
  auto* header = new (room.start) ObjectHeader{
      .segment = segment,
      .segment_generation = generation,
      .heap_id = heap_id_,
      .kind = kind,
      .bytes = static_cast<std::uint32_t>(room.total - sizeof(ObjectHeader)),
      .align = 8,
      .mark = 0,
      .state = ObjectHeader::live,
      .tag = tag,
      .lifecycle = lifecycle,
      .traced = false,
      .roots = 0,
      .first_root = 0,
  };

  const std::uint64_t counted = bytes + sizeof(ObjectHeader);
  ++accounting_.total_allocations;
  accounting_.total_allocated_bytes += counted;
  ++controller_.allocations_since_collection;
  controller_.bytes_since_collection += counted;
  if (controller_.bytes_since_collection >= controller_.collection_threshold_bytes)
    controller_.collection_requested = true;
  if (controller_.due()) collect();
  return PayloadAllocation{segment, generation, header->payload()};
}

auto GcHeap::allocate_traced_numeric(std::uint64_t limbs, std::uint64_t overwritten) -> Outcome<NumericAllocation> {
  assert(overwritten <= limbs);
  const std::uint64_t bytes = TRY(numeric_bytes(limbs));
  const PayloadAllocation payload =
      TRY(allocate_payload(numeric_class, PayloadKind::Numeric, bytes, ObjectHeader::numeric_tag, Lifecycle::Published));
  ObjectHeader::of(payload.ptr).traced = true;
  auto* first = reinterpret_cast<std::uint64_t*>(payload.ptr);
  std::memset(first + overwritten, 0, 8 * (limbs - overwritten));
  return NumericAllocation{first, limbs, payload.segment, payload.segment_generation, heap_id_};
}

auto GcHeap::check_room(std::uint64_t limbs) -> Outcome<void> {
  const auto borrow = TRY(HeapBorrow::exclusive(*this));
  TRY(make_room(numeric_class, TRY(numeric_bytes(limbs)) + sizeof(ObjectHeader)));
  return {};
}

}  // namespace morvex_gc
