// The segments of one heap and the free memory inside them.
//
// A segment holds payloads behind their headers, end to end, up to `used`. Payloads that fit a standard segment of
// 256 KiB never go into a larger one, where a small survivor would pin many megabytes. Free ranges between payloads and
// dropped payloads stand in lists by size, four to a power of two; every collection builds the lists anew. So a
// computation that makes and drops numbers of one size uses the same few cache lines again and again.
#pragma once

#include <array>
#include <bit>
#include <cstddef>
#include <cstdint>
#include <vector>

#include "morvex-gc/src/heap/header.hpp"

namespace morvex_gc {

struct SegmentStorage {
  std::byte* buffer = nullptr;  // null in an empty slot
  std::uint32_t index = 0;
  std::uint32_t generation = 0;
  std::uint64_t size = 0;  // a power of two
  std::uint64_t used = 0;
  std::uint32_t live = 0;  // payloads not yet released
  std::uint8_t allocation_class = 0;
};

// Lists of free ranges of at least 2^smallest_power bytes. Both operations take constant time; a range is
// found when the latest of its size fits, or else when one surely does.
class FreeRanges {
 public:
  explicit FreeRanges(unsigned smallest_power) : smallest_power_(smallest_power) {}

  void add(ObjectHeader* range) {
    const std::uint64_t size = range->extent();
    if (size >> smallest_power_ == 0) return;
    const unsigned list = list_of(size);
    link(range) = reinterpret_cast<std::uintptr_t>(has_list(list) ? first_[list] : nullptr);
    first_[list] = range;
    filled_ |= std::uint64_t{1} << list;
  }
  // A range of about that size, with at least `total` bytes, or null.
  ObjectHeader* take_alike(std::uint64_t total) {
    const unsigned list = list_of(total);
    return has_list(list) && first_[list]->extent() >= total ? take_from(list) : nullptr;
  }
  // Any range with at least `total` bytes, or null.
  ObjectHeader* take(std::uint64_t total) {
    const unsigned list = list_for(total);
    return list != none ? take_from(list) : nullptr;
  }
  bool has(std::uint64_t total) const { return list_for(total) != none; }
  void clear() { filled_ = 0; }

 private:
  static constexpr unsigned none = 64;

  // The next range of the list, where the first limb was.
  static std::uint64_t& link(ObjectHeader* range) { return *reinterpret_cast<std::uint64_t*>(range->payload()); }
  bool has_list(unsigned list) const { return (filled_ >> list & 1) != 0; }
  // Where a range of this size stands.
  unsigned list_of(std::uint64_t size) const {
    const unsigned power = static_cast<unsigned>(std::bit_width(size)) - 1;
    return 4 * (power - smallest_power_) + static_cast<unsigned>(size >> (power - 2) & 3);
  }
  // The first list whose latest range is long enough.
  unsigned list_for(std::uint64_t total) const {
    const unsigned list = list_of(total);
    if (has_list(list) && first_[list]->extent() >= total) return list;
    return static_cast<unsigned>(std::countr_zero(filled_ & ~std::uint64_t{1} << list));
  }
  ObjectHeader* take_from(unsigned list) {
    ObjectHeader* range = first_[list];
    first_[list] = reinterpret_cast<ObjectHeader*>(link(range));
    if (!first_[list]) filled_ &= ~(std::uint64_t{1} << list);
    return range;
  }

  unsigned smallest_power_;
  std::uint64_t filled_ = 0;               // a bit for each list that isn't empty
  std::array<ObjectHeader*, 64> first_{};  // valid where the bit is set
};

class SegmentStore {
 public:
  static constexpr std::uint64_t standard_size = 262144;
  static constexpr std::uint8_t numeric_class = 2;
  // The shortest range that can hold a payload, and the link of a free one.
  static constexpr std::uint64_t shortest_range = sizeof(ObjectHeader) + sizeof(std::uint64_t);

  SegmentStore() = default;
  SegmentStore(const SegmentStore&) = delete;
  SegmentStore& operator=(const SegmentStore&) = delete;
  ~SegmentStore();

  static std::uint64_t size_for(std::uint64_t total);  // of a new segment
  std::uint64_t count() const { return by_address_.size(); }
  std::vector<SegmentStorage>& slots() { return slots_; }

  // `total` bytes, a multiple of 8, in the segments that exist, or null. Counts as a live payload; its header knows
  // its segment and its size, which may be a little more than was asked for.
  ObjectHeader* reserve(std::uint8_t allocation_class, std::uint64_t total) {
    if (allocation_class == numeric_class && total <= standard_size) [[likely]] {
      if (ObjectHeader* range = small_.take_alike(total)) {
        const bool whole = range->state == ObjectHeader::dropped && range->extent() - total < shortest_range;
        return whole ? range : use_range(range, total);
      }
    }
    return reserve_elsewhere(allocation_class, total);
  }
  bool has_room(std::uint8_t allocation_class, std::uint64_t total);
  SegmentStorage& open(std::uint8_t allocation_class, std::uint64_t size);
  void close(SegmentStorage& segment) noexcept;

  // The segment whose memory an address lies in, or null. Reads no segment memory.
  SegmentStorage* find(const void* address) noexcept {
    const auto wanted = reinterpret_cast<std::uintptr_t>(address);
    return wanted - last_found_.begin < last_found_.size ? &slots_[last_found_.index] : search(wanted);
  }
  // The segment with this index and generation, or null.
  SegmentStorage* find(std::uint32_t index, std::uint32_t generation) noexcept;

  // A dropped payload may be used again at once.
  void offer(ObjectHeader& payload) {
    payload.state = ObjectHeader::dropped;
    ranges_of(slots_[payload.segment]).add(&payload);
  }
  // A collection forgets the lists, then closes each segment or gives back its free ranges. Whoever closes a segment
  // at another time forgets them too, since they may name its memory.
  void forget_free_ranges();
  void add_free_range(SegmentStorage& segment, std::byte* start, std::uint64_t bytes);

 private:
  struct Base {
    std::uintptr_t begin;
    std::uint64_t size;
    std::uint32_t index;
  };
  static constexpr unsigned most_spares = 64;

  static bool is_standard_numeric(const SegmentStorage& segment) {
    return segment.allocation_class == numeric_class && segment.size == standard_size;
  }
  SegmentStorage* search(std::uintptr_t address) noexcept;
  SegmentStorage* find_tail(std::uint8_t allocation_class, std::uint64_t total);
  static ObjectHeader* make_header(const SegmentStorage& segment, std::byte* start, std::uint64_t total);
  static ObjectHeader* take_tail(SegmentStorage& segment, std::uint64_t total);
  ObjectHeader* reserve_elsewhere(std::uint8_t allocation_class, std::uint64_t total);
  ObjectHeader* use_range(ObjectHeader* range, std::uint64_t total);
  FreeRanges& ranges_of(const SegmentStorage& segment) { return segment.size == standard_size ? small_ : large_; }

  std::vector<SegmentStorage> slots_;
  std::vector<std::uint32_t> free_slots_;
  std::vector<Base> by_address_;  // sorted
  Base last_found_{};
  std::uint32_t next_generation_ = 1;
  std::uint32_t first_with_room_ = 0;           // standard numeric segments before it have no free tail
  std::array<std::byte*, most_spares> spares_;  // closed standard segments, for the next use
  unsigned spare_count_ = 0;
  FreeRanges small_{5};   // in standard segments
  FreeRanges large_{18};  // in larger ones, where shorter ranges are of no use
};

}  // namespace morvex_gc
