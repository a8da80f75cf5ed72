// The one elimination below ranks, determinants, reduced forms, solutions and inverses, and the choice of its kernel.
#pragma once

#include <optional>
#include <vector>

#include "morvex-engine/src/domains/linear_algebra/value.hpp"
#include "morvex-engine/src/step_meter.hpp"

namespace morvex_engine::linear_algebra {

struct EchelonQuestion {
  enum class Kind : uint8_t { Rank, Determinant, ReducedForm, Solutions } kind;
  uint64_t right_sides = 0;  // for solutions: so many last columns get no pivot
};

struct Echelon {
  std::vector<uint64_t> pivot_cols;  // incomplete when a determinant is 0
  Rational determinant = {};
  bool consistent = true;              // no row without a pivot has a right side
  std::vector<Rational> reduced = {};  // the rows with a pivot; for solutions only their right sides
};

// A matrix that would need more memory than the managed heap has is refused as a full heap refuses.
Result<Echelon> echelon(const StridedView<Rational>& rows, EchelonQuestion question, StepMeter meter);
// By FractionRows alone. Nothing: it gave up, or the budget is gone.
std::optional<Echelon> echelon_on_fractions(const StridedView<Rational>& rows, EchelonQuestion question,
                                            uint64_t allowed_limbs_per_entry, StepMeter meter = {});

}  // namespace morvex_engine::linear_algebra
