// Lets programs link until the heap is here. Whoever brings the heap deletes this file.
#include "morvex-gc/src/heap/state.hpp"

namespace morvex_gc {

__attribute__((weak)) GcCollectionStats GcHeap::collect() { return {}; }
__attribute__((weak)) GcHeap::~GcHeap() {}
__attribute__((weak)) SegmentStore::~SegmentStore() {}

}  // namespace morvex_gc
