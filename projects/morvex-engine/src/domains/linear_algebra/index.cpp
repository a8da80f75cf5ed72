/*
 * Tests ranges and single positions against the size of a matrix, and reports what doesn't fit as
 * InvalidIndex with the numbers that were compared.
 */
#include "morvex-engine/src/domains/linear_algebra/index.hpp"

namespace morvex_engine::linear_algebra {

Result<Range> AxisRange::resolve(uint64_t length) const {
  const Range meant = range.value_or(Range{0, length});
  // On an axis of length 3, the empty range 3 to 3 passes, while 2 to 4 and 2 to 1 are refused.
  if (meant.start <= meant.end && meant.end <= length) return meant;
  return Diagnostic(DiagnosticCode::InvalidIndex)
      .detail("start", std::to_string(meant.start))
      .detail("end", std::to_string(meant.end))
      .detail("len", std::to_string(length));
}

Result<void> IndexSpec::check_scalar(uint64_t rows, uint64_t cols, uint64_t row, uint64_t col) {
  if (row < rows && col < cols) return {};
  return Diagnostic(DiagnosticCode::InvalidIndex)
      .detail("row", std::to_string(row))
      .detail("col", std::to_string(col))
      .detail("rows", std::to_string(rows))
      .detail("cols", std::to_string(cols));
}

}  // namespace morvex_engine::linear_algebra
