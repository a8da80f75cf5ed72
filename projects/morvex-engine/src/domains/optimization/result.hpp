// The optimisation provider. The domain is a contract only: requests and outcomes have their forms, and every request
// is refused.
#pragma once

#include <cstdint>
#include <variant>

#include "morvex-engine/src/domains/optimization/request.hpp"
#include "morvex-engine/src/names.hpp"

namespace morvex_engine {
enum class ResultStatus : uint8_t;
}

namespace morvex_engine::optimization {

struct OptimizationResult {
  struct Answer {
    uint8_t outcome;      // 0 to 6
    ResultStatus status;  // of its record
    bool operator==(const Answer&) const = default;
  };
  struct Failed {  // outcome 7
    Diagnostic diagnostic;
    bool operator==(const Failed&) const = default;
  };
  struct Refused {  // outcome 8
    Diagnostic diagnostic;
    bool operator==(const Refused&) const = default;
  };

  std::variant<Answer, Failed, Refused> value;

  const Diagnostic* diagnostic() const;  // null for an answer
  bool operator==(const OptimizationResult&) const = default;
};

OptimizationResult execute_optimization(const OptimizationRequest& request);

}  // namespace morvex_engine::optimization
