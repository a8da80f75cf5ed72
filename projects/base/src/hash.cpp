/*
 * Copies one keyed state, made on the first call, for each text, so hashing one leaves nothing
 * behind for the next.
 */
#include "base/src/hash.hpp"

#include <random>

std::size_t TextHash::operator()(std::string_view text) const {
  static const SipHash13 keyed = [] {
    std::random_device source;
    const auto word = [&] { return std::uint64_t{source()} << 32 | source(); };
    const std::uint64_t key0 = word();
    return SipHash13(key0, word());
  }();
  return SipHash13(keyed).bytes(text).finish();
}
