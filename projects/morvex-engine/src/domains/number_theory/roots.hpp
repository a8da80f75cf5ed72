// Integer square roots and perfect powers.
#pragma once

#include <cstdint>
#include <optional>

#include "morvex-engine/src/domains/number_theory/names.hpp"
#include "morvex-engine/src/step_meter.hpp"

namespace morvex_engine::number_theory {

Integer isqrt(const Integer& n);  // rounded down; 0 for a negative number
std::optional<Integer> isqrt_if_exact(const Integer& n);

struct PerfectPower {
  Integer base;
  uint32_t exponent = 0;
  bool operator==(const PerfectPower&) const = default;
};

// n as a power with the largest exponent, which is at least 2. Nothing for 0 and ±1, and when the steps are gone.
std::optional<PerfectPower> perfect_power_decomposition(const Integer& n, StepMeter meter = {});

}  // namespace morvex_engine::number_theory
