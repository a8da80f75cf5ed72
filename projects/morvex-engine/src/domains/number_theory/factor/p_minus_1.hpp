// Pollard's p − 1: finds a prime factor p when no prime power above b1 divides p − 1.
#pragma once

#include <cstdint>
#include <optional>

#include "morvex-engine/src/domains/number_theory/factor/multiplier.hpp"

namespace morvex_engine::number_theory {

// A proper factor of a positive n. Nothing for an even one, and when the steps are gone.
std::optional<Integer> pollard_p1(const Integer& n, uint64_t seed, const StageOneMultiplier& b1, StepMeter meter = {});

}  // namespace morvex_engine::number_theory
