// Samples a curve: the values of a term at evenly spaced values of one variable.
#pragma once

#include <atomic>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <string_view>
#include <vector>

#include "morvex-engine/src/names.hpp"

namespace morvex_engine {

class Session;

namespace plot {

struct SampleOptions {
  uint32_t samples = 128;  // 2 to 1,000,000
  bool detect_discontinuities = true;
  double jump_tolerance = 32;                            // relative to the two values
  std::shared_ptr<const std::atomic<bool>> cancel = {};  // may be absent; another thread may set it
};

struct SamplePoint {
  double x;
  double y;                // NaN unless valid
  bool valid;              // the term has a finite real value there
  bool undecided = false;  // not valid, but it may have one: the sample was refused, or can't be computed
};

struct SampledCurve {
  std::vector<SamplePoint> points;  // by rising x
  std::vector<size_t> breaks;       // the points before which a line should end: invalid ones, and jumps
};

// The term is compiled once. All samples together have the steps of one request; inside a request they share
// that one's. The sample that spends the last of them ends the call, and so does exhausted memory, which is thrown.
// Whatever else goes wrong at a sample only makes it invalid and undecided.
//
// Results, terms and the variable's name stay in the session. A value that it has for the variable doesn't matter.
Result<SampledCurve> sample_1d(Session& session, TermId term, std::string_view variable, const SampleOptions& options,
                               double start, double end);

// Whether a curve can't be continuous between two neighbouring values: a step that is large against both, or a change
// of sign beyond 4.
bool is_discontinuity_jump(double previous, double current, double tolerance);

}  // namespace plot
}  // namespace morvex_engine
