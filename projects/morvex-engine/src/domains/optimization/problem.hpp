// OptimizationProblem: what is to be made smallest or largest, and within what. Nothing reads its fields yet.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "morvex-engine/src/domains/optimization/feasible.hpp"

namespace morvex_engine::optimization {

enum class Sense : uint8_t { Minimize, Maximize };

struct Settings {
  Sense sense = Sense::Minimize;
  double tolerance = 0;
  // As the tolerance is compared as a plain double, a NaN there makes settings unequal to
  // themselves, and with them the whole problem.
  bool operator==(const Settings&) const = default;
};

// The default is the single point 0, not an unbounded range. Nothing here keeps `lower` at or
// below `upper`.
struct Bounds {
  double lower = 0, upper = 0;
  bool operator==(const Bounds&) const = default;
};

struct Variable {
  std::optional<std::string> name;
  Bounds bounds;
  double start = 0;
  uint32_t id = 0;
  uint8_t integrality = 0;
  bool operator==(const Variable&) const = default;
};

struct Objective {
  uint64_t expression = 0;
  double weight = 0;
  bool operator==(const Objective&) const = default;
};

struct OptimizationProblem {
  Settings settings;
  std::vector<Variable> variables;
  FeasibleSet feasible_set;
  std::vector<Objective> objectives;
  std::string name;
  uint64_t fingerprint = 0, iteration_limit = 0, seed = 0;
  uint32_t id = 0, assumptions = 0, precision = 0;
  uint8_t problem_class = 0;
  // Name, id and fingerprint count as much as the content does, and the order of variables and
  // objectives matters. Two problems that differ only in `seed` are unequal.
  bool operator==(const OptimizationProblem&) const = default;
};

}  // namespace morvex_engine::optimization
