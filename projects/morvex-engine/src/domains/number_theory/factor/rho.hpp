// Pollard's rho: finds a prime factor p in about √p rounds of v → v² + c.
#pragma once

#include <cstdint>
#include <optional>

#include "morvex-engine/src/domains/number_theory/names.hpp"
#include "morvex-engine/src/step_meter.hpp"

namespace morvex_engine::number_theory {

// A proper factor of a positive n, but 2 for every even one. Nothing when all factors show in the same round, and when
// the rounds or the steps are gone.
std::optional<Integer> pollard_rho(const Integer& n, uint64_t seed, int64_t c, uint64_t max_iterations,
                                   StepMeter meter = {});

}  // namespace morvex_engine::number_theory
