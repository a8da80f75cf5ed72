#include "morvex-engine/src/domains/number_theory/jacobi.hpp"

#include <utility>

#include "morvex-engine/src/domains/number_theory/integers.hpp"

namespace morvex_engine::number_theory {
namespace {

// (2/n), which is also (n/2), to a power; n is odd and its sign doesn't count.
int32_t symbol_of_twos(const Integer& n, uint64_t twos) {
  const uint64_t low = n.limbs()[0] % 8;
  return twos % 2 == 1 && (low == 3 || low == 5) ? -1 : 1;
}

// By quadratic reciprocity; n is odd and positive.
int32_t jacobi_inner(const Integer& a, Integer n) {
  int32_t symbol = 1;
  for (Integer rest = residue_of(a, n); !rest.is_zero();) {
    auto [odd, twos] = odd_part(rest);
    symbol *= symbol_of_twos(n, twos);
    if (odd.limbs()[0] % 4 == 3 && n.limbs()[0] % 4 == 3) symbol = -symbol;
    rest = residue_of(n, odd);
    n = std::move(odd);
  }
  return n.is_one() ? symbol : 0;
}

}  // namespace

std::optional<int32_t> jacobi_symbol(const Integer& a, const Integer& n) {
  if (!n.is_positive() || !n.is_odd()) return std::nullopt;
  return jacobi_inner(a, n.clone());
}

int32_t kronecker_symbol(const Integer& a, const Integer& n) {
  if (n.is_zero()) return a.bits() == 1 ? 1 : 0;
  if (!a.is_odd() && !n.is_odd()) return 0;
  auto [odd, twos] = odd_part(n);
  const int32_t sign = a.is_negative() && n.is_negative() ? -1 : 1;
  return sign * symbol_of_twos(a, twos) * jacobi_inner(a, std::move(odd));
}

}  // namespace morvex_engine::number_theory
