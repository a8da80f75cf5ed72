// MagnitudePair: the three-word cell that holds every magnitude of the numeric tower, with its sign.
//
// One or two 64-bit limbs sit in the cell itself; three or more live in a payload of a managed heap, which
// the cell owns alone. A magnitude is stored in the fewest limbs. The cell is move-only; a moved-from cell
// is zero. Everything about inline cells is decided in this header without a call.
#pragma once

#include <cassert>
#include <cstddef>
#include <cstdint>
#include <expected>
#include <iosfwd>
#include <span>
#include <string>
#include <string_view>
#include <utility>

#include "morvex-gc/src/error.hpp"
#include "morvex-types/src/result.hpp"

namespace morvex_gc {
class GcHeap;
}

namespace morvex_numeric {

using Limbs = std::span<const uint64_t>;

enum class Mode : uint8_t { Limb1, Limb2, Heap };

class MagnitudePair {
 public:
  static constexpr uint64_t sign_bit = 4;
  static constexpr uint64_t rooted_bit = uint64_t{1} << 63;

  MagnitudePair() = default;
  explicit MagnitudePair(uint64_t limb, bool negative = false) : header_(negative ? sign_bit : 0), words_{limb, 0} {}
  // The canonical cell of a value of one or two limbs.
  MagnitudePair(uint64_t low, uint64_t high, bool negative)
      : header_((high != 0 ? 1u : 0u) | (negative ? sign_bit : 0)), words_{low, high} {}
  // Takes over a payload: `length` limbs in use, at least 3.
  MagnitudePair(uint64_t* payload, uint64_t capacity, uint64_t length, bool negative, bool rooted)
      : header_(2u | (negative ? sign_bit : 0) | length << 3 | (rooted ? rooted_bit : 0)),
        words_{reinterpret_cast<uint64_t>(payload), capacity} {}
  // At most two limbs.
  static MagnitudePair from_inline_limbs(Limbs limbs) {
    assert(limbs.size() <= 2);
    return limbs.empty() ? MagnitudePair() : MagnitudePair(limbs[0], limbs.size() == 2 ? limbs[1] : 0, false);
  }

  // At least three limbs in the thread's default heap, for a computation that writes them all at once and then calls
  // `trim`. Throws HeapExhausted.
  static MagnitudePair uninitialized(uint64_t length, bool negative);
  uint64_t* payload() { return reinterpret_cast<uint64_t*>(words_[0]); }
  void trim();
  // A copy of at least three limbs, the highest not 0, in a payload of that heap.
  static std::expected<MagnitudePair, morvex_gc::GcError> copy_in(morvex_gc::GcHeap& heap, Limbs limbs,
                                                                  uint64_t capacity, bool negative);

  MagnitudePair(MagnitudePair&& other) noexcept
      : header_(std::exchange(other.header_, 0)), words_{std::exchange(other.words_[0], 0), other.words_[1]} {}
  MagnitudePair& operator=(MagnitudePair&& other) noexcept {
    MagnitudePair taken(std::move(other));
    std::swap(header_, taken.header_);
    std::swap(words_, taken.words_);
    return *this;
  }
  MagnitudePair(const MagnitudePair&) = delete;
  MagnitudePair& operator=(const MagnitudePair&) = delete;
  ~MagnitudePair() {
    if (in_heap()) release();
  }

  Mode mode() const { return static_cast<Mode>(header_ & 3); }
  bool in_heap() const { return (header_ & 2) != 0; }
  bool one_limb() const { return (header_ & 3) == 0; }
  bool is_zero() const { return one_limb() && words_[0] == 0; }
  bool sign() const { return (header_ & sign_bit) != 0; }
  void set_sign(bool negative) { header_ = (header_ & ~sign_bit) | (negative ? sign_bit : 0); }
  // The lowest limb of an inline cell.
  uint64_t low() const { return words_[0]; }

  uint64_t header() const { return header_; }
  const uint64_t* words() const { return words_; }

  // The limbs, least significant first; never empty. A broken cell reads as zero.
  Limbs as_limbs() const { return one_limb() ? Limbs(words_, 1) : long_limbs(); }

  // An independent copy, in the heap that holds this cell.
  std::expected<MagnitudePair, morvex_gc::GcError> try_clone() const;
  // The same for callers without a failure channel: throws HeapExhausted.
  MagnitudePair clone() const { return in_heap() ? clone_payload() : copy_inline(); }

  // By value and sign, whatever the capacity; a zero with a sign is zero.
  friend bool operator==(const MagnitudePair& a, const MagnitudePair& b) {
    if (a.one_limb() && b.one_limb()) return a.low() == b.low() && (a.low() == 0 || a.sign() == b.sign());
    return a.equals_long(b);
  }
  size_t hash() const;
  // "MagnitudePair { mode: Limb1, limbs: [5] }"; the sign isn't shown.
  std::string structural_text() const;

 private:
  void release() noexcept;  // gives the payload back; the cell then reads as zero
  MagnitudePair copy_inline() const { return {words_[0], one_limb() ? 0 : words_[1], sign()}; }
  Limbs long_limbs() const;
  MagnitudePair clone_payload() const;
  bool equals_long(const MagnitudePair& other) const;

  uint64_t header_ = 0;         // bits 0-1 mode, 2 sign, 3-62 limbs in use, 63 rooted
  uint64_t words_[2] = {0, 0};  // the limbs, or the payload's address and its capacity
};

static_assert(sizeof(MagnitudePair) == 24);

// Reads the limbs of a cell given as its three words, which must outlive the result, and names what is broken in it.
struct DecodedMagnitude {
  Limbs limbs;
  Mode mode;
};
morvex_types::Result<DecodedMagnitude> decode_magnitude(uint64_t header, const uint64_t* words);

}  // namespace morvex_numeric
