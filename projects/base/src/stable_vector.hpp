// A vector that only grows and never moves its entries: a reference stays good while something is pushed.
//
// Chunk k holds 64 << k entries, so an index leads to its entry by one bit count and no search.
#pragma once

#include <array>
#include <bit>
#include <cassert>
#include <cstddef>
#include <iterator>
#include <memory>
#include <utility>

// Entries live in up to 32 chunks, allocated when first needed and never moved; size_ tells how
// many are constructed. Adding takes the slot at size_, constructs there and counts it afterwards,
// and reading finds the slot by the same arithmetic. A move hands over the chunk pointers, so
// addresses survive it too.
template <class T>
class StableVector {
  // Holds the owner and an index, not an address, so growth doesn't invalidate it. After a move it
  // still refers to the old owner.
  template <class Owner, class Entry>
  class Iterator {
   public:
    using value_type = T;
    using difference_type = std::ptrdiff_t;
    using reference = Entry&;
    using pointer = Entry*;
    using iterator_category = std::forward_iterator_tag;

    Iterator() = default;
    Iterator(Owner* owner, std::size_t index) : owner_(owner), index_(index) {}
    Entry& operator*() const { return (*owner_)[index_]; }
    Entry* operator->() const { return &**this; }
    Iterator& operator++() { return ++index_, *this; }
    Iterator operator++(int) { return {owner_, index_++}; }
    bool operator==(const Iterator&) const = default;

   private:
    Owner* owner_ = nullptr;
    std::size_t index_ = 0;
  };

 public:
  using value_type = T;
  using iterator = Iterator<StableVector, T>;
  using const_iterator = Iterator<const StableVector, const T>;

  StableVector() = default;
  StableVector(StableVector&& other) noexcept
      : chunks_(std::exchange(other.chunks_, {})), size_(std::exchange(other.size_, 0)) {}
  // A swap: the former entries of this vector live on in `other`.
  StableVector& operator=(StableVector&& other) noexcept {
    std::swap(chunks_, other.chunks_);
    std::swap(size_, other.size_);
    return *this;
  }
  // Destroys the last entry first, while size_ still covers it. Chunks are allocated in order, so
  // the first null pointer ends them.
  ~StableVector() {
    for (std::size_t index = size_; index-- > 0;) std::destroy_at(&(*this)[index]);
    for (std::size_t k = 0; k < chunks_.size() && chunks_[k]; ++k)
      std::allocator<T>().deallocate(chunks_[k], first << k);
  }

  std::size_t size() const { return size_; }
  bool empty() const { return size_ == 0; }

  T& operator[](std::size_t index) { return *entry(index); }
  const T& operator[](std::size_t index) const { return *entry(index); }
  T& back() { return (*this)[size_ - 1]; }
  const T& back() const { return (*this)[size_ - 1]; }

  // So that the next entry finds memory.
  void make_room() { next(); }
  template <class... Arguments>
  T& emplace_back(Arguments&&... arguments) {
    // Counted only once constructed: if the constructor throws, size_ stays and the destructor
    // leaves the raw slot alone.
    T* made = std::construct_at(next(), std::forward<Arguments>(arguments)...);
    ++size_;
    return *made;
  }
  T& push_back(T value) { return emplace_back(std::move(value)); }

  iterator begin() { return {this, 0}; }
  iterator end() { return {this, size_}; }
  const_iterator begin() const { return {this, 0}; }
  const_iterator end() const { return {this, size_}; }

 private:
  static constexpr std::size_t first = 64;

  struct Place {
    // Chunk k starts at index 64 * (2^k - 1). Index 200 gives 200 / 64 + 1 = 4, three bits wide,
    // so chunk 2 and offset 200 - 192 = 8. The offset reads `chunk`, which therefore must be
    // declared first.
    explicit Place(std::size_t index)
        : chunk(static_cast<std::size_t>(std::bit_width(index / first + 1)) - 1),
          offset(index - first * ((std::size_t{1} << chunk) - 1)) {}
    std::size_t chunk, offset;
  };

  // Changes no count, so repeated calls give the same slot and allocate its chunk once.
  T* next() {
    const Place place(size_);
    if (!chunks_[place.chunk]) chunks_[place.chunk] = std::allocator<T>().allocate(first << place.chunk);
    return chunks_[place.chunk] + place.offset;
  }
  T* entry(std::size_t index) const {
    assert(index < size_);
    const Place place(index);
    return chunks_[place.chunk] + place.offset;
  }

  std::array<T*, 32> chunks_{};
  std::size_t size_ = 0;
};
