// Small primes, as machine words.
#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

#include "morvex-engine/src/names.hpp"

namespace morvex_engine::number_theory {

inline constexpr uint64_t max_sieve_bound = uint64_t{1} << 27;

// The refusal of an operation that would have to sieve beyond that.
Result<void> check_sieve_bound(uint64_t bound, std::string_view operation);

std::vector<uint32_t> sieve_primes(uint64_t bound);  // ascending; relies on bound <= max_sieve_bound

// By trial division, for n >= 2: n itself when it is prime.
uint32_t smallest_prime_factor(uint32_t n);

}  // namespace morvex_engine::number_theory
