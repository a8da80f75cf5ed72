// Dixon's method of random squares, over a base of primes up to 400.
#pragma once

#include <cstdint>
#include <optional>

#include "morvex-engine/src/domains/number_theory/names.hpp"
#include "morvex-engine/src/step_meter.hpp"

namespace morvex_engine::number_theory {

// A proper factor of a positive n. Nothing when `budget` candidates were tried, when many relations gave none, and
// when the steps are gone.
std::optional<Integer> dixon_split(const Integer& n, uint64_t seed, uint64_t budget, StepMeter meter = {});

}  // namespace morvex_engine::number_theory
