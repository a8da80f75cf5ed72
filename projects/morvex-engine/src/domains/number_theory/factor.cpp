// Trial division first, then a stack of cofactors: each is a prime, or is split in two by the first method that can, or
// is given up. Which factor a method finds decides what the later ones get to see, so the order of methods, seeds and
// cofactors is part of the answer.
#include "morvex-engine/src/domains/number_theory/factor.hpp"

#include <algorithm>

#include "morvex-engine/src/domains/number_theory/factor/divisors.hpp"
#include "morvex-engine/src/domains/number_theory/factor/dixon.hpp"
#include "morvex-engine/src/domains/number_theory/factor/ecm.hpp"
#include "morvex-engine/src/domains/number_theory/factor/fermat.hpp"
#include "morvex-engine/src/domains/number_theory/factor/p_minus_1.hpp"
#include "morvex-engine/src/domains/number_theory/factor/rho.hpp"
#include "morvex-engine/src/domains/number_theory/sieve.hpp"

namespace morvex_engine::number_theory {
namespace {

constexpr uint64_t default_seed = 1, default_budget = 500'000;
constexpr uint64_t least_fermat_rounds = 64, most_fermat_rounds = 50'000;

// Once this holds, a rest without prime factors below `divisor` is 1 or a prime. The square of a
// word fits 128 bits, so a number of three or more limbs is never exceeded.
bool square_exceeds(uint64_t divisor, const LimbVector& n) {
  using Wide = unsigned __int128;
  return n.size() <= 2 && Wide{divisor} * divisor > (n.size() == 2 ? Wide{n[1]} << 64 : 0) + n[0];
}

// A divisor that goes is prime, because all smaller primes are out by then.
void trial_division(Integer& cofactor, const FactorOptions& options, std::vector<FactorComponent>& components,
                    StepMeter meter) {
  if (!pay(meter, price::pass(length(cofactor)))) return;
  const auto [odd, twos] = odd_part(cofactor);
  if (twos > 0) components.push_back({certificate::SmallPrime(), 2, static_cast<uint32_t>(twos)});
  LimbVector rest = to_limbs(odd);
  // With 1001, 7 leaves 143 and 11 leaves 13; at 13 the square 169 exceeds the rest and the loop
  // stops. That 13 isn't recorded here but goes on to the primality test. Divisors rise, so the
  // components are already in the ascending order that `push_or_merge` searches by.
  for (uint64_t divisor = 3; divisor <= options.trial_limit && !square_exceeds(divisor, rest); divisor += 2) {
    if (const uint32_t times = divide_out(rest, LimbDivisor(divisor), meter)) {
      components.push_back({certificate::TrialDivision{options.trial_limit}, divisor, times});
    }
    // When the steps run out, `divisor` may still be in the rest, and a later composite divisor
    // could then pass for a prime. The other test keeps `divisor += 2` from wrapping round to 1
    // when the limit is the largest word.
    if (meter.gone() || divisor == UINT64_MAX) break;
  }
  cofactor = from_limbs(std::move(rest));
}

// The methods that the options allow, and the count of their attempts.
class NativeFactorProducer {
 public:
  NativeFactorProducer(const FactorOptions& options, StepMeter meter)
      : options_(options),
        multiplier_(options.b1),
        meter_(meter),
        attempts_left_(options.budget.value_or(default_budget)) {}

  bool exhausted() const { return attempts_left_ == 0; }

  // A cofactor that was taken up gets all methods, also when the attempts end on the way.
  std::optional<Integer> split(const Integer& n) {
    // `rounds` is read before any attempt is counted, so all methods tried on this cofactor share
    // one bound, while `attempts_left_` runs on from cofactor to cofactor.
    const uint64_t seed = options_.seed.value_or(default_seed), rounds = attempts_left_;
    std::optional<Integer> factor;
    // Each method that runs costs one attempt, and none runs after a factor is found. The count
    // stops at 0 instead of wrapping: with 2 attempts left and four methods allowed, the last two
    // still run.
    const auto attempt = [&](bool allowed) {
      if (!allowed || factor) return false;
      if (!exhausted()) --attempts_left_;
      return true;
    };
    if (attempt(options_.rho)) factor = pollard_rho(n, seed, 1, rounds, meter_);
    if (attempt(options_.p_minus_1)) factor = pollard_p1(n, seed + 7, multiplier_, meter_);
    if (attempt(options_.ecm)) factor = ecm_stage_one(n, seed + 11, multiplier_, options_.curves, meter_);
    if (attempt(options_.qs)) {
      // Fermat gets an eighth of the rounds within the two limits, and Dixon the rest. 500,000
      // rounds divide into 50,000 and 450,000; with 40 rounds Fermat takes all and Dixon gets 0.
      // The outer `min` keeps the subtraction below from wrapping.
      const uint64_t fermat_rounds = std::min(rounds, std::clamp(rounds / 8, least_fermat_rounds, most_fermat_rounds));
      factor = fermat_split(n, fermat_rounds, meter_);
      if (!factor) factor = dixon_split(n, seed + 17, rounds - fermat_rounds, meter_);
    }
    return factor;
  }

 private:
  const FactorOptions& options_;
  StageOneMultiplier multiplier_;
  StepMeter meter_;
  uint64_t attempts_left_;
};

// Gives nothing both for a composite and for an undecided number. The pipeline tries to split
// either, and tells them apart by the verdict if that fails.
std::optional<FactorStatus> factor_status_from_primality(const PrimalityOutcome& outcome) {
  if (const auto* proof = std::get_if<PrimeCertificate>(&outcome.value)) return *proof;
  if (const auto* probable = std::get_if<ProbablePrime>(&outcome.value)) return *probable;
  return std::nullopt;
}

// A prime that is already listed keeps its first status, and only its count goes up: 101² split
// into 101 and 101 ends as one component of multiplicity 2.
void push_or_merge(std::vector<FactorComponent>& components, Integer prime, FactorStatus status) {
  const auto place = std::ranges::lower_bound(components, prime, std::less(), &FactorComponent::prime);
  if (place != components.end() && place->prime == prime)
    ++place->multiplicity;
  else
    components.insert(place, {std::move(status), std::move(prime), 1});
}

// Adds the factors of a number above 1 to those that were found.
void run_composite_pipeline(Integer n, const FactorOptions& options, Factorization& found, StepMeter meter) {
  NativeFactorProducer producer(options, meter);
  std::vector<Integer> stack;
  stack.push_back(std::move(n));
  // Each cofactor leaves the stack as a prime, as two smaller factors or as part of the residual,
  // so the product of stack, components and residual stays the same. Primes are still recognised
  // after the attempts have run out.
  while (!stack.empty()) {
    Integer cofactor = std::move(stack.back());
    stack.pop_back();
    const PrimalityOutcome outcome = primality_test(cofactor, {}, meter);
    if (auto status = factor_status_from_primality(outcome)) {
      push_or_merge(found.components, std::move(cofactor), *std::move(status));
      continue;
    }
    // Read before `split`, which may use up the last attempts. A cofactor that had its full turn
    // and resisted doesn't by itself count as a spent budget.
    const bool taken_up = !producer.exhausted();
    auto factor = taken_up ? producer.split(cofactor) : std::nullopt;
    if (factor && pay(meter, 2 * price::quotient(length(cofactor), length(*factor)))) {
      Integer other = quotient(cofactor, *factor);
      stack.push_back(*std::move(factor));
      // The quotient goes on top, so it is worked on before the factor that was found.
      stack.push_back(std::move(other));
      continue;
    }
    found.residual = Integer::mul(found.residual, cofactor);
    if (!taken_up || meter.gone()) found.budget_exhausted = true;
    // Undecided sticks: one such cofactor makes the whole residual undecided, whatever comes
    // before or after it.
    if (found.residual_kind != ResidualKind::Undecided) {
      const bool composite = outcome.verdict() == PrimalityVerdict::Composite;
      found.residual_kind = composite ? ResidualKind::Composite : ResidualKind::Undecided;
    }
  }
}

}  // namespace

Result<Factorization> factor_integer(const Integer& n, const FactorOptions& options, StepMeter meter) {
  if (n.is_zero()) {
    return Diagnostic(DiagnosticCode::DomainError)
        .detail("domain", "number_theory")
        .detail("operation", "factor_integer")
        .detail("reason", "zero_has_no_finite_prime_factorization");
  }
  // Checked before the number is looked at, so a bound too large to sieve is refused even for n =
  // 1.
  if (options.p_minus_1 || options.ecm) TRY(check_sieve_bound(options.b1, "factor_integer"));

  Factorization found{.unit = n.is_negative() ? -1 : 1};
  Integer cofactor = Integer::abs(n);
  // This stands before the length check, so 1 and −1 are answered in full even when `max_bits` is
  // 0.
  if (cofactor.is_one()) return found;
  if (cofactor.bits() > options.max_bits) {
    found.residual = std::move(cofactor);
    found.too_large = true;
    found.residual_kind = ResidualKind::Composite;
    return found;
  }
  // For −1001 with a trial limit of 10, the unit is −1, trial division takes out 7, and 143 is
  // left for the pipeline. Without trial division the pipeline gets the whole magnitude, even
  // factors included.
  if (options.trial) trial_division(cofactor, options, found.components, meter);
  if (!cofactor.is_one()) run_composite_pipeline(std::move(cofactor), options, found, meter);
  return found;
}

}  // namespace morvex_engine::number_theory
