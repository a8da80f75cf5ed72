#include "morvex-engine/src/domains/number_theory/factor/fermat.hpp"

#include "morvex-engine/src/domains/number_theory/factor/divisors.hpp"
#include "morvex-engine/src/domains/number_theory/roots.hpp"

namespace morvex_engine::number_theory {
namespace {

// Spares four roots in five.
bool is_square_modulo_64(const Integer& n) {
  constexpr uint64_t squares = [] {
    uint64_t bits = 0;
    for (int i = 0; i < 32; ++i) bits |= uint64_t{1} << i * i % 64;
    return bits;
  }();
  return squares >> n.limbs()[0] % 64 & 1;
}

}  // namespace

std::optional<Integer> fermat_split(const Integer& n, uint64_t iterations, StepMeter meter) {
  if (n.is_one()) return std::nullopt;
  if (!n.is_odd()) return proper(2, n);
  if (!pay(meter, price::root(length(n)))) return std::nullopt;
  Integer x = Integer::add(isqrt(Integer::sub(n, 1)), 1);  // √n, rounded up
  Integer excess = Integer::sub(Integer::mul(x, x), n);
  for (; iterations > 0 && pay(meter, 3 * price::pass(length(x))); --iterations) {
    if (is_square_modulo_64(excess)) {
      if (!pay(meter, price::root(length(excess)))) break;
      // x − y divides n. It is 1 only for the last pair of squares, with 2x = n + 1.
      if (const auto y = isqrt_if_exact(excess)) return proper(Integer::sub(x, *y), n);
    }
    excess = Integer::add(excess, x);
    x = Integer::add(x, 1);
    excess = Integer::add(excess, x);
  }
  return std::nullopt;
}

}  // namespace morvex_engine::number_theory
