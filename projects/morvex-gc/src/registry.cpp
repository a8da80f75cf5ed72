// The heaps of a thread, by id, and its default heap.
//
// When the thread ends they are torn down, while numbers may still wait in other thread-local or static objects. So
// whoever comes from a payload asks the thread's state first, which is trivial and stays readable to the end.
#include <cassert>
#include <stdexcept>
#include <vector>

#include "base/src/try.hpp"
#include "morvex-gc/src/heap/poison.hpp"
#include "morvex-gc/src/heap/state.hpp"

namespace morvex_gc {
namespace {

enum class Life : std::uint8_t { NotCreated, Alive, Destroyed };

struct ThreadState {
  Life life;
  const HeapHandle* default_heap;  // the registry's, once it is there
};
constinit thread_local ThreadState thread_state{};

}  // namespace

class Registry {
 public:
  static Registry& of_thread() {
    assert(thread_state.life != Life::Destroyed);
    static thread_local Registry registry;
    return registry;
  }
  // Null when the thread has none (any more).
  static Registry* existing() noexcept { return thread_state.life == Life::Alive ? &of_thread() : nullptr; }

  Registry() { thread_state.life = Life::Alive; }
  ~Registry() { thread_state = {Life::Destroyed, nullptr}; }

  void add(GcHeap& heap) {
    free_ids_.reserve(heaps_.size() + 1);  // a heap that goes must not need memory
    if (free_ids_.empty()) {
      if (heaps_.size() > 0xFFFFFFFF) throw std::length_error("heap id overflow");
      heaps_.push_back(nullptr);
      free_ids_.push_back(static_cast<std::uint32_t>(heaps_.size() - 1));
    }
    heap.heap_id_ = free_ids_.back();
    heap.registered_ = true;
    free_ids_.pop_back();
    heaps_[heap.heap_id_] = &heap;
  }
  void remove(const GcHeap& heap) noexcept {
    heaps_[heap.heap_id_] = nullptr;
    free_ids_.push_back(heap.heap_id_);
  }
  GcHeap* find(std::uint32_t id) const { return id < heaps_.size() ? heaps_[id] : nullptr; }
  GcHeap* find_owner(const void* payload) const {
    for (GcHeap* heap : heaps_)
      if (heap && heap->segments_.find(payload)) return heap;
    return nullptr;
  }

  HeapHandle default_heap;

 private:
  std::vector<GcHeap*> heaps_;  // by id; null where the id is free
  std::vector<std::uint32_t> free_ids_;
};

HeapHandle GcHeap::new_shared(const GcHeapLimits& limits) {
  assert(limits.arena_bytes_limit < std::uint64_t{1} << 32);  // free ranges are measured in 32 bits
  Registry& registry = Registry::of_thread();
  HeapHandle heap(new GcHeap(limits));
  registry.add(*heap);
  return heap;
}

const HeapHandle& GcHeap::shared_default() {
  if (!thread_state.default_heap) {
    Registry& registry = Registry::of_thread();
    registry.default_heap = new_shared();
    thread_state.default_heap = &registry.default_heap;
  }
  return *thread_state.default_heap;
}

GcHeap::~GcHeap() {
  Registry* registry = Registry::existing();
  if (registered_ && registry) registry->remove(*this);
}

// The living heap that holds a payload, most often the default one; null when none does.
GcHeap* GcHeap::owner_of(const std::uint64_t* payload) noexcept {
  const HeapHandle* const usual = thread_state.default_heap;
  if (usual && (*usual)->segments_.find(payload)) return usual->get();
  const Registry* registry = Registry::existing();
  return registry ? registry->find_owner(payload) : nullptr;
}

auto GcHeap::find_owner(const std::uint64_t* payload) -> Outcome<HeapHandle> {
  if (thread_state.life == Life::Destroyed) return std::unexpected(GcError::registry_unavailable());
  if (GcHeap* heap = owner_of(payload)) return HeapHandle(heap);
  return std::unexpected(GcError::unknown_allocation());
}

void GcHeap::drop_numeric(std::uint64_t* payload, bool rooted) noexcept {
  GcHeap* const heap = owner_of(payload);
  if (!heap) return;
  if (heap->borrows_ != 0) {
    ++heap->accounting_.busy_leaks;
  } else if (!rooted) {
    (void)heap->release_temporary_numeric(payload);
  } else if (ObjectHeader* header = heap->find_live(payload); header && header->roots != 0) {
    heap->roots_.remove(header->first_root);
    if (header->roots != 0) return;
    heap->segments_.offer(*header);
    forbid_limbs(*header);
  }
}

namespace {

// The heap with this id, borrowed for one operation.
template <class Operation>
std::expected<void, GcError> with_heap(GcHeap* heap, Operation operation) {
  if (!heap)
    return std::unexpected(thread_state.life == Life::Destroyed ? GcError::registry_unavailable()
                                                                : GcError::unknown_allocation());
  const auto borrow = TRY(HeapBorrow::exclusive(*heap));
  return operation();
}

GcHeap* heap_with_id(std::uint32_t id) noexcept {
  const Registry* registry = Registry::existing();
  return registry ? registry->find(id) : nullptr;
}

}  // namespace

auto GcHeap::unregister_one_numeric_root_registered(std::uint32_t heap_id, std::uint64_t* payload) -> Outcome<void> {
  GcHeap* const heap = heap_with_id(heap_id);
  return with_heap(heap, [=] { return heap->unregister_one_numeric_root(payload); });
}

auto GcHeap::release_temporary_numeric_registered(std::uint32_t heap_id, std::uint64_t* payload) -> Outcome<void> {
  GcHeap* const heap = heap_with_id(heap_id);
  return with_heap(heap, [=] { return heap->release_temporary_numeric(payload); });
}

void GcHeap::record_drop_busy_leak(std::uint32_t heap_id) noexcept {
  if (GcHeap* heap = heap_with_id(heap_id)) ++heap->accounting_.busy_leaks;
}

}  // namespace morvex_gc
