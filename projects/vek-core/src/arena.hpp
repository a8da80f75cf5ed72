// SyntaxArena: memory for the trees of one parse, handed out by moving a pointer and freed all at once. What lies in
// it has no destructor.
//
// Chunks of the usual size go back to a pool of the thread (64 at most), so one parse after another asks the
// allocator for nothing.
#pragma once

#include <cstddef>
#include <memory>
#include <span>
#include <type_traits>
#include <utility>
#include <vector>

namespace vek_core {

class SyntaxArena {
 public:
  static constexpr size_t chunk_size = 65536;
  static constexpr size_t pooled_chunks = 64;

  explicit SyntaxArena(size_t chunk_records) { chunks_.reserve(chunk_records); }
  SyntaxArena(const SyntaxArena&) = delete;
  SyntaxArena& operator=(const SyntaxArena&) = delete;
  ~SyntaxArena();

  // Aligned to 8 bytes.
  void* allocate(size_t bytes) {
    const size_t rounded = (bytes + 7) & ~size_t{7};
    if (rounded > static_cast<size_t>(end_ - free_)) return allocate_slow(rounded);
    return std::exchange(free_, free_ + rounded);
  }
  template <class T>
  const T* make(T value) {
    static_assert(std::is_trivially_destructible_v<T> && alignof(T) <= 8);
    return std::construct_at(static_cast<T*>(allocate(sizeof(T))), std::move(value));
  }
  template <class T>
  std::span<const T> copy(std::span<const T> values) {
    static_assert(std::is_trivially_destructible_v<T> && alignof(T) <= 8);
    if (values.empty()) return {};
    T* made = static_cast<T*>(allocate(values.size_bytes()));
    std::uninitialized_copy(values.begin(), values.end(), made);
    return {made, values.size()};
  }

  // Free chunks of this thread.
  static size_t pool_size();

 private:
  struct Chunk {
    std::byte* start = nullptr;
    size_t size = 0;
  };

  void* allocate_slow(size_t bytes);

  std::byte* free_ = nullptr;  // in the last chunk
  std::byte* end_ = nullptr;
  std::vector<Chunk> chunks_;
};

}  // namespace vek_core
