// Rational reconstruction: the small fraction that has a given residue.
#pragma once

#include <cstdint>
#include <expected>

#include "morvex-engine/src/domains/number_theory/names.hpp"
#include "morvex-numeric/src/value/rational.hpp"

namespace morvex_engine::number_theory {

using morvex_numeric::Rational;

enum class ReconstructionFailure : uint8_t { InvalidBounds, NoCandidate };
using ReconstructionOutcome = std::expected<Rational, ReconstructionFailure>;

// A fraction n/d in lowest terms with n ≡ residue·d, |n| <= N and d <= D. A bound that isn't given is √(M/2), for the
// modulus M. `NoCandidate` proves that there is no such fraction only when 2·N·D < M.
ReconstructionOutcome rational_reconstruction(const Integer& residue, const Modulus& modulus,
                                              const Integer* numerator_bound = nullptr,
                                              const Integer* denominator_bound = nullptr);

}  // namespace morvex_engine::number_theory
