/*
 * Manages the memory and the lengths of the limb buffers. Methods that take a budget ask
 * request_limbs before they touch the memory; then grow makes room, and length_ tells how many
 * limbs count. A grow that reallocates invalidates the spans and pointers handed out before.
 */
#include "morvex-numeric/src/kernel/buffers.hpp"

#include <algorithm>
#include <cstring>

#include "base/src/try.hpp"

namespace morvex_numeric {

morvex_types::Result<void> request_limbs(std::uint64_t got, LimbBudget max_limbs) {
  if (!max_limbs || got <= *max_limbs) return {};
  return morvex_types::Diagnostic(morvex_types::DiagnosticCode::NumericResourceLimit)
      .detail("domain", "numeric")
      .detail("kind", "limbs")
      .detail("got", std::to_string(got))
      .detail("max", std::to_string(*max_limbs));
}

void LimbStorage::grow(std::size_t capacity, std::size_t keep) {
  if (capacity <= capacity_) return;
  // Growing by at least half keeps repeated small requests from copying each time: with room for
  // 100, a request for 101 makes 150.
  capacity = std::max(capacity, capacity_ + capacity_ / 2);
  // Allocated before the old block is let go, so the storage is unchanged if this throws.
  std::unique_ptr<Limb[]> limbs(new Limb[capacity]);
  if (keep > 0) std::memcpy(limbs.get(), limbs_.get(), keep * sizeof(Limb));
  limbs_ = std::move(limbs);
  capacity_ = capacity;
}

morvex_types::Result<std::span<Limb>> LimbBuffer::storage_mut(std::size_t n, LimbBudget max_limbs) {
  TRY(request_limbs(n, max_limbs));
  // If n is below length_, it fits the capacity and grow returns at once, so `keep` never exceeds
  // the new room.
  storage_.grow(n, length_);
  // Limbs past length_ may hold values of an earlier, longer result.
  if (n > length_) std::fill_n(storage_.data() + length_, n - length_, 0);
  length_ = n;
  return std::span<Limb>(storage_.data(), n);
}

std::span<Limb> LimbBuffer::overwrite(std::size_t n) {
  storage_.grow(n, 0);
  length_ = n;
  return {storage_.data(), n};
}

Limbs LimbBuffer::as_canonical(Limbs limbs) {
  std::size_t n = limbs.size();
  while (n > 1 && limbs[n - 1] == 0) --n;
  // A view of the same memory: {5, 0, 0} gives {5}, and {0, 0} gives {0}.
  return limbs.first(n);
}

morvex_types::Result<void> LimbBuffer::copy_canonical(Limbs source, LimbBudget max_limbs) {
  source = as_canonical(source);
  // Zero takes a limb as well, so a budget of 0 refuses even an empty source.
  TRY(request_limbs(std::max<std::size_t>(source.size(), 1), max_limbs));
  if (source.empty())
    reset_to_zero();
  else
    std::copy(source.begin(), source.end(), overwrite(source.size()).begin());
  return {};
}

void LimbBuffer::trim_canonical() {
  if (length_ == 0)
    reset_to_zero();
  else
    length_ = as_canonical(limbs()).size();
}

void LimbBuffer::reset_to_zero() { overwrite(1)[0] = 0; }

morvex_types::Result<std::span<Limb>> ScratchWorkspace::ensure(std::size_t n, LimbBudget max_limbs) {
  TRY(request_limbs(std::max<std::size_t>(n, 1), max_limbs));
  std::span<Limb> limbs(take(n), n);
  std::fill(limbs.begin(), limbs.end(), 0);
  return limbs;
}

Limb* ScratchWorkspace::take(std::size_t n) {
  // Nothing is kept when the storage grows, so earlier working values are lost.
  storage_.grow(n, 0);
  return storage_.data();
}

}  // namespace morvex_numeric
