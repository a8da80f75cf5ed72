/*
 * Finds small primes with a sieve over odd numbers, and smallest factors by trial division. The
 * bound check is for callers to run first, because `sieve_primes` merely asserts the limit.
 */
#include "morvex-engine/src/domains/number_theory/sieve.hpp"

#include <cassert>

namespace morvex_engine::number_theory {

Result<void> check_sieve_bound(uint64_t bound, std::string_view operation) {
  if (bound <= max_sieve_bound) return {};
  return Diagnostic(DiagnosticCode::NumericResourceLimit)
      .detail("domain", "number_theory")
      .detail("operation", operation)
      .detail("reason", "bound_too_large");
}

std::vector<uint32_t> sieve_primes(uint64_t bound) {
  assert(bound <= max_sieve_bound);
  if (bound < 2) return {};
  // The number of odd numbers up to the bound: 5 for 10, namely 1, 3, 5, 7 and 9.
  const uint64_t count = (bound + 1) / 2;
  std::vector<uint8_t> struck(count);  // flag i stands for 2i + 1
  std::vector<uint32_t> primes{2};
  for (uint64_t i = 1; i < count; ++i) {
    if (struck[i]) continue;
    const uint64_t prime = 2 * i + 1;
    primes.push_back(static_cast<uint32_t>(prime));
    // Starts at the square, as smaller multiples have a smaller prime factor. For 3 that is 9 / 2
    // = 4, the flag of 9; a step of 3 flags adds 6, which passes over even multiples.
    for (uint64_t multiple = prime * prime / 2; multiple < count; multiple += prime) struck[multiple] = 1;
  }
  return primes;
}

uint32_t smallest_prime_factor(uint32_t n) {
  assert(n >= 2);
  if (n % 2 == 0) return 2;
  // The square is taken in 64 bits, since in 32 it could wrap for n near the top of the range.
  for (uint32_t divisor = 3; uint64_t{divisor} * divisor <= n; divisor += 2)
    if (n % divisor == 0) return divisor;
  return n;
}

}  // namespace morvex_engine::number_theory
