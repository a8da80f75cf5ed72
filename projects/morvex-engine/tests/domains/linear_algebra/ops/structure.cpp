/*
 * Checks operations that rearrange entries: joining, riffling, padding, extending, reshaping,
 * reversing and masking, and then unions and intersections of integer rows. Operations on lists go
 * through one helper that builds the operands in both layouts and compares the outcome as text.
 * Joining and riffling move exact operands to a common kind, while extending demands the same
 * kind. Sizes are checked against the largest element count, so huge requests come back as
 * failures.
 */
#include "morvex-engine/src/domains/linear_algebra/ops/structure.hpp"

#include <gtest/gtest.h>

#include "morvex-engine/src/domains/linear_algebra/ops/sets.hpp"
#include "morvex-engine/tests/domains/linear_algebra/matrices.hpp"

namespace morvex_engine::linear_algebra {
namespace {

using Operation = Result<MatrixValue> (*)(MatrixList);

// Matrices separated by " | ", each read in both layouts.
void expect_of_list(Operation operation, const char* operands, const char* want) {
  for (const auto read : {matrix, view}) {
    std::vector<MatrixValue> matrices;
    // Empty text means an empty list; split would give one empty part instead.
    if (*operands) {
      // The bar must touch its neighbours, since a leading blank would leave the kind empty.
      for (std::string_view each : split(operands, '|')) matrices.push_back(read(each));
    }
    // Made once the vector is full, because its growth would move the matrices away from under the
    // references.
    const std::vector<std::reference_wrapper<const MatrixValue>> list(matrices.begin(), matrices.end());
    EXPECT_EQ(show(operation(list)), want) << operands;
  }
}

TEST(Structure, Join) {
  // Single rows are joined side by side. As soon as one operand has another number of rows, they
  // are stacked and the columns must agree, as with 1 2; 3 4 and 5 6. Integers widen to rationals
  // and both to complex, but exact and machine entries don't mix.
  const std::pair<const char*, const char*> cases[] = {
      {"", "! MORVEX_UNSUPPORTED_OPERATION details={reason=join_empty}"},
      {"integers 1 2; 3 4", "integers 1 2; 3 4"},
      {"integers 1 2|integers 3", "integers 1 2 3"},
      {"integers 1x0|integers 3|integers 1x0", "integers 3"},
      {"integers 1 2; 3 4|integers 5 6", "integers 1 2; 3 4; 5 6"},
      {"integers 5 6|integers 1 2; 3 4", "integers 5 6; 1 2; 3 4"},
      {"integers 0x3|integers 1 2 3; 4 5 6", "integers 1 2 3; 4 5 6"},
      {"integers 0x2|integers 1 2", "integers 1 2"},
      {"integers 1 2; 3 4|integers 5 6 7",
       "! MORVEX_SHAPE_MISMATCH details={cols=2, other_cols=3, reason=join_column_mismatch}"},
      {"integers 1 2|rationals 1/2", "rationals 1 2 1/2"},
      {"rationals 1/2; 3|complex 1,2|integers 4", "complex 1/2,0; 3,0; 1,2; 4,0"},
      {"machine 0.5|machine 1.0", "machine 0.5 1.0"},
      {"integers 1 2|machine 0.5; 1.5", "! MORVEX_TYPE_MISMATCH details={reason=exact_machine_parent_mismatch}"},
  };
  for (const auto& [operands, want] : cases) expect_of_list(join_matrices, operands, want);
}

// Two rows of six million entries make twelve million, above the limit of ten million that the
// second result shows. Matrices without rows are stacked, so their columns aren't added up and the
// result stays within the limit.
TEST(Structure, JoiningStopsAtTheLargestMatrix) {
  const MatrixValue wide = MatrixValue::zeros(ElementParentKind::MachineReal, 0, max_element_count).value();
  const MatrixValue row = MatrixValue::zeros(ElementParentKind::MachineReal, 1, 6'000'000).value();
  EXPECT_EQ(show(join_matrices(std::array{std::cref(row), std::cref(row)})),
            "! MORVEX_SHAPE_MISMATCH details={reason=element_count_overflow}");
  EXPECT_EQ(show(join_matrices(std::array{std::cref(wide), std::cref(wide)})), "machine 0x10000000");
}

TEST(Structure, Riffle) {
  // The shorter row decides: 1 10 2 20 leaves out the 3. The common kind holds even when nothing
  // is left, so an empty integer row and a complex one give complex 1x0. Where shape and kind are
  // both wrong, the shape is reported.
  const struct {
    const char *left, *right, *want;
  } cases[] = {
      {"integers 1 2 3", "integers 10 20", "integers 1 10 2 20"},
      {"integers 1", "rationals 1/2 3", "rationals 1 1/2"},
      {"integers 1x0", "complex 1,1", "complex 1x0"},
      {"integers 1; 2", "machine 1.0", "! MORVEX_SHAPE_MISMATCH details={reason=riffle_requires_row_vectors}"},
      {"integers 1", "machine 1.0", "! MORVEX_TYPE_MISMATCH details={reason=exact_machine_parent_mismatch}"},
  };
  for (const auto& [left, right, want] : cases) EXPECT_EQ(show(riffle_row_vectors(matrix(left), view(right))), want);
}

TEST(Structure, PadLeft) {
  // The length is that of the result, not the number of zeros added. A shorter length drops
  // entries from the left, so 1/2 2 3 cut to 2 keeps 2 3, and length 0 leaves 1x0.
  const struct {
    const char* row;
    uint64_t length;
    const char* want;
  } cases[] = {
      {"integers 7 8", 4, "integers 0 0 7 8"},
      {"rationals 1/2 2 3", 2, "rationals 2 3"},
      {"integers 1 2", 0, "integers 1x0"},
      {"machine 1x0", 2, "machine 0.0 0.0"},
      {"complex 1,2", 2, "complex 0,0 1,2"},
      {"integers 1; 2", 4, "! MORVEX_SHAPE_MISMATCH details={reason=pad_left_requires_row_vector}"},
      {"integers 1", 1'000'000'000'000, "! MORVEX_SHAPE_MISMATCH details={reason=element_count_overflow}"},
  };
  for (const auto& [row, length, want] : cases) EXPECT_EQ(show(pad_left_row_vector(view(row), length)), want);
}

TEST(Structure, ExtendConvertsNothing) {
  const auto extend = [](const char* row, MatrixEntry entry, Side side) {
    return show(extend_row_vector_scalar(view(row), std::move(entry), side));
  };
  // Joining would turn an integer 3 into a rational, but here even that is refused; the caller
  // must pass an entry of the row's own kind.
  const std::string mismatch = "! MORVEX_TYPE_MISMATCH details={reason=extend_entry_parent_mismatch}";
  EXPECT_EQ(extend("rationals 1/2 5", Rational(Integer(3)), Side::Back), "rationals 1/2 5 3");
  EXPECT_EQ(extend("rationals 1/2 5", Rational(Integer(3)), Side::Front), "rationals 3 1/2 5");
  EXPECT_EQ(extend("machine 1x0", 0.5, Side::Front), "machine 0.5");
  EXPECT_EQ(extend("rationals 1/2", Integer(3), Side::Back), mismatch);
  EXPECT_EQ(extend("machine 1.0", Integer(3), Side::Back), mismatch);
  EXPECT_EQ(extend("integers 1; 2", Integer(3), Side::Back),
            "! MORVEX_SHAPE_MISMATCH details={reason=extend_requires_row_vector}");
}

TEST(Structure, Reshape) {
  const std::string too_many = "! MORVEX_SHAPE_MISMATCH details={reason=element_count_overflow}";
  // By columns, the source is read down its columns and the target filled the same way: 1 4 2 5 3
  // 6 becomes the columns 1 4 2 and 5 3 6. Two sides of 2 to the 33rd multiply to 0 in 64 bits, so
  // the product alone can't reveal the excess. An overlong side is refused even when the other is
  // zero.
  const struct {
    const char* from;
    uint64_t rows, cols;
    std::string by_rows, by_columns;
  } cases[] = {
      {"integers 1 2 3; 4 5 6", 3, 2, "integers 1 2; 3 4; 5 6", "integers 1 5; 4 3; 2 6"},
      {"integers 1 2 3; 4 5 6", 1, 6, "integers 1 2 3 4 5 6", "integers 1 4 2 5 3 6"},
      {"complex 1,2 3,4", 2, 1, "complex 1,2; 3,4", "complex 1,2; 3,4"},
      {"rationals 0x4", 2, 0, "rationals 2x0", "rationals 2x0"},
      {"integers 1 2 3; 4 5 6", 3, 3, "! MORVEX_SHAPE_MISMATCH details={op=reshape_row_major, source=2x3, target=3x3}",
       "! MORVEX_SHAPE_MISMATCH details={op=reshape_column_major, source=2x3, target=3x3}"},
      {"integers 1", uint64_t{1} << 33, uint64_t{1} << 33, too_many, too_many},
      {"integers 0x0", 0, 1'000'000'000'000'000, too_many, too_many},
  };
  for (const auto& [from, rows, cols, by_rows, by_columns] : cases) {
    // The order asked for concerns rows and columns as seen, so both layouts must give the same
    // answer.
    for (const MatrixValue& source : {matrix(from), view(from)}) {
      EXPECT_EQ(show(reshape_with_order(source, rows, cols, Order::RowMajor)), by_rows);
      EXPECT_EQ(show(reshape_with_order(source, rows, cols, Order::ColumnMajor)), by_columns);
    }
  }
}

TEST(Structure, ReverseAndMask) {
  // A single row has its entries reversed; with several rows, the rows change places and keep
  // their entries in order.
  const std::pair<const char*, const char*> reversed[] = {{"integers 1 2 3", "integers 3 2 1"},
                                                          {"integers 1; 2", "integers 2; 1"},
                                                          {"integers 1 2; 3 4; 5 6", "integers 5 6; 3 4; 1 2"},
                                                          {"integers 0x3", "integers 0x3"}};
  for (const auto& [from, want] : reversed) EXPECT_EQ(show(reverse_matrix(view(from))), want);

  const MatrixValue wide = view("rationals 1 2 3; 4 5 6");
  EXPECT_EQ(show(triangular_mask(wide, Triangle::Lower)), "rationals 1 0 0; 4 5 0");
  EXPECT_EQ(show(triangular_mask(wide, Triangle::Upper)), "rationals 1 2 3; 0 5 6");
  // The masked entry must be 0.0. Multiplying -1.0 by zero would leave -0.0, and the text would
  // show it. NaN below the diagonal is kept as it is.
  EXPECT_EQ(show(triangular_mask(matrix("machine -1.0 -1.0; NaN 1.0"), Triangle::Lower)), "machine -1.0 0.0; NaN 1.0");
}

TEST(Sets, UnionAndIntersection) {
  // Shape is checked before kind, so a column of rationals is reported as not being a row.
  const std::string not_a_row = "! MORVEX_SHAPE_MISMATCH details={reason=set_ops_require_row_vector}",
                    no_integers = "! MORVEX_TYPE_MISMATCH details={reason=set_ops_require_integers}",
                    too_large = "! MORVEX_UNSUPPORTED_OPERATION details={reason=set_ops_integer_overflow}";
  // Results are in ascending order without duplicates: 4 1 4 2 and 2 4 9 share 2 4. An entry must
  // fit a signed 64-bit integer; the smallest one passes, and one past the largest is refused by
  // both operations, even where it couldn't be in the intersection. An empty list gives an empty
  // row.
  const struct {
    const char* operands;
    std::string all, common;
  } cases[] = {
      {"", "integers 1x0", "integers 1x0"},
      {"integers 1x0|integers 1x0", "integers 1x0", "integers 1x0"},
      {"integers 5 5 -1", "integers -1 5", "integers -1 5"},
      {"integers 4 1 4 2|integers 2 4 9", "integers 1 2 4 9", "integers 2 4"},
      {"integers 1 2 3|integers 3 2|integers 3 3 4", "integers 1 2 3 4", "integers 3"},
      {"integers 1 2|integers 3", "integers 1 2 3", "integers 1x0"},
      {"integers -9223372036854775808", "integers -9223372036854775808", "integers -9223372036854775808"},
      {"integers 1|integers 9223372036854775808", too_large, too_large},
      {"rationals 1 2", no_integers, no_integers},
      {"rationals 1; 2", not_a_row, not_a_row},
      {"integers 1|integers 1; 2|rationals 1", not_a_row, not_a_row},
  };
  for (const auto& [operands, all, common] : cases) {
    expect_of_list(union_integer_row_vectors, operands, all.c_str());
    expect_of_list(intersection_integer_row_vectors, operands, common.c_str());
  }
}

}  // namespace
}  // namespace morvex_engine::linear_algebra
