/*
 * Does the work for cells that the inline code of the header doesn't settle: reading, comparing,
 * hashing, copying and freeing. The header word decides whether the other two words are limbs or a
 * payload's address and capacity, and a shared check finds cells that contradict it. A computation
 * may also take an unfilled payload, write all its limbs and then trim it back to the shortest
 * form.
 */
#include "morvex-numeric/src/storage/pair.hpp"

#include <algorithm>

#include "base/src/hash.hpp"
#include "base/src/try.hpp"
#include "morvex-numeric/src/policy/context.hpp"
#include "morvex-numeric/src/policy/limits.hpp"

namespace morvex_numeric {

using morvex_gc::GcError;
using morvex_types::Diagnostic;
using morvex_types::DiagnosticCode;

namespace {

// Masks out mode and sign in the low three bits and the rooted flag at the top. A header of 26 is
// mode 2 with length 3.
constexpr uint64_t length_bits = ~(MagnitudePair::rooted_bit | 7);

uint64_t length_of(uint64_t header) { return (header & length_bits) >> 3; }

// What is broken in a cell, or null.
const char* find_fault(uint64_t header, const uint64_t* words) {
  const uint64_t length = length_of(header);
  switch (header & 3) {
    case 0:
      return nullptr;
    case 1:
      return words[1] == 0 ? "magnitude_limb2_high_zero" : nullptr;
    case 2:
      // Length and capacity are checked before the top limb is read, so the index length - 1 stays
      // within the recorded capacity.
      if (length <= 2) return "magnitude_heap_len";
      if (words[1] < length) return "magnitude_heap_capacity";
      return reinterpret_cast<const uint64_t*>(words[0])[length - 1] == 0 ? "magnitude_heap_trailing_zero" : nullptr;
    default:
      return "magnitude_reserved_mode";
  }
}

}  // namespace

morvex_types::Result<DecodedMagnitude> decode_magnitude(uint64_t header, const uint64_t* words) {
  if (const char* fault = find_fault(header, words))
    return Diagnostic(DiagnosticCode::NumericConversionForbidden)
        .detail("domain", "numeric")
        .detail("operation", fault);
  const auto mode = static_cast<Mode>(header & 3);
  // Inline limbs are viewed in place through the caller's words, not copied.
  if (mode != Mode::Heap) return DecodedMagnitude{{words, mode == Mode::Limb1 ? 1u : 2u}, mode};
  return DecodedMagnitude{{reinterpret_cast<const uint64_t*>(words[0]), length_of(header)}, mode};
}

Limbs MagnitudePair::long_limbs() const {
  static constexpr uint64_t zero[1] = {0};
  assert((header_ & 3) != 3);
  // The zero is static, so the returned span stays valid after the call.
  if (find_fault(header_, words_)) [[unlikely]]
    return zero;
  if (mode() == Mode::Limb2) return words_;
  return {reinterpret_cast<const uint64_t*>(words_[0]), length_of(header_)};
}

bool MagnitudePair::equals_long(const MagnitudePair& other) const {
  const Limbs a = as_limbs(), b = other.as_limbs();
  // The sign counts only for nonzero values; capacity and the rooted flag play no part.
  return (sign() && !is_zero()) == (other.sign() && !other.is_zero()) && std::ranges::equal(a, b);
}

size_t MagnitudePair::hash() const {
  const Limbs limbs = as_limbs();
  SipHash13 stream;
  // The sign is reduced just as in the comparison, so that +0 and -0, which are equal, hash alike.
  stream.u8(sign() && !is_zero()).u64(limbs.size());
  for (uint64_t limb : limbs) stream.u64(limb);
  return stream.finish();
}

std::string MagnitudePair::structural_text() const {
  std::string text = "MagnitudePair { mode: ";
  text += mode() == Mode::Limb1 ? "Limb1" : mode() == Mode::Limb2 ? "Limb2" : "Heap";
  text += ", limbs: [";
  for (const char* separator = ""; uint64_t limb : as_limbs()) {
    text += separator + std::to_string(limb);
    separator = ", ";
  }
  return text + "] }";
}

void MagnitudePair::release() noexcept {
  // The destructor tests a single bit and so comes here for mode 3 as well; only mode 2 has a
  // payload to give back.
  if (mode() == Mode::Heap)
    morvex_gc::GcHeap::drop_numeric(reinterpret_cast<uint64_t*>(words_[0]), (header_ & rooted_bit) != 0);
  // With the header at 0 the cell no longer counts as in the heap, so the payload can't be given
  // back twice.
  header_ = words_[0] = 0;
}

// The cell claims all its limbs as in use before any is written, so the caller must fill them
// before reading.
MagnitudePair MagnitudePair::uninitialized(uint64_t length, bool negative) {
  assert(length > 2);
  const auto payload = morvex_gc::GcHeap::shared_default()->allocate_rooted(length);
  if (!payload) throw HeapExhausted(gc_alloc_error(payload.error()));
  return MagnitudePair(*payload, length, length, negative, true);
}

void MagnitudePair::trim() {
  uint64_t length = length_of(header_);
  while (length > 2 && payload()[length - 1] == 0) --length;
  // Three or more limbs stay in the payload with its capacity unchanged: four limbs with a zero on
  // top become three. Otherwise the value moves into the cell; both limbs are read before the
  // assignment frees the old payload, and a zero loses its sign.
  if (length > 2)
    header_ = (header_ & ~length_bits) | length << 3;
  else
    *this = MagnitudePair(payload()[0], payload()[1], sign() && (payload()[0] | payload()[1]) != 0);
}

std::expected<MagnitudePair, GcError> MagnitudePair::copy_in(morvex_gc::GcHeap& heap, Limbs limbs, uint64_t capacity,
                                                             bool negative) {
  assert(limbs.size() > 2 && limbs.back() != 0);
  return MagnitudePair(TRY(heap.alloc_copy_in(limbs, capacity)), capacity, limbs.size(), negative, true);
}

std::expected<MagnitudePair, GcError> MagnitudePair::try_clone() const {
  if (!in_heap()) return copy_inline();
  // Mode 3 has the heap bit set but no payload to copy, so it is refused before its first word is
  // used as an address.
  if (mode() != Mode::Heap) return std::unexpected(GcError::unknown_allocation());
  const auto heap = TRY(morvex_gc::GcHeap::find_owner(reinterpret_cast<const uint64_t*>(words_[0])));
  // The copy gets the full capacity of the source, not just room for the limbs in use.
  return copy_in(*heap, as_limbs(), words_[1], sign());
}

MagnitudePair MagnitudePair::clone_payload() const {
  auto copy = try_clone();
  if (!copy) throw HeapExhausted(gc_alloc_error(copy.error()));
  return *std::move(copy);
}

}  // namespace morvex_numeric
