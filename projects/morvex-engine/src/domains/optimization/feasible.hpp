// FeasibleSet: the constraints of an optimisation problem.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

namespace morvex_engine::optimization {

struct Constraint {
  std::optional<std::string> name;
  double bound = 0;
  uint32_t expression = 0;
  uint8_t relation = 0;
  // A NaN as `bound` makes a constraint unequal even to itself.
  bool operator==(const Constraint&) const = default;
};

struct FeasibleSet {
  std::vector<Constraint> constraints;
  uint32_t domain = 0;
  uint8_t closure = 0;
  // The constraints are compared in their order, so the same ones listed differently make unequal
  // sets.
  bool operator==(const FeasibleSet&) const = default;
};

}  // namespace morvex_engine::optimization
