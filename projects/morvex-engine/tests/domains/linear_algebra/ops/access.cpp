/*
 * Checks the ways of reading a matrix: transposing, testing its structure, cutting out parts and
 * flattening. Results are compared as text, so kind, shape and entries are checked together. Most
 * inputs are held column by column, which exposes code that takes the storage order for the row
 * order.
 */
#include "morvex-engine/src/domains/linear_algebra/ops/access.hpp"

#include <gtest/gtest.h>

#include "morvex-engine/tests/domains/linear_algebra/matrices.hpp"

namespace morvex_engine::linear_algebra {
namespace {

TEST(Access, ConjugateTranspose) {
  EXPECT_EQ(show(conjugate_transpose(matrix("complex 1,2 3,-4"))), "complex 1,-2; 3,4");
  // Rationals have no imaginary part to negate, so both transposes agree.
  EXPECT_EQ(conjugate_transpose(matrix("rationals 1 2")), transpose(matrix("rationals 1 2")));
}

TEST(Access, TestsOfStructure) {
  // An empty 0x3 matrix is diagonal but not symmetric, as it isn't square. Symmetry compares
  // without conjugating, so 0,1 opposite 0,-1 fails. -0.0 counts as zero, and NaN off the diagonal
  // equals nothing, not even its mirror image.
  const struct {
    const char* matrix;
    std::string_view want;  // diagonal, lower, upper, symmetric
  } cases[] = {
      {"integers 0x3", "DLU "},
      {"integers 0x0", "DLUS"},
      {"integers 1 0 0; 0 5 0", "DLU "},
      {"integers 1 0 0; 0 5 7", "  U "},
      {"integers 1 0; 2 3", " L  "},
      {"rationals 1 1/2; 1/2 3", "   S"},
      {"complex 1,0 0,1; 0,-1 1,0", "    "},
      {"complex 1,0 0,1; 0,1 1,0", "   S"},
      {"machine 1.0 -0.0; 0.0 1.0", "DLUS"},
      {"machine 1.0 NaN; NaN 1.0", "    "},
      {"machine NaN 2.0; 2.0 1.0", "   S"},  // the diagonal isn't looked at
  };
  for (const auto& [text, want] : cases) {
    const MatrixValue tested = view(text);
    const std::string got{is_diagonal(tested) ? 'D' : ' ', is_lower_triangular(tested) ? 'L' : ' ',
                          is_upper_triangular(tested) ? 'U' : ' ', is_symmetric(tested) ? 'S' : ' '};
    EXPECT_EQ(got, want) << text;
  }
  EXPECT_EQ(show(flag_matrix(true)) + show(flag_matrix(false)), "integers 1integers 0");
}

TEST(Access, Parts) {
  const MatrixValue tall = view("integers 1 2; 3 4; 5 6");
  // Empty braces leave an axis whole. Ranges exclude their end: {1, 2} picks column 1 and {1, 1}
  // picks nothing.
  const auto slice = [&](AxisRange rows, AxisRange cols) {
    return show(slice_matrix(tall, IndexSpec::Slice{rows, cols}));
  };
  // With both ranges bad, the rows are reported. The largest row number must not wrap around into
  // a valid position. Flattening follows the rows of the transposed matrix, 1 3 5 and then 2 4 6,
  // whatever the storage. A double is refused as a rational even where, like 0.5, it has an exact
  // value.
  const std::pair<std::string, const char*> cases[] = {
      {slice({}, {Range{1, 2}}), "integers 2; 4; 6"},
      {slice({Range{1, 3}}, {}), "integers 3 4; 5 6"},
      {slice({Range{1, 1}}, {}), "integers 0x2"},
      {slice({Range{0, 4}}, {Range{3, 2}}), "! MORVEX_INVALID_INDEX details={end=4, len=3, start=0}"},
      {show(slice_matrix(tall, IndexSpec::Scalar{2, 0})), "integers 5"},
      {show(index_scalar(matrix("machine 0.5 1.0"), 0, 1)), "machine 1.0"},
      {show(index_scalar(tall, 3, 0)), "! MORVEX_INVALID_INDEX details={col=0, cols=2, row=3, rows=3}"},
      {show(index_scalar(tall, UINT64_MAX, 0)),
       "! MORVEX_INVALID_INDEX details={col=0, cols=2, row=18446744073709551615, rows=3}"},
      {show(flatten_row_major(transpose(tall))), "integers 1 3 5 2 4 6"},
      {show(flatten_row_major(matrix("complex 3x0"))), "complex 1x0"},
      {show(num_elements_scalar(tall)), "integers 6"},
      {show(num_elements_scalar(matrix("machine 3x0"))), "integers 0"},
      {show(rational_entry(Integer(7))), "7"},
      {show(rational_entry(0.5)), "! MORVEX_TYPE_MISMATCH details={reason=expected_exact_rational_entry}"},
  };
  for (const auto& [got, want] : cases) EXPECT_EQ(got, want);
}

}  // namespace
}  // namespace morvex_engine::linear_algebra
