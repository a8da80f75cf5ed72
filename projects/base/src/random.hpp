// A random source for tests and benchmarks (xoshiro256**).
//
// Random() starts from one seed per process, chosen anew in each run and written to stderr, where ctest shows it
// when the test fails; TEST_SEED=<seed> in the environment repeats the run. Random(seed) is always the same.
#pragma once

#include <array>
#include <cstdint>

class Random {
 public:
  using result_type = std::uint64_t;

  Random();
  explicit Random(std::uint64_t seed);

  std::uint64_t operator()();
  static constexpr std::uint64_t min() { return 0; }
  static constexpr std::uint64_t max() { return UINT64_MAX; }

  std::uint64_t below(std::uint64_t bound);                         // 0 to bound - 1
  std::int64_t between(std::int64_t lowest, std::int64_t highest);  // both included
  bool one_in(std::uint64_t n) { return below(n) == 0; }

  // Often where mistakes hide: 0, 1, all bits set, a power of two, or one beside it.
  std::uint64_t corner();

 private:
  std::array<std::uint64_t, 4> state_;
};
