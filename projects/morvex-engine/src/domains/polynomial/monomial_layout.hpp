// MonomialLayout: a ring's compiled order, the packed form of its monomials, and checked arithmetic on exponent lists.
// Long computations keep their monomials in a MonomialTable.
#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

#include "morvex-engine/src/domains/polynomial/order.hpp"

namespace morvex_engine::polynomial {

struct MonomialLayout {
  CompiledMonomialOrder order;
  size_t variable_count;
  size_t words;           // of a packed monomial
  uint32_t max_exponent;  // of a packed monomial; others go up to 2^32 - 1
  uint8_t bits;           // of a packed exponent: 16 for up to eight variables, else 32

  static Result<MonomialLayout> compile(const MonomialOrder& order, size_t variable_count);

  // Fails exactly as `pack` does.
  Result<void> check_packable(Exponents exponents) const;
  Result<std::vector<uint64_t>> pack(Exponents exponents) const;
  Result<std::vector<uint32_t>> unpack(std::span<const uint64_t> packed) const;
  Result<bool> packed_divides(std::span<const uint64_t> divisor, std::span<const uint64_t> multiple) const;

  Result<std::vector<uint32_t>> add_exponents(Exponents a, Exponents b) const;
  Result<std::vector<uint32_t>> lcm_exponents(Exponents a, Exponents b) const;
  Result<std::vector<uint32_t>> exponents_delta(Exponents a, Exponents b) const;  // a - b
};

// Over the shorter of the two lists.
Result<std::vector<uint32_t>> add_exponent_vectors(Exponents a, Exponents b);
Diagnostic degree_overflow();

// Both lists are equally long.
inline bool divides(Exponents divisor, Exponents multiple) {
  for (size_t i = 0; i < divisor.size(); ++i) {
    if (divisor[i] > multiple[i]) return false;
  }
  return true;
}

}  // namespace morvex_engine::polynomial
