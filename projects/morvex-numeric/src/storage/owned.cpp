/*
 * Copies limbs into a new payload of a given heap and registers it as a root, holding one
 * exclusive borrow throughout.
 */
#include "morvex-numeric/src/storage/owned.hpp"

#include <algorithm>

#include "base/src/try.hpp"

namespace morvex_numeric {

using morvex_gc::GcError;
using morvex_gc::GcHeap;

std::expected<RootedLimbBuffer, GcError> RootedLimbBuffer::alloc_copy_in(GcHeap& heap, Limbs source,
                                                                         std::uint64_t capacity) {
  // Zero capacity needs its own test, since an empty source would pass the size comparison. Both
  // refusals come before the heap is borrowed.
  if (capacity == 0 || capacity < source.size()) return std::unexpected(GcError::invalid_capacity());
  const auto borrow = TRY(morvex_gc::HeapBorrow::exclusive(heap));
  const auto payload = TRY(heap.allocate_traced_numeric(capacity, source.size()));
  TRY(heap.register_numeric_root(payload, GcHeap::numeric_root_kind));
  std::ranges::copy(source, payload.ptr);
  return RootedLimbBuffer{payload.ptr, payload.limbs, payload.heap_id};
}

}  // namespace morvex_numeric
