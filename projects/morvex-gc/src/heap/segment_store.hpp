// The segments of one heap and the free memory inside them.
//
// A segment holds payloads behind their headers, end to end, up to `used`. Payloads that fit a standard segment of
// 256 KiB never go into a larger one, where a small survivor would pin many megabytes. Free ranges between payloads and
// dropped payloads stand in lists by size, four to a power of two; every collection builds the lists anew. So a
// computation that makes and drops numbers of one size uses the same few cache lines again and again.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <vector>

#include "morvex-gc/src/heap/header.hpp"

namespace morvex_gc {

struct SegmentStorage {
  std::byte* buffer = nullptr;  // null in an empty slot
  std::uint32_t index = 0;
  std::uint32_t generation = 0;
  std::uint64_t size = 0;       // a power of two
  std::uint64_t used = 0;
  std::uint32_t live = 0;       // payloads not yet released
  std::uint8_t allocation_class = 0;
};

// Lists of free ranges of at least 2^smallest_power bytes. Both operations take constant time; a range is
// found when the latest of its size fits, or else when one surely does.
class FreeRanges {
 public:
  explicit FreeRanges(unsigned smallest_power) : smallest_power_(smallest_power) {}
  void add(ObjectHeader* range);
  // At least `total` bytes with the header, or null.
  ObjectHeader* take_alike(std::uint64_t total);  // of about that size
  ObjectHeader* take(std::uint64_t total);
  bool has(std::uint64_t total) const;
  void clear() { filled_ = 0; }

 private:
  static constexpr unsigned none = 64;
  unsigned list_of(std::uint64_t total) const;      // where a range of this size stands
  unsigned list_for(std::uint64_t total) const;     // whose first range is long enough
  ObjectHeader* take_from(unsigned list);

  unsigned smallest_power_;
  std::uint64_t filled_ = 0;               // a bit for each list that isn't empty
  std::array<ObjectHeader*, 64> first_{};  // valid where the bit is set
};

class SegmentStore {
 public:
  static constexpr std::uint64_t standard_size = 262144;
  static constexpr std::uint8_t numeric_class = 2;

  SegmentStore() = default;
  SegmentStore(const SegmentStore&) = delete;
  SegmentStore& operator=(const SegmentStore&) = delete;
  ~SegmentStore();

  static std::uint64_t size_for(std::uint64_t total);  // of a new segment
  std::uint64_t count() const { return by_address_.size(); }
  std::vector<SegmentStorage>& slots() { return slots_; }

  // `total` bytes, a multiple of 8, in the segments that exist, or null. Counts as a live payload; its header knows
  // its segment and its size, which may be a little more than was asked for.
  ObjectHeader* reserve(std::uint8_t allocation_class, std::uint64_t total);
  bool has_room(std::uint8_t allocation_class, std::uint64_t total);
  SegmentStorage& open(std::uint8_t allocation_class, std::uint64_t size);
  void close(SegmentStorage& segment) noexcept;

  // The segment whose memory an address lies in, or null. Reads no segment memory.
  SegmentStorage* find(const void* address) noexcept;
  // The segment with this index and generation, or null.
  SegmentStorage* find(std::uint32_t index, std::uint32_t generation) noexcept;

  // A dropped payload may be used again at once.
  void offer(ObjectHeader& payload);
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
  SegmentStorage* find_tail(std::uint8_t allocation_class, std::uint64_t total);
  static ObjectHeader* make_header(const SegmentStorage& segment, std::byte* start, std::uint64_t total);
  static ObjectHeader* take_tail(SegmentStorage& segment, std::uint64_t total);
  ObjectHeader* use_range(ObjectHeader* range, std::uint64_t total);
  FreeRanges& ranges_of(const SegmentStorage& segment) { return segment.size == standard_size ? small_ : large_; }

  std::vector<SegmentStorage> slots_;
  std::vector<std::uint32_t> free_slots_;
  std::vector<Base> by_address_;           // sorted
  Base last_found_{};
  std::uint32_t next_generation_ = 1;
  std::uint32_t first_with_room_ = 0;      // standard numeric segments before it have no free tail
  std::array<std::byte*, most_spares> spares_;  // closed standard segments, for the next use
  unsigned spare_count_ = 0;
  FreeRanges small_{5};    // in standard segments
  FreeRanges large_{18};   // in larger ones, where shorter ranges are of no use
};

}  // namespace morvex_gc
