/*
 * Checks, copies and prints p-adic values. The rules for prime and precision have a check of their
 * own, which `validate` runs first, since comparing digits with the prime needs a prime that fits
 * a machine word.
 */
#include "morvex-numeric/src/value/p_adic.hpp"

#include <algorithm>
#include <bit>

#include "morvex-numeric/src/value/mismatch.hpp"

namespace morvex_numeric {

namespace {

// The product can need 128 bits, so it is widened before the remainder is taken.
uint64_t mul_mod(uint64_t a, uint64_t b, uint64_t m) {
  return static_cast<uint64_t>(static_cast<unsigned __int128>(a) * b % m);
}

// Miller-Rabin; the first twelve primes as bases decide every 64-bit number.
bool is_prime(uint64_t n) {
  static constexpr uint64_t bases[] = {2, 3, 5, 7, 11, 13, 17, 19, 23, 29, 31, 37};
  if (n < 2) return false;
  for (uint64_t p : bases) {
    // Settles the bases themselves and their multiples. What passes is odd and above 37, so n - 1
    // is even and no base is 0 modulo n.
    if (n % p == 0) return n == p;
  }
  // n - 1 is an odd number times 2^twos: for 41 that is 5·2^3. Base 2 then gives 2^5 = 32, neither
  // 1 nor 40, but its square 1024 leaves 40, which is n - 1, so the base passes.
  const int twos = std::countr_zero(n - 1);
  return std::ranges::all_of(bases, [n, twos](uint64_t base) {
    uint64_t power = 1;
    for (uint64_t exponent = (n - 1) >> twos; exponent != 0; exponent >>= 1, base = mul_mod(base, base, n)) {
      if ((exponent & 1) != 0) power = mul_mod(power, base, n);
    }
    if (power == 1) return true;
    for (int i = 0; i < twos; ++i, power = mul_mod(power, power, n)) {
      if (power == n - 1) return true;
    }
    return false;
  });
}

}  // namespace

Result<void> validate_prime_precision(const Integer& prime, uint32_t precision) {
  if (precision == 0) return domain_mismatch("padic_precision_zero");
  if (!prime.is_positive()) return domain_mismatch("padic_prime_non_positive");
  const auto p = prime.to_u64();
  if (!p) return domain_mismatch("padic_prime_too_large");
  return is_prime(*p) ? Result<void>() : domain_mismatch("padic_prime_composite");
}

Result<void> PAdicValue::validate() const {
  TRY(validate_prime_precision(prime, precision));
  // Fewer digits than the precision are accepted, none at all included.
  if (digits.size() > precision) return domain_mismatch("padic_digits_len");
  const uint64_t p = *prime.to_u64();
  return std::ranges::all_of(digits, [p](uint32_t digit) { return digit < p; }) ? Result<void>()
                                                                                : domain_mismatch("padic_digit_range");
}

Result<PAdicValue> PAdicValue::try_clone_in(NumericContext& context) const {
  return PAdicValue{digits, TRY(prime.try_clone_in(context)), precision};
}

std::string PAdicValue::structural_text() const {
  std::string text =
      "PAdicValue { prime: " + prime.structural_text() + ", precision: " + std::to_string(precision) + ", digits: [";
  for (const char* separator = ""; uint32_t digit : digits) {
    text += separator + std::to_string(digit);
    separator = ", ";
  }
  return text + "] }";
}

}  // namespace morvex_numeric
