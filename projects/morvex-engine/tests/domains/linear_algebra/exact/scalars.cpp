/*
 * Checks the exact trace and the exact Euclidean norm with one table, whose rows name the function
 * to call, the matrix and the expected text. An error is turned into text as well, so results and
 * refusals share a single comparison.
 */
#include "morvex-engine/src/domains/linear_algebra/exact/scalars.hpp"

#include <gtest/gtest.h>

#include "morvex-engine/tests/domains/linear_algebra/matrices.hpp"

namespace morvex_engine::linear_algebra {
namespace {

// The trace takes matrices that aren't square and adds what lies on the diagonal: 1 + 5 = 6 for
// the 2x3 case. The norm wants a single row or column and a sum of squares with a rational root:
// 9/25 + 16/25 = 1 passes, 1 + 1 = 2 is refused. Machine matrices are refused even when empty,
// while an empty complex matrix has the trace 0.
TEST(ExactScalars, TraceAndNorm) {
  const auto refused = [](const char* code, std::string details) {
    return std::string("! MORVEX_") + code + " details={reason=" + details + "}";
  };
  const struct {
    Result<ExactScalarResult> (*operation)(const MatrixValue&, StepMeter);
    const char* matrix;
    std::string want;
  } cases[] = {
      {trace_exact, "integers 1 2 3; 4 5 6", "6"},
      {trace_exact, "rationals 1/2 7; 7 1/3", "5/6"},
      {trace_exact, "integers 1 2 3", "1"},
      {trace_exact, "complex 0x3", "0"},
      {trace_exact, "complex 1,0", refused("UNSUPPORTED_OPERATION", "trace_entry_complex_pending")},
      {trace_exact, "machine 0x0", refused("TYPE_MISMATCH", "trace_exact_rejects_machine")},

      {norm2_exact, "integers 3 4", "5"},
      {norm2_exact, "integers 3; 4", "5"},
      {norm2_exact, "rationals 3/5 4/5", "1"},
      {norm2_exact, "rationals -1/3", "1/3"},
      {norm2_exact, "integers 1 1", refused("UNSUPPORTED_OPERATION", "norm2_non_perfect_square")},
      {norm2_exact, "integers 1 2 3; 4 5 6", refused("SHAPE_MISMATCH", "norm_requires_vector, shape=2x3")},
      {norm2_exact, "complex 1x0", refused("SHAPE_MISMATCH", "norm_requires_vector, shape=1x0")},
      {norm2_exact, "complex 3,0 4,0", refused("UNSUPPORTED_OPERATION", "norm_entry_complex_pending")},
      {norm2_exact, "machine 0x0", refused("TYPE_MISMATCH", "norm2_exact_rejects_machine")},
  };
  for (const auto& [operation, text, want] : cases) {
    const auto outcome = operation(view(text), {});
    EXPECT_EQ(outcome ? show(outcome->value) : "! " + outcome.error().to_string(), want) << text;
  }
}

}  // namespace
}  // namespace morvex_engine::linear_algebra
