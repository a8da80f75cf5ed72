/*
 * Hands out payloads of the managed heap and keeps its counts. Requests go through
 * allocate_payload, which tries the segments at hand first and then lets reserve_anew make room,
 * by a collection or a new segment within the limits. Numbers get their traced flag only after
 * that, and allocate_rooted adds a root at once. Since an allocation can collect, a published
 * number from an earlier call must have a root or it may be gone afterwards.
 */
#include <algorithm>
#include <cstring>

#include "base/src/try.hpp"
#include "morvex-gc/src/heap/poison.hpp"
#include "morvex-gc/src/heap/state.hpp"

namespace morvex_gc {

auto GcHeap::numeric_bytes(std::uint64_t limbs) const -> Outcome<std::uint64_t> {
  if (limbs == 0) return std::unexpected(GcError::invalid_capacity());
  if (limbs > limits_.limb_limit) return std::unexpected(GcError::limb_limit(limbs, limits_.limb_limit));
  // Matters when the limit itself is that high: 8 times 2^61 is 2^64, which wraps to 0.
  if (limbs >= std::uint64_t{1} << 61) return std::unexpected(GcError::invalid_capacity());
  return 8 * limbs;
}

// Whether `total` bytes fit into a segment that exists (true) or may have a new one (false). A full heap collects once
// before it refuses, unless the new segment alone is beyond the limit.
auto GcHeap::make_room(std::uint8_t allocation_class, std::uint64_t total) -> Outcome<bool> {
  const std::uint64_t size = SegmentStore::size_for(total);
  // At most two passes. After the collection everything is asked again, because it can free memory
  // inside open segments as well as close whole ones. Where collections are suppressed, the first
  // pass is already the last.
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

auto GcHeap::reserve_anew(std::uint8_t allocation_class, std::uint64_t total) -> Outcome<ObjectHeader*> {
  // Room may have appeared through the collection, in which case no segment is opened and the
  // reservation is just tried again.
  if (!TRY(make_room(allocation_class, total))) {
    const std::uint64_t size = segments_.open(allocation_class, SegmentStore::size_for(total)).size;
    ++accounting_.segments_created;
    accounting_.arena_bytes += size;
    accounting_.peak_arena_bytes = std::max(accounting_.peak_arena_bytes, accounting_.arena_bytes);
  }
  return segments_.reserve(allocation_class, total);
}

auto GcHeap::allocate_payload(std::uint8_t allocation_class, PayloadKind kind, std::uint64_t bytes, std::uint32_t tag,
                              Lifecycle lifecycle) -> Outcome<std::byte*> {
  // The header keeps the size in 32 bits.
  if (bytes > 0xFFFFFFFF) return std::unexpected(GcError::invalid_capacity());
  // Rounds the payload up to whole 8-byte words, which keeps the next header aligned: 20 bytes
  // become 24, and 64 with the header.
  const std::uint64_t total = sizeof(ObjectHeader) + ((bytes + 7) & ~std::uint64_t{7});
  ObjectHeader* header = segments_.reserve(allocation_class, total);
  if (!header) [[unlikely]]
    header = TRY(reserve_anew(allocation_class, total));
  // Reused memory can still be forbidden to the address sanitizer from its last payload.
  allow(header->payload(), total - sizeof(ObjectHeader));
  header->heap_id = heap_id_;
  header->kind = kind;
  header->align = 8;
  header->mark = 0;
  header->state = ObjectHeader::live;
  header->tag = tag;
  header->lifecycle = lifecycle;
  // The collection below can't take the new payload while this is false. A reused header still has
  // its old values, so each field read later must be set here.
  header->traced = false;
  header->roots = 0;

  const std::uint64_t counted = bytes + sizeof(ObjectHeader);
  ++accounting_.total_allocations;
  accounting_.total_allocated_bytes += counted;
  ++controller_.allocations_since_collection;
  controller_.bytes_since_collection += counted;
  if (controller_.bytes_since_collection >= controller_.collection_threshold_bytes) [[unlikely]]
    controller_.collection_requested = true;
  // Comes after the header is complete, since the sweep walks over it.
  if (controller_.due()) [[unlikely]]
    collect();
  return header->payload();
}

auto GcHeap::allocate_traced_numeric(std::uint64_t limbs) -> Outcome<std::uint64_t*> {
  std::uint64_t* payload = TRY(allocate_uninitialized(limbs));
  std::memset(payload, 0, 8 * limbs);
  return payload;
}

auto GcHeap::allocate_uninitialized(std::uint64_t limbs) -> Outcome<std::uint64_t*> {
  const std::uint64_t bytes = TRY(numeric_bytes(limbs));
  std::byte* payload = TRY(
      allocate_payload(numeric_class, PayloadKind::Numeric, bytes, ObjectHeader::numeric_tag, Lifecycle::Published));
  // Set any earlier, the collection in allocate_payload would free the number before it is
  // returned, as it has no root yet.
  ObjectHeader::of(payload).traced = true;
  return reinterpret_cast<std::uint64_t*>(payload);
}

// Most numbers go this way, so it is one function in the end.
[[gnu::flatten]] auto GcHeap::allocate_rooted(std::uint64_t limbs) -> Outcome<std::uint64_t*> {
  const auto borrow = TRY(HeapBorrow::exclusive(*this));
  std::uint64_t* payload = TRY(allocate_uninitialized(limbs));
  // Nothing between the allocation and this line collects, so the number is never exposed without
  // a root.
  roots_.add(payload, numeric_root_kind);
  return payload;
}

// Limbs beyond the source become zero: 2 limbs in a capacity of 4 leave 16 bytes to clear. A
// source inside this heap must be able to survive the collection that the allocation may start.
auto GcHeap::alloc_copy_in(std::span<const std::uint64_t> source, std::uint64_t capacity) -> Outcome<std::uint64_t*> {
  if (capacity < source.size()) return std::unexpected(GcError::invalid_capacity());
  std::uint64_t* payload = TRY(allocate_rooted(capacity));
  std::memcpy(payload, source.data(), source.size_bytes());
  std::memset(payload + source.size(), 0, 8 * (capacity - source.size()));
  return payload;
}

// Reserves nothing and opens no segment, but it may collect to find the room.
auto GcHeap::check_room(std::uint64_t limbs) -> Outcome<void> {
  const auto borrow = TRY(HeapBorrow::exclusive(*this));
  TRY(make_room(numeric_class, TRY(numeric_bytes(limbs)) + sizeof(ObjectHeader)));
  return {};
}

}  // namespace morvex_gc
