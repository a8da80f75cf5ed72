#include "morvex-engine/src/domains/number_theory/reconstruction.hpp"

#include "morvex-engine/src/domains/number_theory/euclid.hpp"
#include "morvex-engine/src/domains/number_theory/integers.hpp"
#include "morvex-engine/src/domains/number_theory/roots.hpp"

namespace morvex_engine::number_theory {

// Each remainder of the modulus and the residue, over its factor, is a candidate; the remainders fall and the factors
// grow. Where the two have a common divisor, the modulus has it too, and the reduced fraction has another residue.
ReconstructionOutcome rational_reconstruction(const Integer& residue, const Modulus& modulus,
                                              const Integer* numerator_bound, const Integer* denominator_bound) {
  const Integer balanced = numerator_bound && denominator_bound ? Integer() : isqrt(quotient(modulus.value(), 2));
  const Integer& max_numerator = numerator_bound ? *numerator_bound : balanced;
  const Integer& max_denominator = denominator_bound ? *denominator_bound : balanced;
  if (max_numerator.is_negative() || !max_denominator.is_positive()) {
    return std::unexpected(ReconstructionFailure::InvalidBounds);
  }
  for (RemainderSequence sequence(modulus.value().clone(), modulus.reduce(residue));; sequence.advance()) {
    const auto& [rest, factor] = sequence.current();
    Integer denominator = Integer::abs(factor);
    if (denominator > max_denominator) break;
    if (rest <= max_numerator && Integer::gcd(rest, denominator).is_one()) {
      return Rational::coprime(factor.is_negative() ? Integer::neg(rest) : rest.clone(), std::move(denominator));
    }
    if (sequence.ended()) break;
  }
  return std::unexpected(ReconstructionFailure::NoCandidate);
}

}  // namespace morvex_engine::number_theory
