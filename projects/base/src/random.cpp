/*
 * Advances four words of state with each draw; the bounded draws and the corner values all come
 * from that one sequence, so their order decides what each gets. The seed is chosen once per
 * process, so two default-made sources give equal numbers.
 */
#include "base/src/random.hpp"

#include <bit>
#include <cstdio>
#include <cstdlib>
#include <random>

namespace {

std::uint64_t process_seed() {
  static const std::uint64_t seed = [] {
    const char* wanted = std::getenv("TEST_SEED");
    const std::uint64_t chosen = wanted ? std::strtoull(wanted, nullptr, 10) : std::random_device()();
    std::fprintf(stderr, "random operands: TEST_SEED=%llu\n", static_cast<unsigned long long>(chosen));
    return chosen;
  }();
  return seed;
}

}  // namespace

Random::Random() : Random(process_seed()) {}

// Spreads even a seed of 0 over all four words; a state of only zeros would never leave zero.
Random::Random(std::uint64_t seed) {
  for (std::uint64_t& word : state_) {  // splitmix64
    std::uint64_t z = seed += 0x9e3779b97f4a7c15;
    z = (z ^ z >> 30) * 0xbf58476d1ce4e5b9;
    z = (z ^ z >> 27) * 0x94d049bb133111eb;
    word = z ^ z >> 31;
  }
}

std::uint64_t Random::operator()() {
  auto& [a, b, c, d] = state_;
  const std::uint64_t result = std::rotl(b * 5, 7) * 9;
  const std::uint64_t shifted = b << 17;
  c ^= a, d ^= b, b ^= c, a ^= d, c ^= shifted;
  d = std::rotl(d, 45);
  return result;
}

// The high half of the 128-bit product scales the draw: for bound 6, a draw of 2^63 gives 3.
std::uint64_t Random::below(std::uint64_t bound) {
  return static_cast<std::uint64_t>(static_cast<unsigned __int128>((*this)()) * bound >> 64);
}

std::int64_t Random::between(std::int64_t lowest, std::int64_t highest) {
  // The full 64-bit range wraps the count to 0, and then a raw draw serves.
  const std::uint64_t count = static_cast<std::uint64_t>(highest) - static_cast<std::uint64_t>(lowest) + 1;
  return static_cast<std::int64_t>(static_cast<std::uint64_t>(lowest) + (count ? below(count) : (*this)()));
}

std::uint64_t Random::corner() {
  const std::uint64_t power = std::uint64_t{1} << below(64);
  switch (below(8)) {
    case 0:
      return 0;
    case 1:
      return 1;
    case 2:
      return UINT64_MAX;
    case 3:
      return power;
    case 4:
      return power - 1;
    case 5:
      return power + 1;
    case 6:
      return (*this)() >> below(64);
    default:
      return (*this)();
  }
}
