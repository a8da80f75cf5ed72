// A rooted payload of a managed heap that holds a copy of some limbs. Whoever makes it builds a cell from it.
#pragma once

#include <cstdint>
#include <expected>

#include "morvex-gc/src/heap/state.hpp"
#include "morvex-numeric/src/storage/pair.hpp"

namespace morvex_numeric {

struct RootedLimbBuffer {
  std::uint64_t* ptr;
  std::uint64_t capacity;
  std::uint32_t heap_id;

  // The limbs above the copied ones are zero. HeapBusy when the heap is borrowed.
  static std::expected<RootedLimbBuffer, morvex_gc::GcError> alloc_copy_in(morvex_gc::GcHeap& heap, Limbs source,
                                                                           std::uint64_t capacity);
};

}  // namespace morvex_numeric
