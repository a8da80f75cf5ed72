// The buffers that the limb kernels compute in: a growable result buffer and the working memory of products and
// divisions. Both only grow, so a chain of operations on long numbers asks the system for memory once.
//
// A limb is an unsigned 64-bit word; a magnitude is a run of limbs, the lowest first. High zero limbs are allowed
// in operands; a canonical magnitude has none, and zero is the single limb 0.
//
// Limb requests: whoever is about to need n limbs asks `request_limbs` first. A budget refuses more than it allows
// before anything is written; without one nothing is refused.
#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <optional>
#include <span>

#include "morvex-types/src/result.hpp"

namespace morvex_numeric {

using Limb = std::uint64_t;
using Limbs = std::span<const Limb>;
using LimbBudget = std::optional<std::uint32_t>;

morvex_types::Result<void> request_limbs(std::uint64_t got, LimbBudget max_limbs);

// Uninitialised memory for limbs that grows and never shrinks by itself.
class LimbStorage {
 public:
  std::size_t capacity() const { return capacity_; }
  Limb* data() { return limbs_.get(); }
  const Limb* data() const { return limbs_.get(); }
  void grow(std::size_t capacity, std::size_t keep);  // room for at least `capacity` limbs; the first `keep` survive
  void free() { limbs_.reset(), capacity_ = 0; }

  LimbStorage() = default;
  LimbStorage(LimbStorage&& other) noexcept
      : limbs_(std::move(other.limbs_)), capacity_(std::exchange(other.capacity_, 0)) {}
  LimbStorage& operator=(LimbStorage&& other) noexcept {
    limbs_ = std::move(other.limbs_);
    capacity_ = std::exchange(other.capacity_, 0);
    return *this;
  }

 private:
  std::unique_ptr<Limb[]> limbs_;
  std::size_t capacity_ = 0;
};

// Holds one result of a kernel. A fresh buffer is empty and reads as zero.
class LimbBuffer {
 public:
  LimbBuffer() = default;
  LimbBuffer(LimbBuffer&& other) noexcept
      : storage_(std::move(other.storage_)), length_(std::exchange(other.length_, 0)) {}
  LimbBuffer& operator=(LimbBuffer&& other) noexcept {
    storage_ = std::move(other.storage_);
    length_ = std::exchange(other.length_, 0);
    return *this;
  }

  Limbs limbs() const { return {storage_.data(), length_}; }
  std::size_t capacity() const { return storage_.capacity(); }

  // Exactly n limbs to write to: those that were there keep their values, new ones are zero. Makes a limb request.
  morvex_types::Result<std::span<Limb>> storage_mut(std::size_t n, LimbBudget max_limbs);
  // The same without the request, and with undefined contents, for a kernel that writes every limb.
  std::span<Limb> overwrite(std::size_t n);

  // The magnitude without high zero limbs; one limb stays, and an empty one stays empty.
  static Limbs as_canonical(Limbs limbs);
  // Becomes the canonical copy of `source` (of nothing: one zero limb). Makes a limb request of that length.
  morvex_types::Result<void> copy_canonical(Limbs source, LimbBudget max_limbs);
  void trim_canonical();
  void reset_to_zero();  // the single limb 0; the memory is kept
  void free() { storage_.free(), length_ = 0; }

 private:
  LimbStorage storage_;
  std::size_t length_ = 0;
};

// Working memory of one kernel call at a time.
class ScratchWorkspace {
 public:
  std::size_t capacity() const { return storage_.capacity(); }
  // At least n zeroed limbs. Makes a limb request of n, or of 1 when n is 0.
  morvex_types::Result<std::span<Limb>> ensure(std::size_t n, LimbBudget max_limbs);
  // The same without the request, and with undefined contents.
  Limb* take(std::size_t n);
  void free() { storage_.free(); }

 private:
  LimbStorage storage_;
};

}  // namespace morvex_numeric
