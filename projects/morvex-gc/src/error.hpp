// Why the managed heap refuses. Two numbers at most go with a refusal, in the order of its maker's parameters.
#pragma once

#include <cstdint>
#include <string>

namespace morvex_gc {

// An aggregate, which lets the makers fill it with braces. Going through them keeps the numbers in
// the order in which the texts print them.
struct GcError {
  // The values count up from 0 and serve as indices into the table of wordings. A new kind needs
  // its row at the same position there, and the check of the table's size names the last kind.
  enum class Kind : std::uint8_t {
    ArenaBytesLimit,
    SegmentCountLimit,
    LimbLimit,
    ScratchBytesLimit,
    ScratchUnderrun,
    InvalidCapacity,
    StaleObject,
    UnknownAllocation,
    HeapBusy,
    RegistryUnavailable,
    LifecycleMismatch,
    WrongHeap,
  };

  Kind kind;
  // Their meaning hangs on the kind: for LimbLimit the request and the limit, for StaleObject an
  // index and a generation. Kinds without numbers leave both at 0.
  std::uint64_t first = 0, second = 0;

  static constexpr GcError arena_bytes_limit(std::uint64_t requested_total, std::uint64_t limit) {
    return {Kind::ArenaBytesLimit, requested_total, limit};
  }
  static constexpr GcError segment_count_limit(std::uint64_t count, std::uint64_t limit) {
    return {Kind::SegmentCountLimit, count, limit};
  }
  static constexpr GcError limb_limit(std::uint64_t requested, std::uint64_t limit) {
    return {Kind::LimbLimit, requested, limit};
  }
  static constexpr GcError scratch_bytes_limit(std::uint64_t requested_total, std::uint64_t limit) {
    return {Kind::ScratchBytesLimit, requested_total, limit};
  }
  static constexpr GcError scratch_underrun(std::uint64_t need, std::uint64_t remaining) {
    return {Kind::ScratchUnderrun, need, remaining};
  }
  static constexpr GcError invalid_capacity() { return {Kind::InvalidCapacity}; }
  // Both numbers are widened to 64 bits, which loses nothing.
  static constexpr GcError stale_object(std::uint32_t index, std::uint32_t expected_generation) {
    return {Kind::StaleObject, index, expected_generation};
  }
  static constexpr GcError unknown_allocation() { return {Kind::UnknownAllocation}; }
  static constexpr GcError heap_busy() { return {Kind::HeapBusy}; }
  static constexpr GcError registry_unavailable() { return {Kind::RegistryUnavailable}; }
  static constexpr GcError lifecycle_mismatch() { return {Kind::LifecycleMismatch}; }
  static constexpr GcError wrong_heap() { return {Kind::WrongHeap}; }

  std::string message() const;          // "limb limit: requested=9 limit=8"
  std::string structural_text() const;  // "LimbLimit { requested: 9, limit: 8 }"
  // Compares the numbers too: limb limits with requests of 9 and 10 are unequal. Compare `kind`
  // where only the reason matters.
  bool operator==(const GcError&) const = default;
};

}  // namespace morvex_gc
