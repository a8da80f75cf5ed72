/*
 * Tests the matrix value type: building it, reading and writing entries, growing, comparing and
 * converting, together with the range and shape helpers. Results and errors are turned into text
 * and compared with literals, where a leading "! " marks an error. Several tests use a matrix and
 * a view that prints the same but is laid out differently, because the layout may affect equality
 * but not the entries read. Others copy a matrix, change the copy and check that the source still
 * prints as before.
 */
#include "morvex-engine/src/domains/linear_algebra/value.hpp"

#include <gtest/gtest.h>

#include "morvex-engine/src/domains/linear_algebra/index.hpp"
#include "morvex-engine/tests/domains/linear_algebra/matrices.hpp"

namespace morvex_engine::linear_algebra {
namespace {

using enum ElementParentKind;

// A shape can be refused although its buffer seems to fit. 2^62 x 4 wraps to 0 in 64 bits and
// would match an empty buffer, so the product is checked for overflow. With 0 rows the product is
// 0, yet 2^63 columns fail because they exceed int64, and 10^15 columns are refused as well.
TEST(MatrixValue, ConstructorsTestTheShape) {
  // The buffer length is passed apart from the shape, so that the two can disagree.
  const auto integers = [](uint64_t rows, uint64_t cols, size_t count) {
    return show(MatrixValue::from_integers_row_major(rows, cols, std::vector<Integer>(count)));
  };
  const struct {
    std::string got, want;
  } cases[] = {
      {integers(2, 3, 6), "integers 0 0 0; 0 0 0"},
      {integers(2, 3, 5), "! MORVEX_SHAPE_MISMATCH details={expected=6, got=5, reason=buffer_len_mismatch}"},
      {integers(0, uint64_t{1} << 63, 0), "! MORVEX_SHAPE_MISMATCH details={reason=cols_i64}"},
      {integers(uint64_t{1} << 62, 4, 0), "! MORVEX_SHAPE_MISMATCH details={reason=element_count_overflow}"},
      {show(MatrixValue::zeros(Rationals, 0, 4)), "rationals 0x4"},
      {show(MatrixValue::zeros(MachineReal, 1, 2)), "machine 0.0 0.0"},
      {show(MatrixValue::zeros(Integers, 2, uint64_t{1} << 63)),
       "! MORVEX_SHAPE_MISMATCH details={reason=element_count_overflow}"},
      {show(MatrixValue::zeros(Integers, 0, uint64_t{1} << 63)), "! MORVEX_SHAPE_MISMATCH details={reason=cols_i64}"},
      {show(MatrixValue::zeros(Integers, 0, 1'000'000'000'000'000)),
       "! MORVEX_SHAPE_MISMATCH details={reason=element_count_overflow}"},
      {show(MatrixValue::identity(ComplexExact, 2)), "complex 1,0 0,0; 0,0 1,0"},
      {show(MatrixValue::identity(MachineReal, 0)), "machine 0x0"},
  };
  for (const auto& [got, want] : cases) EXPECT_EQ(got, want);
}

// Writing to a copy or a transposed view must leave the original alone. Position (2, 0) of the
// view is (0, 2) of the original, so 3 becomes 30 in the view and stays 3 in the original.
TEST(MatrixValue, EntriesAreReadAndWrittenWhereTheyBelong) {
  const MatrixValue original = matrix("integers 1 2 3; 4 5 6");
  MatrixValue copy = original, view = transpose(original);
  EXPECT_EQ(show(view), "integers 1 4; 2 5; 3 6");
  EXPECT_TRUE(copy.set_owned(1, 0, Integer(40)));
  EXPECT_TRUE(view.set_owned(2, 0, Integer(30)));
  EXPECT_EQ(show(copy), "integers 1 2 3; 40 5 6");
  EXPECT_EQ(show(view), "integers 1 4; 2 5; 30 6");
  EXPECT_EQ(show(original), "integers 1 2 3; 4 5 6");

  // Reads and writes outside the matrix give the same error, with row and column counted from
  // zero.
  const std::string outside = "! MORVEX_INVALID_INDEX details={col=0, cols=3, row=2, rows=2}";
  EXPECT_EQ("! " + copy.get(2, 0).error().to_string(), outside);
  EXPECT_EQ("! " + copy.set_owned(2, 0, Integer(1)).error().to_string(), outside);
  // A rational 1 is refused even though it equals an integer: set_owned does not convert entries
  // to the matrix's element type.
  EXPECT_EQ(copy.set_owned(0, 0, Rational(Integer(1))).error().to_string(),
            "MORVEX_TYPE_MISMATCH details={reason=entry_parent_mismatch}");
  // The refused writes must have changed nothing.
  EXPECT_EQ(show(copy), "integers 1 2 3; 40 5 6");
}

// Neither axis may shrink, even if the other grows: 2x3 to 3x2 is refused. The same size is
// allowed, and empty matrices can gain rows and columns.
TEST(MatrixValue, GrowsWithZerosAndNeverShrinks) {
  const struct {
    const char* from;
    uint64_t rows, cols;
    const char* want;
  } cases[] = {
      {"integers 1 2; 3 4", 3, 4, "integers 1 2 0 0; 3 4 0 0; 0 0 0 0"},
      {"rationals 1/2 3", 1, 3, "rationals 1/2 3 0"},
      {"machine 1.5 2.0", 2, 3, "machine 1.5 2.0 0.0; 0.0 0.0 0.0"},
      {"complex 1,2; 3,4", 3, 1, "complex 1,2; 3,4; 0,0"},
      {"integers 0x0", 2, 1, "integers 0; 0"},
      {"integers 2x0", 2, 2, "integers 0 0; 0 0"},
      {"integers 1 2; 3 4", 2, 2, "integers 1 2; 3 4"},
      {"integers 1 2 3; 4 5 6", 3, 2,
       "! MORVEX_SHAPE_MISMATCH details={cols=3→2, reason=matrix_resize_shrink_unsupported, rows=2→3}"},
      {"integers 1", 1'000'000, 1'000'000, "! MORVEX_SHAPE_MISMATCH details={reason=element_count_overflow}"},
  };
  for (const auto& [from, rows, cols, want] : cases) {
    // Runs each case on both layouts, since old entries must keep their row and column whichever
    // way they are stored.
    for (const MatrixValue& source : {matrix(from), view(from)}) {
      // resize_owned returns a new matrix, while grow below changes its own object. Both must
      // reach the same result or the same error.
      EXPECT_EQ(show(source.resize_owned(rows, cols)), want);
      MatrixValue grown = source;  // shares its entries, which must not change
      const auto outcome = grown.grow(rows, cols);
      EXPECT_EQ(outcome ? show(grown) : "! " + outcome.error().to_string(), want);
      // Compares with the input text itself, so the texts in the table must be spelled exactly as
      // show prints them.
      EXPECT_EQ(show(source), from);
      if (!outcome) continue;
      EXPECT_TRUE(grown.grow(rows + 1, cols));  // now in place
      // Equality also looks at the layout, so growing in two steps must end in the same layout as
      // resizing the source in one.
      EXPECT_EQ(grown.resize_owned(rows + 1, cols), source.resize_owned(rows + 1, cols));
    }
  }
}

TEST(MatrixValue, EqualityCountsLayoutAndNaN) {
  const MatrixValue exact = matrix("integers 1 2; 3 4"), machine = matrix("machine NaN"), zero = matrix("machine 0.0");
  EXPECT_EQ(exact, matrix("integers 1 2; 3 4"));
  EXPECT_EQ(transpose(transpose(exact)), exact);
  EXPECT_NE(view("integers 1 2; 3 4"), exact);
  EXPECT_NE(exact, matrix("rationals 1 2; 3 4"));
  EXPECT_NE(machine, machine);
  EXPECT_EQ(zero, matrix("machine -0.0"));
  EXPECT_TRUE(MatrixValue::identical(machine, machine));
  EXPECT_FALSE(MatrixValue::identical(zero, matrix("machine -0.0")));
}

TEST(MatrixValue, Conversions) {
  // Rebuilds a matrix from the row-major buffer, so entries exported in the wrong order would show
  // up. TRY hands a refusal on to the caller.
  const auto rationals = [](const MatrixValue& from) -> Result<MatrixValue> {
    return MatrixValue::from_rationals_row_major(from.rows(), from.cols(), TRY(from.to_rationals_row_major()));
  };
  EXPECT_EQ(show(rationals(view("integers 1 2; 3 4"))), "rationals 1 2; 3 4");
  EXPECT_EQ(show(rationals(view("rationals 1/2 2; 3 4"))), "rationals 1/2 2; 3 4");
  // Complex entries are refused even when the imaginary part is zero.
  const std::pair<const char*, const char*> refused[] = {
      {"machine 1.0", "! MORVEX_TYPE_MISMATCH details={reason=cannot_promote_machine_to_exact}"},
      {"complex 1,0", "! MORVEX_TYPE_MISMATCH details={reason=cannot_promote_complex_to_rationals}"}};
  for (const auto& [from, want] : refused) {
    EXPECT_EQ(show(rationals(matrix(from))), want);
    EXPECT_EQ(show(matrix(from).promote_integers_to_rationals()), want);
  }
  // The buffer must follow the rows as seen through the view, not the order of storage.
  EXPECT_EQ(view("machine 1.0 2.0; 3.0 4.0").to_f64_row_major().value(), (std::vector<double>{1, 2, 3, 4}));
  EXPECT_EQ(matrix("integers 1").to_f64_row_major().error().to_string(),
            "MORVEX_TYPE_MISMATCH details={reason=not_machine}");
}

// Ranges exclude their end, so 2 to 2 is a valid empty range in length 2, while 1 to 3 runs past
// it. A reversed range fails even inside the length. An unset range covers the whole axis.
TEST(MatrixValue, RangesAndShapes) {
  const auto resolved = [](AxisRange range, uint64_t length) {
    const auto outcome = range.resolve(length);
    return outcome ? std::to_string(outcome->start) + " to " + std::to_string(outcome->end)
                   : outcome.error().to_string();
  };
  const auto shape = [](const Result<MatrixShape>& outcome) {
    return outcome ? to_string(*outcome) : outcome.error().to_string();
  };
  // matmul needs equal inner sizes, hadamard equal shapes: 2x3 and 3x2 hold six entries each and
  // still do not match.
  const std::pair<std::string, const char*> cases[] = {
      {resolved({}, 3), "0 to 3"},
      {resolved({Range{2, 2}}, 2), "2 to 2"},
      {resolved({Range{1, 3}}, 2), "MORVEX_INVALID_INDEX details={end=3, len=2, start=1}"},
      {resolved({Range{2, 1}}, 9), "MORVEX_INVALID_INDEX details={end=1, len=9, start=2}"},
      {shape(MatrixShape::matmul({2, 3}, {3, 4})), "2x4"},
      {shape(MatrixShape::matmul({2, 3}, {2, 3})), "MORVEX_SHAPE_MISMATCH details={lhs_cols=3, op=matmul, rhs_rows=2}"},
      {shape(MatrixShape::hadamard({2, 3}, {3, 2})), "MORVEX_SHAPE_MISMATCH details={lhs=2x3, op=hadamard, rhs=3x2}"},
  };
  for (const auto& [got, want] : cases) EXPECT_EQ(got, want);
}

}  // namespace
}  // namespace morvex_engine::linear_algebra
