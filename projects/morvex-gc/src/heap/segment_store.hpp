// The segments of one heap and the free memory inside them.
//
// A segment holds payloads behind their headers, end to end, up to `used`. Payloads that fit a standard segment of
// 256 KiB never go into a larger one, where a small survivor would pin many megabytes. Free ranges between payloads
// stand in lists by size, four to a power of two; every collection builds the lists anew.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <optional>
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

// Free ranges of at least `smallest` bytes. Takes in constant time, mostly what fits best.
class FreeRanges {
 public:
  explicit FreeRanges(std::uint64_t smallest) : smallest_(smallest) {}
  void add(ObjectHeader* range);
  ObjectHeader* take(std::uint64_t total);  // at least `total` bytes with the header, or null
  bool has(std::uint64_t total) const;
  void clear() { filled_ = 0; }

 private:
  std::optional<unsigned> list_for(std::uint64_t total) const;

  std::uint64_t smallest_;
  std::uint64_t filled_ = 0;               // a bit for each list that isn't empty
  std::array<ObjectHeader*, 64> first_{};  // valid where the bit is set
};

class SegmentStore {
 public:
  static constexpr std::uint64_t standard_size = 262144;
  static constexpr std::uint8_t numeric_class = 2;

  struct Reservation {
    SegmentStorage* segment;
    std::byte* start;
    std::uint64_t total;  // may be a little more than was asked for
  };

  SegmentStore() = default;
  SegmentStore(const SegmentStore&) = delete;
  SegmentStore& operator=(const SegmentStore&) = delete;
  ~SegmentStore();

  static std::uint64_t size_for(std::uint64_t total);  // of a new segment; 0 when there is no such size
  std::uint64_t count() const { return by_address_.size(); }
  std::vector<SegmentStorage>& slots() { return slots_; }

  // `total` bytes, a multiple of 8, in the segments that exist.
  std::optional<Reservation> reserve(std::uint8_t allocation_class, std::uint64_t total);
  bool has_room(std::uint8_t allocation_class, std::uint64_t total) const;
  SegmentStorage& open(std::uint8_t allocation_class, std::uint64_t size);
  void close(SegmentStorage& segment) noexcept;

  // The segment whose memory an address lies in, or null. Reads no segment memory.
  SegmentStorage* find(const void* address) noexcept;
  // The segment with this index and generation, or null.
  SegmentStorage* find(std::uint32_t index, std::uint32_t generation) noexcept;

  // A collection empties the lists, closes segments or gives back their free ranges, and starts over.
  void forget_free_ranges();
  void add_free_range(SegmentStorage& segment, std::byte* start, std::uint64_t bytes);

 private:
  struct Base {
    std::uintptr_t begin;
    std::uint64_t size;
    std::uint32_t index;
  };
  static constexpr std::uint32_t none = 0xFFFFFFFF;
  static constexpr unsigned most_spares = 64;

  Reservation take_tail(SegmentStorage& segment, std::uint64_t total);

  std::vector<SegmentStorage> slots_;
  std::vector<std::uint32_t> free_slots_;
  std::vector<Base> by_address_;           // sorted
  Base last_found_{};
  std::uint32_t next_generation_ = 1;
  std::uint32_t first_with_room_ = 0;      // standard numeric segments before it have no free tail
  std::array<std::byte*, most_spares> spares_;  // closed standard segments, for the next use
  unsigned spare_count_ = 0;
  FreeRanges small_{1};
  FreeRanges large_{standard_size};
};

}  // namespace morvex_gc
