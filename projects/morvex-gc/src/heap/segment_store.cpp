#include "morvex-gc/src/heap/segment_store.hpp"

#include <algorithm>
#include <bit>
#include <cstring>
#include <new>

namespace morvex_gc {
namespace {

// The shortest range that can hold a payload, and the link of a free one.
constexpr std::uint64_t shortest_range = sizeof(ObjectHeader) + sizeof(ObjectHeader*);

ObjectHeader* next_range(ObjectHeader* range) {
  ObjectHeader* next;
  std::memcpy(&next, range->payload(), sizeof next);
  return next;
}

}  // namespace

unsigned FreeRanges::list_of(std::uint64_t total) const {
  const unsigned power = static_cast<unsigned>(std::bit_width(total)) - 1;
  return 4 * (power - smallest_power_) + (total >> (power - 2) & 3);
}

unsigned FreeRanges::list_for(std::uint64_t total) const {
  const unsigned list = list_of(total);
  if ((filled_ >> list & 1) != 0 && first_[list]->extent() >= total) return list;
  return static_cast<unsigned>(std::countr_zero(filled_ & ~std::uint64_t{1} << list));
}

bool FreeRanges::has(std::uint64_t total) const { return filled_ != 0 && list_for(total) != none; }

void FreeRanges::add(ObjectHeader* range) {
  if (range->extent() >> smallest_power_ == 0) return;
  const unsigned list = list_of(range->extent());
  ObjectHeader* next = (filled_ >> list & 1) != 0 ? first_[list] : nullptr;
  std::memcpy(range->payload(), &next, sizeof next);
  first_[list] = range;
  filled_ |= std::uint64_t{1} << list;
}

ObjectHeader* FreeRanges::take(std::uint64_t total) {
  if (filled_ == 0) return nullptr;
  const unsigned list = list_for(total);
  if (list == none) return nullptr;
  ObjectHeader* range = first_[list];
  first_[list] = next_range(range);
  if (!first_[list]) filled_ &= ~(std::uint64_t{1} << list);
  return range;
}

SegmentStore::~SegmentStore() {
  for (const SegmentStorage& segment : slots_) ::operator delete(segment.buffer);
  for (unsigned i = 0; i < spare_count_; ++i) ::operator delete(spares_[i]);
}

std::uint64_t SegmentStore::size_for(std::uint64_t total) { return std::max(standard_size, std::bit_ceil(total)); }

SegmentStore::Reservation SegmentStore::take_tail(SegmentStorage& segment, std::uint64_t total) {
  std::byte* start = segment.buffer + segment.used;
  segment.used += total;
  return {&segment, start, total};
}

std::optional<SegmentStore::Reservation> SegmentStore::take_range(FreeRanges& ranges, std::uint64_t total) {
  ObjectHeader* range = ranges.take(total);
  if (!range) return {};
  SegmentStorage& segment = slots_[range->segment];
  auto* start = reinterpret_cast<std::byte*>(range);
  const std::uint64_t rest = range->extent() - total;
  if (rest < shortest_range) return Reservation{&segment, start, total + rest};
  add_free_range(segment, start + total, rest);
  return Reservation{&segment, start, total};
}

std::optional<SegmentStore::Reservation> SegmentStore::reserve(std::uint8_t allocation_class, std::uint64_t total) {
  if (allocation_class == numeric_class && total <= standard_size) {
    for (; first_with_room_ < slots_.size(); ++first_with_room_) {
      SegmentStorage& segment = slots_[first_with_room_];
      if (!is_standard_numeric(segment)) continue;
      if (segment.size - segment.used >= total) return take_tail(segment, total);
      if (auto range = take_range(small_, total)) return range;
      // Its tail becomes a free range like any other, so that the search never comes back here.
      if (const std::uint64_t tail = segment.size - segment.used; tail >= shortest_range) {
        add_free_range(segment, segment.buffer + segment.used, tail);
        segment.used = segment.size;
      }
    }
    return take_range(small_, total);
  }
  if (allocation_class == numeric_class) {
    if (auto range = take_range(large_, total)) return range;
  }
  SegmentStorage* segment = find_tail(allocation_class, total);
  return segment ? std::optional(take_tail(*segment, total)) : std::nullopt;
}

bool SegmentStore::has_room(std::uint8_t allocation_class, std::uint64_t total) {
  if (allocation_class == numeric_class && (total <= standard_size ? small_ : large_).has(total)) return true;
  return find_tail(allocation_class, total) != nullptr;
}

SegmentStorage* SegmentStore::find_tail(std::uint8_t allocation_class, std::uint64_t total) {
  const bool large_only = allocation_class == numeric_class && total > standard_size;
  const bool standard_only = allocation_class == numeric_class && !large_only;
  for (SegmentStorage& segment : slots_) {
    if (!segment.buffer || segment.allocation_class != allocation_class || segment.size - segment.used < total) continue;
    if (segment.size == standard_size ? !large_only : !standard_only) return &segment;
  }
  return nullptr;
}

SegmentStorage& SegmentStore::open(std::uint8_t allocation_class, std::uint64_t size) {
  // Whatever can fail comes first; closing a segment then needs no memory.
  if (free_slots_.empty()) {
    if (slots_.size() == slots_.capacity()) slots_.reserve(2 * slots_.size() + 8);
    free_slots_.reserve(slots_.capacity());
    by_address_.reserve(slots_.capacity());
  }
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
  if (++next_generation_ == 0) next_generation_ = 1;

  const Base base{reinterpret_cast<std::uintptr_t>(buffer), size, index};
  by_address_.insert(std::ranges::upper_bound(by_address_, base.begin, {}, &Base::begin), base);
  if (is_standard_numeric(slots_[index])) first_with_room_ = std::min(first_with_room_, index);
  return slots_[index];
}

void SegmentStore::close(SegmentStorage& segment) noexcept {
  const auto begin = reinterpret_cast<std::uintptr_t>(segment.buffer);
  by_address_.erase(std::ranges::lower_bound(by_address_, begin, {}, &Base::begin));
  last_found_ = {};
  if (segment.size == standard_size && spare_count_ < most_spares)
    spares_[spare_count_++] = segment.buffer;
  else
    ::operator delete(segment.buffer);
  free_slots_.push_back(segment.index);
  segment = {};
}

SegmentStorage* SegmentStore::find(const void* address) noexcept {
  const auto wanted = reinterpret_cast<std::uintptr_t>(address);
  if (wanted - last_found_.begin >= last_found_.size) {
    const auto above = std::ranges::upper_bound(by_address_, wanted, {}, &Base::begin);
    if (above == by_address_.begin() || wanted - above[-1].begin >= above[-1].size) return nullptr;
    last_found_ = above[-1];
  }
  return &slots_[last_found_.index];
}

SegmentStorage* SegmentStore::find(std::uint32_t index, std::uint32_t generation) noexcept {
  if (index >= slots_.size() || !slots_[index].buffer || slots_[index].generation != generation) return nullptr;
  return &slots_[index];
}

void SegmentStore::forget_free_ranges() {
  small_.clear();
  large_.clear();
  first_with_room_ = 0;
}

void SegmentStore::add_free_range(SegmentStorage& segment, std::byte* start, std::uint64_t bytes) {
  auto* range = new (start) ObjectHeader{};
  range->segment = segment.index;
  range->segment_generation = segment.generation;
  range->bytes = static_cast<std::uint32_t>(bytes - sizeof(ObjectHeader));
  range->state = ObjectHeader::released;
  if (segment.allocation_class != numeric_class || bytes < shortest_range) return;
  (segment.size == standard_size ? small_ : large_).add(range);
}

}  // namespace morvex_gc
