/*
 * Cuts the heap's memory out of segments, in which headers and payloads follow one another without
 * a gap up to `used`, with an unused tail behind. Numbers are also served from lists of free
 * ranges, one for small and one for large; other classes get tails only. A search that finds
 * nothing returns null, and the caller then opens a segment. A table sorted by address leads from
 * any address to its segment, and generations tell a reused slot from its former segment.
 */
#include "morvex-gc/src/heap/segment_store.hpp"

#include <algorithm>
#include <bit>
#include <new>

#include "morvex-gc/src/heap/poison.hpp"

namespace morvex_gc {

SegmentStore::~SegmentStore() {
  for (const SegmentStorage& segment : slots_) ::operator delete(segment.buffer);
  for (unsigned i = 0; i < spare_count_; ++i) ::operator delete(spares_[i]);
}

// Larger totals go up to a power of two: 3 * 2^20 gives 2^22 if that is above the standard size.
std::uint64_t SegmentStore::size_for(std::uint64_t total) { return std::max(standard_size, std::bit_ceil(total)); }

ObjectHeader* SegmentStore::make_header(const SegmentStorage& segment, std::byte* start, std::uint64_t total) {
  // Only the header and the links of a list are written for now, so the rest may stay forbidden
  // until it is allocated.
  allow(start, std::min(total, shortest_range));
  auto* header = new (start) ObjectHeader;
  header->segment = segment.index;
  header->segment_generation = segment.generation;
  header->bytes = static_cast<std::uint32_t>(total - sizeof(ObjectHeader));
  return header;
}

ObjectHeader* SegmentStore::take_tail(SegmentStorage& segment, std::uint64_t total) {
  ObjectHeader* header = make_header(segment, segment.buffer + segment.used, total);
  segment.used += total;
  ++segment.live;
  return header;
}

// A dropped payload is still counted as live, so only a released range raises the count. With an
// extent of 200 and a total of 64, the other 136 bytes become a range of their own if that isn't
// too short; otherwise the payload keeps them, and the walk still finds the next header.
ObjectHeader* SegmentStore::use_range(ObjectHeader* range, std::uint64_t total) {
  const std::uint64_t rest = range->extent() - total;
  SegmentStorage& segment = slots_[range->segment];
  if (range->state == ObjectHeader::released) ++segment.live;
  if (rest < shortest_range) return range;
  range->bytes = static_cast<std::uint32_t>(total - sizeof(ObjectHeader));
  add_free_range(segment, reinterpret_cast<std::byte*>(range) + total, rest);
  return range;
}

ObjectHeader* SegmentStore::reserve_elsewhere(std::uint8_t allocation_class, std::uint64_t total) {
  if (allocation_class == numeric_class && total <= standard_size) {
    // The position only moves forward here, which spares later calls the full segments. Opening a
    // segment can move it back, and forgetting the ranges does.
    for (; first_with_room_ < slots_.size(); ++first_with_room_) {
      SegmentStorage& segment = slots_[first_with_room_];
      if (!is_standard_numeric(segment)) continue;
      if (segment.size - segment.used >= total) return take_tail(segment, total);
      // Returns without moving on, so the tail that was too short for this request stays open to
      // shorter ones.
      if (ObjectHeader* range = small_.take(total)) return use_range(range, total);
      // Its tail becomes a free range like any other, so that the search never comes back here.
      if (const std::uint64_t tail = segment.size - segment.used; tail >= shortest_range) {
        add_free_range(segment, segment.buffer + segment.used, tail);
        segment.used = segment.size;
      }
    }
    ObjectHeader* range = small_.take(total);
    return range ? use_range(range, total) : nullptr;
  }
  if (allocation_class == numeric_class) {
    if (ObjectHeader* range = large_.take(total)) return use_range(range, total);
  }
  SegmentStorage* segment = find_tail(allocation_class, total);
  return segment ? take_tail(*segment, total) : nullptr;
}

// Takes nothing. After a yes the heap opens no segment, so the reservation that follows has to
// find the memory.
bool SegmentStore::has_room(std::uint8_t allocation_class, std::uint64_t total) {
  if (allocation_class == numeric_class && (total <= standard_size ? small_ : large_).has(total)) return true;
  return find_tail(allocation_class, total) != nullptr;
}

SegmentStorage* SegmentStore::find_tail(std::uint8_t allocation_class, std::uint64_t total) {
  const bool large_only = allocation_class == numeric_class && total > standard_size;
  const bool standard_only = allocation_class == numeric_class && !large_only;
  for (SegmentStorage& segment : slots_) {
    if (!segment.buffer || segment.allocation_class != allocation_class || segment.size - segment.used < total)
      continue;
    // Keeps small numbers to segments of standard size and large ones to the others, in line with
    // their separate lists. Other classes may use both.
    if (segment.size == standard_size ? !large_only : !standard_only) return &segment;
  }
  return nullptr;
}

SegmentStorage& SegmentStore::open(std::uint8_t allocation_class, std::uint64_t size) {
  // Whatever can fail comes first; closing a segment then needs no memory.
  if (free_slots_.empty()) {
    // Room for every slot is set aside in all three vectors, so the insertions below don't
    // allocate. Growing moves the slots and ends references to them: 8 slots grow to room for 24.
    if (slots_.size() == slots_.capacity()) slots_.reserve(2 * slots_.size() + 8);
    free_slots_.reserve(slots_.capacity());
    by_address_.reserve(slots_.capacity());
  }
  // If this throws, no slot has been taken yet.
  auto* buffer = size == standard_size && spare_count_ > 0 ? spares_[--spare_count_]
                                                           : static_cast<std::byte*>(::operator new(size));
  std::uint32_t index = static_cast<std::uint32_t>(slots_.size());
  if (free_slots_.empty()) {
    slots_.emplace_back();
  } else {
    index = free_slots_.back();
    free_slots_.pop_back();
  }
  slots_[index] = {buffer, index, next_generation_, size, 0, 0, allocation_class};
  // Skips 0 when the counter wraps.
  if (++next_generation_ == 0) next_generation_ = 1;

  const Base base{reinterpret_cast<std::uintptr_t>(buffer), size, index};
  by_address_.insert(std::ranges::upper_bound(by_address_, base.begin, {}, &Base::begin), base);
  // A reused slot can lie before the position where the search has arrived, and would be missed
  // there.
  if (is_standard_numeric(slots_[index])) first_with_room_ = std::min(first_with_room_, index);
  return slots_[index];
}

void SegmentStore::close(SegmentStorage& segment) noexcept {
  const auto begin = reinterpret_cast<std::uintptr_t>(segment.buffer);
  by_address_.erase(std::ranges::lower_bound(by_address_, begin, {}, &Base::begin));
  // The remembered segment may be the one that closes.
  last_found_ = {};
  if (segment.size == standard_size && spare_count_ < most_spares)
    spares_[spare_count_++] = segment.buffer;
  else
    ::operator delete(segment.buffer);
  // The index is read before the next line wipes the segment. An empty buffer then marks the slot
  // as closed.
  free_slots_.push_back(segment.index);
  segment = {};
}

SegmentStorage* SegmentStore::search(std::uintptr_t address) noexcept {
  const auto above = std::ranges::upper_bound(by_address_, address, {}, &Base::begin);
  // The last segment that begins at or below the address is the only candidate. With a begin of
  // 4096 and a size of 4096, address 5000 is 904 bytes in and belongs to it, while 8192 is just
  // outside.
  if (above == by_address_.begin() || address - above[-1].begin >= above[-1].size) return nullptr;
  last_found_ = above[-1];
  return &slots_[last_found_.index];
}

SegmentStorage* SegmentStore::find(std::uint32_t index, std::uint32_t generation) noexcept {
  if (index >= slots_.size() || !slots_[index].buffer || slots_[index].generation != generation) return nullptr;
  return &slots_[index];
}

void SegmentStore::forget_free_ranges() {
  small_.clear();
  large_.clear();
  // After a sweep any segment may have a tail again, so the search starts over.
  first_with_room_ = 0;
}

void SegmentStore::add_free_range(SegmentStorage& segment, std::byte* start, std::uint64_t bytes) {
  ObjectHeader* range = make_header(segment, start, bytes);
  range->state = ObjectHeader::released;
  // A piece too short for a list still gets its header, or a walk couldn't step over it. Every
  // piece must therefore have room for a header.
  if (segment.allocation_class == numeric_class && bytes >= shortest_range) ranges_of(segment).add(range);
}

}  // namespace morvex_gc
