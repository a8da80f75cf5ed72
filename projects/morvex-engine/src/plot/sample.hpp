// How a curve is sampled.
#pragma once

#include <atomic>
#include <cstdint>
#include <memory>

namespace morvex_engine::plot {

struct SampleOptions {
  uint32_t samples = 128;  // 2 to 1,000,000
  bool detect_discontinuities = true;
  double jump_tolerance = 32;                       // relative to the two values
  std::shared_ptr<const std::atomic<bool>> cancel;  // may be absent; another thread may set it
};

}  // namespace morvex_engine::plot
