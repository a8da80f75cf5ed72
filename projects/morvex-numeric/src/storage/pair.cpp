#include "morvex-numeric/src/storage/pair.hpp"

#include <algorithm>

#include "base/src/hash.hpp"

namespace morvex_numeric {

Limbs MagnitudePair::long_limbs() const {
  static constexpr uint64_t zero[1] = {0};
  if (mode() == Mode::Limb2) return second_ != 0 ? Limbs(&first_, 2) : Limbs(zero);
  const uint64_t length = (header_ & ~rooted_bit) >> 3;
  const auto* payload = reinterpret_cast<const uint64_t*>(first_);
  if (mode() != Mode::Heap || length <= 2 || second_ < length || payload[length - 1] == 0) return Limbs(zero);
  return Limbs(payload, length);
}

bool MagnitudePair::equals_long(const MagnitudePair& other) const {
  const Limbs a = as_limbs(), b = other.as_limbs();
  return (sign() && !is_zero()) == (other.sign() && !other.is_zero()) && std::ranges::equal(a, b);
}

size_t MagnitudePair::hash() const {
  const Limbs limbs = as_limbs();
  SipHash13 stream;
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

// Payloads come with the managed heap.
void MagnitudePair::release() noexcept { assert(!"magnitudes in a heap"); }
MagnitudePair MagnitudePair::clone_payload() const {
  assert(!"magnitudes in a heap");
  return {};
}

}  // namespace morvex_numeric
