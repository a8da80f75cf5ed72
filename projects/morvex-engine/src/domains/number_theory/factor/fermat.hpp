// Fermat's method: finds factors close to √n, as n = x² − y².
#pragma once

#include <cstdint>
#include <optional>

#include "morvex-engine/src/domains/number_theory/names.hpp"
#include "morvex-engine/src/step_meter.hpp"

namespace morvex_engine::number_theory {

// A proper factor of a positive n. Nothing when the rounds or the steps are gone.
std::optional<Integer> fermat_split(const Integer& n, uint64_t iterations, StepMeter meter = {});

}  // namespace morvex_engine::number_theory
