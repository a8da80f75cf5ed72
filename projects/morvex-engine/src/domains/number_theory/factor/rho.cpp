// One walker takes a step in each round and another takes two; once they meet modulo a prime factor, it divides their
// difference. The differences of a block of rounds are multiplied and share one gcd. A block whose gcd isn't 1 is
// walked again round by round, so that the first round decides, as if there were no blocks.
#include "morvex-engine/src/domains/number_theory/factor/rho.hpp"

#include "morvex-engine/src/domains/number_theory/factor/divisors.hpp"
#include "morvex-engine/src/domains/number_theory/residues.hpp"

namespace morvex_engine::number_theory {
namespace {

constexpr uint64_t block_rounds = 128;

template <class Residues>
std::optional<Integer> walk(const Residues& residues, const Integer& n, uint64_t start, int64_t c, uint64_t rounds,
                            StepMeter meter) {
  const auto increment = residues.from(c), one = residues.from(1);
  const auto next = [&](const auto& v) { return residues.add(residues.mul(v, v), increment); };
  const double round_price = 4 * price::single_product(length(n)), gcd_price = price::gcd(length(n), length(n));

  auto slow = residues.from(start), fast = residues.copy(slow);
  for (uint64_t block = block_rounds; rounds > 0;) {
    block = std::min(block, rounds);
    if (!pay(meter, block * round_price + gcd_price)) break;
    auto x = residues.copy(slow), y = residues.copy(fast), differences = residues.copy(one);
    for (uint64_t i = 0; i < block; ++i) {
      x = next(x);
      y = next(next(y));
      differences = residues.mul(differences, residues.sub(x, y));
    }
    Integer divisor = residues.gcd_with_modulus(differences);
    if (divisor.is_one()) {
      slow = std::move(x);
      fast = std::move(y);
      rounds -= block;
    } else if (block > 1) {
      block = 1;
    } else {
      return proper(std::move(divisor), n);
    }
  }
  return std::nullopt;
}

}  // namespace

std::optional<Integer> pollard_rho(const Integer& n, uint64_t seed, int64_t c, uint64_t max_iterations,
                                   StepMeter meter) {
  if (n.is_one()) return std::nullopt;
  if (!n.is_odd()) return 2;
  return with_residues(
      n, [&](const auto& residues) { return walk(residues, n, seed % 1'000'003 + 2, c, max_iterations, meter); });
}

}  // namespace morvex_engine::number_theory
