// SolveRequest: a question to the equation solver, one equation in one unknown or a system.
#pragma once

#include <variant>
#include <vector>

#include "morvex-engine/src/names.hpp"

namespace morvex_engine::solve {

struct UnivariateEquation {
  TermId equation;
  SymbolId unknown;
  bool operator==(const UnivariateEquation&) const = default;
};

struct LinearEquations {  // the provider refuses an empty list
  std::vector<TermId> equations;
  std::vector<SymbolId> unknowns;
  bool operator==(const LinearEquations&) const = default;
};

struct SolveRequest {
  std::variant<UnivariateEquation, LinearEquations> value;
  bool operator==(const SolveRequest&) const = default;
};

}  // namespace morvex_engine::solve
