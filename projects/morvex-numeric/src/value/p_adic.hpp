// PAdicValue: a p-adic number cut off after `precision` digits, the lowest first.
#pragma once

#include <string>
#include <vector>

#include "morvex-numeric/src/value/integer.hpp"

namespace morvex_numeric {

struct PAdicValue {
  std::vector<uint32_t> digits;
  Integer prime;
  uint32_t precision = 1;

  // A prime below 2^64, at least one digit of precision, no more digits than that, each below the prime.
  Result<void> validate() const;
  PAdicValue clone() const { return {digits, prime.clone(), precision}; }
  Result<PAdicValue> try_clone_in(NumericContext& context) const;
  std::string structural_text() const;
  friend bool operator==(const PAdicValue&, const PAdicValue&) = default;
};

Result<void> validate_prime_precision(const Integer& prime, uint32_t precision);

}  // namespace morvex_numeric
