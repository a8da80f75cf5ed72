// OptimizationFrontier: where a search stopped, so that it can go on. One with a NaN in it equals nothing.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "morvex-engine/src/domains/optimization/certificate.hpp"

namespace morvex_engine::optimization {

struct OptimizationFrontier {
  std::optional<uint64_t> seed;
  std::optional<double> incumbent, lower_bound, upper_bound;
  std::string summary;
  std::vector<BoundCertificate> certificates;
  std::optional<std::vector<uint8_t>> resume_token;
  std::string_view algorithm;  // a static text
  uint64_t iterations = 0;
  uint32_t problem = 0;
  bool operator==(const OptimizationFrontier&) const = default;
};

}  // namespace morvex_engine::optimization
