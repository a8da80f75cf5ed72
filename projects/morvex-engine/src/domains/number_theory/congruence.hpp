// Linear congruences and systems of congruences. That there is no solution is an exact answer, not a failure.
#pragma once

#include <span>

#include "morvex-engine/src/domains/number_theory/result.hpp"

namespace morvex_engine::number_theory {

// x ≡ residues[i] modulo moduli[i], which need not be coprime. `Exact` with a CongruenceSolution, or `InvalidInput`
// for lists that are empty or differ in length.
NumberTheoryResult chinese_remainder(std::span<const Integer> residues, std::span<const Modulus> moduli);
CongruenceSolution chinese_remainder_pair(const Integer& r1, const Modulus& m1, const Integer& r2, const Modulus& m2);

// a·x ≡ b. Always `Exact`, with a LinearCongruenceSolution.
NumberTheoryResult solve_linear_congruence(const Integer& a, const Integer& b, const Modulus& modulus);

}  // namespace morvex_engine::number_theory
