// The two hashes behind fingerprints: FNV-1a 64 and SipHash-1-3. Both give the same value in every run and
// on every machine; numbers enter as little-endian bytes of their width.
#pragma once

#include <bit>
#include <cstddef>
#include <cstdint>
#include <cstring>
#include <string_view>

inline constexpr std::uint64_t fnv_offset = 0xcbf29ce484222325;
inline constexpr std::uint64_t fnv_prime = 0x100000001b3;

constexpr std::uint64_t fnv_mix(std::uint64_t hash, std::uint64_t value) { return (hash ^ value) * fnv_prime; }

// Of a text's bytes; a hash given as `hash` goes on.
constexpr std::uint64_t fnv1a(std::string_view bytes, std::uint64_t hash = fnv_offset) {
  for (char byte : bytes) hash = fnv_mix(hash, static_cast<unsigned char>(byte));
  return hash;
}

// A stream: SipHash13().u64(tag).u32(code).finish(). Without keys both are zero.
class SipHash13 {
 public:
  explicit SipHash13(std::uint64_t key0 = 0, std::uint64_t key1 = 0)
      : v0_(key0 ^ 0x736f6d6570736575),
        v1_(key1 ^ 0x646f72616e646f6d),
        v2_(key0 ^ 0x6c7967656e657261),
        v3_(key1 ^ 0x7465646279746573) {}

  SipHash13& u8(std::uint8_t value) { return add(value, 1); }
  SipHash13& u32(std::uint32_t value) { return add(value, 4); }
  SipHash13& u64(std::uint64_t value) { return add(value, 8); }
  SipHash13& bytes(std::string_view text) {
    const char* at = text.data();
    std::size_t left = text.size();
    for (; left >= 8; at += 8, left -= 8) add(load(at, 8), 8);
    return left ? add(load(at, left), left) : *this;
  }

  // The hash of what came so far; the stream can go on.
  std::uint64_t finish() const {
    SipHash13 end = *this;
    end.block(tail_ | length_ << 56);
    end.v2_ ^= 0xff;
    end.round(), end.round(), end.round();
    return end.v0_ ^ end.v1_ ^ end.v2_ ^ end.v3_;
  }

 private:
  static std::uint64_t load(const char* from, std::size_t width) {
    static_assert(std::endian::native == std::endian::little);
    std::uint64_t value = 0;
    std::memcpy(&value, from, width);
    return value;
  }

  // `value` has no bits beyond its `width` bytes (1 to 8). The tail holds the bytes of an unfinished block.
  SipHash13& add(std::uint64_t value, std::size_t width) {
    const std::size_t held = length_ % 8;
    length_ += width;
    tail_ |= value << 8 * held;
    if (held + width < 8) return *this;
    block(tail_);
    tail_ = held ? value >> 8 * (8 - held) : 0;
    return *this;
  }
  void block(std::uint64_t word) {
    v3_ ^= word;
    round();
    v0_ ^= word;
  }
  void round() {
    v0_ += v1_, v1_ = std::rotl(v1_, 13) ^ v0_, v0_ = std::rotl(v0_, 32);
    v2_ += v3_, v3_ = std::rotl(v3_, 16) ^ v2_;
    v0_ += v3_, v3_ = std::rotl(v3_, 21) ^ v0_;
    v2_ += v1_, v1_ = std::rotl(v1_, 17) ^ v2_, v2_ = std::rotl(v2_, 32);
  }

  std::uint64_t v0_, v1_, v2_, v3_;
  std::uint64_t tail_ = 0, length_ = 0;
};

// For hash tables whose keys are texts from outside: keys random in each process, so that nobody can send
// names that collide. Looks up by std::string_view: std::unordered_map<std::string, T, TextHash, std::equal_to<>>.
struct TextHash {
  using is_transparent = void;
  std::size_t operator()(std::string_view text) const;
};
