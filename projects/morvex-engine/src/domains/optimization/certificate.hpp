// BoundCertificate: between which bounds an optimum lies. One with a NaN in it equals nothing, not even itself.
#pragma once

#include <cstdint>
#include <optional>
#include <string>

namespace morvex_engine::optimization {

struct BoundCertificate {
  std::optional<double> lower_bound, upper_bound, gap;
  std::optional<uint64_t> witness;
  std::string summary;
  std::optional<uint8_t> optimality;
  uint8_t kind = 0;
  bool operator==(const BoundCertificate&) const = default;
};

}  // namespace morvex_engine::optimization
