/*
 * Checks the matrix heads in both modes of one session, and then how an answer of none shows in
 * the coverage of a stored result.
 */
#include "morvex-engine/src/execution/execution_host/matrix_heads.hpp"

#include <gtest/gtest.h>

#include "../../support/script.hpp"

namespace morvex_engine {
namespace {

// With the shapes of lists, and in the matrix-surface mode with those of matrices.
TEST(MatrixHeads, answer_when_their_operands_are_lists_of_numbers) {
  // A row without a third text expects the same answer in both modes. Dot of a column and a row
  // shows the difference: as lists it is the 2 by 2 product, in the matrix-surface mode the scalar
  // 1*3 + 2*4 = 11. Column-major reshaping reads down the columns, so {{1, 2}, {3, 4}} becomes {1,
  // 3, 2, 4}.
  const struct {
    const char *text, *lists, *matrices = lists;
  } rows[] = {
      {"Inverse[{{2}}]", "{{1/2}}", "1/2"},
      {"Eigenvalues[{{2, 0}, {0, 3}}]", "{3, 2}", "{{3}, {2}}"},
      {"Dot[{1, 2}, {3, 4}]", "11"},
      {"Dot[{{1}, {2}}, {{3, 4}}]", "{{3, 4}, {6, 8}}", "11"},
      {"TensorProduct[{1, 2}, {3, 4}]", "{{3, 4}, {6, 8}}"},
      {"TensorProduct[{{1, 2}}, {3, 4}]", "TensorProduct[{{1, 2}}, {3, 4}]"},
      {"NullSpace[{{1, 0}, {0, 1}}]", "{}", "{{}, {}}"},
      {"LinearSolve[{{1, 1}}, {{2}}]", "LinearSolve[Infinite, 1]"},
      {"Norm[5]", "Norm[5]", "5"},
      {"Norm[{3, x}]", "Norm[{3, x}]"},
      {"Norm[{}]", "Norm[{}]"},
      {"Norm[{3, 4}, 1]", "Norm[{3, 4}, 1]"},
      {"Norm[]", "Norm[]"},
      // as questions are shown that had no answer
      {"ReshapeColumnMajor[{{1, 2}, {3, 4}}, 1, 4]", "ReshapeColumnMajor[{{1, 2}, {3, 4}}, 1, 4]", "{1, 3, 2, 4}"},
      {"ReshapeRowMajor[{{1, 2}, {3, 4}}, 1, -4]", "ReshapeRowMajor[{{1, 2}, {3, 4}}, 1, -4]"},
      {"IsLowerTriangular[{{1, 0}, {3, 4}}]", "IsLowerTriangular[{{1, 0}, {3, 4}}]", "1"},
  };
  for (const auto& [text, lists, matrices] : rows) {
    Script script;
    EXPECT_EQ(script.run(text), lists);
    // Switched only after the list answer has been checked; the same text must then be worked out
    // anew.
    script.session.matrix_surface_mode = true;
    EXPECT_EQ(script.run(text), matrices);
  }
}

TEST(MatrixHeads, an_answer_that_is_none_marks_the_result) {
  Script script;
  const auto coverage = [&](const char* text) {
    return script.session.results.get(execute_ir_request(script.session, script.read(text)).value())->coverage;
  };
  EXPECT_EQ(coverage("{Inverse[{{1, 2}, {3, 4}}]}"), ResultCoverage::Full);
  // The second row is twice the first, so the determinant 1*4 - 2*2 is 0 and there is no inverse.
  // All three requests share one session, or the last line couldn't show that the mark is gone.
  EXPECT_EQ(coverage("{Inverse[{{1, 2}, {2, 4}}]}"), ResultCoverage::Partial);
  EXPECT_EQ(coverage("{Inverse[{{1, 2}, {3, 4}}]}"), ResultCoverage::Full);  // the next request begins without doubt
}

}  // namespace
}  // namespace morvex_engine
