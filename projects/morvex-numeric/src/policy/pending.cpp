// Until the managed heap works: contexts without a heap, which numbers of one and two limbs never ask for.
#include "morvex-numeric/src/policy/context.hpp"

namespace morvex_gc {
HeapHandle GcHeap::shared_default() { return {}; }
GcHeap::~GcHeap() = default;
SegmentStore::~SegmentStore() = default;
}  // namespace morvex_gc

namespace morvex_numeric {
KernelBuffers& NumericContext::take_buffers() { return *(buffers_ = std::make_unique<KernelBuffers>()); }
void NumericContext::give_back() noexcept {}
}  // namespace morvex_numeric
