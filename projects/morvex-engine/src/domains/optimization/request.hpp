// OptimizationRequest: one of four things to do with a problem. All of them are refused.
#pragma once

#include <string_view>
#include <variant>

#include "morvex-engine/src/domains/optimization/frontier.hpp"
#include "morvex-engine/src/domains/optimization/problem.hpp"

namespace morvex_engine::optimization {

// Each kind carries its name as a static `operation`, which `execute_optimization` reads through
// one generic visitor. A new kind needs the same member with the same type, or the visit doesn't
// compile.
struct OptimizationRequest {
  struct ValidateProblem {
    static constexpr std::string_view operation = "validate_problem";
    OptimizationProblem problem;
  };
  struct SolveProblem {
    static constexpr std::string_view operation = "solve";
    OptimizationProblem problem;
  };
  struct VerifyCertificate {
    static constexpr std::string_view operation = "verify_certificate";
    OptimizationProblem problem;
  };
  struct Resume {
    static constexpr std::string_view operation = "resume";
    OptimizationProblem problem;
    // The frontier refers to its problem only by a number, so the problem itself travels beside
    // it.
    OptimizationFrontier frontier;
  };

  std::variant<ValidateProblem, SolveProblem, VerifyCertificate, Resume> value;
};

}  // namespace morvex_engine::optimization
