// The method of elliptic curves, stage one: finds a prime factor p when no prime power above b1 divides the order of
// one of the curves modulo p.
#pragma once

#include <cstdint>
#include <optional>

#include "morvex-engine/src/domains/number_theory/factor/multiplier.hpp"

namespace morvex_engine::number_theory {

// A proper factor of a positive n. Nothing for an even one, and when the curves or the steps are gone.
std::optional<Integer> ecm_stage_one(const Integer& n, uint64_t seed, const StageOneMultiplier& b1, uint32_t curves,
                                     StepMeter meter = {});

}  // namespace morvex_engine::number_theory
