// K = lcm(1, …, b1), the multiplier of stage one in p − 1 and on the curves. It can be long, so it is made when it is
// first needed, and serves a whole factorisation.
#pragma once

#include <cstdint>
#include <optional>

#include "morvex-engine/src/domains/number_theory/names.hpp"
#include "morvex-engine/src/step_meter.hpp"

namespace morvex_engine::number_theory {

class StageOneMultiplier {
 public:
  StageOneMultiplier(uint32_t b1) : b1_(b1) {}

  // K, for work that costs so many steps for each of its bits. That work is paid for first: null, and nothing is made,
  // when the steps are gone. Relies on b1 <= max_sieve_bound.
  const Integer* paid_for(double steps_per_bit, StepMeter meter) const;

 private:
  uint32_t b1_;
  mutable std::optional<Integer> value_;
};

}  // namespace morvex_engine::number_theory
