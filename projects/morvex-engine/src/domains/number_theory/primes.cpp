/*
 * Decides primality by a test that suits the size of the number, and lists primes through the
 * sieve. Numbers up to 3 and even ones are settled at once, others up to a million by trial
 * division, and larger one-limb numbers by strong probable-prime tests that amount to a proof.
 * Longer numbers are first divided by the small primes, and passing the tests leaves them only
 * probably prime. The costlier stages of the test are paid for before they begin, and a refused
 * payment makes the outcome inconclusive.
 */
#include "morvex-engine/src/domains/number_theory/primes.hpp"

#include <array>
#include <span>

#include "morvex-engine/src/domains/number_theory/prices.hpp"
#include "morvex-engine/src/domains/number_theory/residues.hpp"
#include "morvex-engine/src/domains/number_theory/sieve.hpp"
#include "morvex-numeric/src/kernel/division.hpp"

namespace morvex_engine::number_theory {
namespace {

constexpr std::array<uint32_t, 25> small_primes{2,  3,  5,  7,  11, 13, 17, 19, 23, 29, 31, 37, 41,
                                                43, 47, 53, 59, 61, 67, 71, 73, 79, 83, 89, 97};
constexpr uint32_t base_count = 12;  // the first of them; no composite of 64 bits passes them all
constexpr uint32_t trial_bound = 1'000'000;

PrimalityOutcome prime(PrimeCertificate certificate) { return {std::move(certificate)}; }
PrimalityOutcome composite(CompositeWitness witness) { return {std::move(witness)}; }
PrimalityOutcome inconclusive() { return {std::monostate()}; }

PrimalityOutcome by_trial_division(uint32_t n, StepMeter meter) {
  if (!pay(meter, std::sqrt(n) / 2)) return inconclusive();
  // A prime is its own smallest factor, so equality means prime: 91 gives 7, but 97 gives 97.
  const uint32_t divisor = smallest_prime_factor(n);
  return divisor == n ? prime(certificate::TrialDivision{trial_bound}) : composite(witness::Divisor{divisor});
}

std::optional<uint32_t> smallest_factor(const Integer& n) {  // among the small primes, which n is above
  for (const uint32_t prime : small_primes)
    if (morvex_numeric::limb_ops::LimbDivisor(prime).remainder(n.limbs().data(), n.limbs().size()) == 0) return prime;
  return std::nullopt;
}

// Modulo a prime n = odd · 2^twos + 1, base^odd is 1, or it reaches −1 in fewer than `twos` squarings.
template <class Residues>
bool is_strong_probable_prime(const Residues& residues, const OddPart& below, uint32_t base) {
  auto x = residues.power(residues.from(base), below.odd);
  if (x == residues.from(1)) return true;
  const auto minus_one = residues.from(-1);
  // 13 − 1 = 3 · 2^2, so base 2 starts at 2^3 = 8, and one squaring gives 64 ≡ −1: passed.
  for (uint64_t i = 1; i < below.twos && x != minus_one; ++i) x = residues.mul(x, x);
  return x == minus_one;
}

PrimalityOutcome miller_rabin(const Integer& n, uint32_t rounds, StepMeter meter) {
  const auto bases = std::span(small_primes).first(rounds);
  const OddPart below = odd_part(Integer::sub(n, 1));
  return with_residues(n, [&](const auto& residues) -> PrimalityOutcome {
    for (const uint32_t base : bases) {
      // Paid base by base; running out midway drops the bases already passed instead of reporting
      // a probable prime.
      if (!pay(meter, price::modular_power(n.bits(), length(n)))) return inconclusive();
      if (!is_strong_probable_prime(residues, below, base)) return composite(witness::MillerRabinBase{base});
    }
    std::vector<uint32_t> passed(bases.begin(), bases.end());
    // This is a proof only with all twelve bases, which `primality_test` passes for one-limb
    // numbers.
    if (n.one_limb()) return prime(certificate::DeterministicMillerRabin{std::move(passed), 64});
    return {ProbablePrime{std::move(passed), rounds}};
  });
}

}  // namespace

PrimalityOutcome primality_test(const Integer& n, std::optional<uint32_t> rounds, StepMeter meter) {
  if (n <= 1) return composite(witness::NotAboveOne());
  if (n <= 3) return prime(certificate::SmallPrime());
  if (!n.is_odd()) return composite(witness::Even());
  if (n <= trial_bound) return by_trial_division(static_cast<uint32_t>(*n.to_u64()), meter);
  // n is above every base here, so no base reduces to 0 modulo n.
  if (n.one_limb()) return miller_rabin(n, base_count, meter);

  if (!pay(meter, small_primes.size() * price::pass(length(n)))) return inconclusive();
  if (const auto divisor = smallest_factor(n)) return composite(witness::Divisor{*divisor});
  // An absent count isn't equal to 0 and goes on to twelve bases; an explicit 0 stops here, after
  // the small divisors were tried.
  if (rounds == 0u) return inconclusive();
  return miller_rabin(n, std::min(rounds.value_or(base_count), base_count), meter);
}

std::vector<Integer> primes_up_to(uint64_t n) {
  const std::vector<uint32_t> primes = sieve_primes(n);
  return {primes.begin(), primes.end()};
}

}  // namespace morvex_engine::number_theory
