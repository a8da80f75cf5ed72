/*
 * Checks matrix, entrywise, Kronecker and cross products. A table covers small cases and refusals
 * in both layouts, and a second test covers results too large to build. Random matrices are then
 * multiplied and compared with a plain triple loop, which serves as the reference. Its entries
 * grow with the round, so exact arithmetic is also tried on numbers beyond 64 bits.
 */
#include "morvex-engine/src/domains/linear_algebra/ops/products.hpp"

#include <gtest/gtest.h>

#include <functional>

#include "base/src/random.hpp"
#include "morvex-engine/src/domains/linear_algebra/element.hpp"
#include "morvex-engine/tests/domains/linear_algebra/matrices.hpp"

namespace morvex_engine::linear_algebra {
namespace {

TEST(Products, OfSmallMatrices) {
  const auto differ = [](const char* lhs, const char* rhs) {
    return std::string("! MORVEX_TYPE_MISMATCH details={lhs=") + lhs + ", reason=element_parent_mismatch, rhs=" + rhs +
           "}";
  };
  // The qualified name in the body is needed, since plain matmul would mean the variable being
  // defined. Without captures, these lambdas convert to the function pointers of the table.
  const auto matmul = [](const MatrixValue& lhs, const MatrixValue& rhs) { return linear_algebra::matmul(lhs, rhs); };
  const auto dot = [](const MatrixValue& lhs, const MatrixValue& rhs) { return linear_algebra::dot(lhs, rhs); };
  // An inner side of zero leaves empty sums: 2x0 times 0x3 is a 2x3 matrix of zeros. Two rows are
  // no valid dot product here, as the shapes must fit as for matmul. Cross takes rows and columns
  // alike and returns a rational row; the first entry of -14 23/2 -3 is 2 * 1/2 - 3 * 5. Machine
  // operands are refused by cross before their shape is looked at.
  const struct {
    Result<MatrixValue> (*operation)(const MatrixValue&, const MatrixValue&);
    const char *lhs, *rhs;
    std::string want;
  } cases[] = {
      {matmul, "integers 1 2; 3 4", "integers 5; 6", "integers 17; 39"},
      {matmul, "integers 2x0", "integers 0x3", "integers 0 0 0; 0 0 0"},
      {matmul, "rationals 0x2", "rationals 1 2 3; 4 5 6", "rationals 0x3"},
      {matmul, "machine 1.0 2.0 3.0", "machine 4.0; 5.0; 6.0", "machine 32.0"},
      {matmul, "machine 2x0", "machine 0x1", "machine 0.0; 0.0"},
      {matmul, "machine -0.0", "machine 0.0", "machine 0.0"},  // sums begin at +0.0
      {matmul, "complex 1,1", "complex 1,-1", "complex 2,0"},
      {matmul, "integers 1", "rationals 1 2; 3 4", differ("Integers", "Rationals")},  // before the shapes
      {dot, "integers 1 2 3", "integers 1 2 3", "! MORVEX_SHAPE_MISMATCH details={lhs_cols=3, op=matmul, rhs_rows=1}"},
      {hadamard, "rationals 1/2 3", "rationals 4 1/3", "rationals 2 1"},
      {hadamard, "complex 0,1", "complex 0,1", "complex -1,0"},
      {hadamard, "integers 1 2 3; 4 5 6", "integers 1 2; 3 4; 5 6",
       "! MORVEX_SHAPE_MISMATCH details={lhs=2x3, op=hadamard, rhs=3x2}"},
      {kronecker, "integers 1 0; 0 1", "integers 5 7", "integers 5 7 0 0; 0 0 5 7"},
      {kronecker, "machine 1.0 2.0; 3.0 4.0", "machine 1.0; 10.0", "machine 1.0 2.0; 10.0 20.0; 3.0 4.0; 30.0 40.0"},
      {kronecker, "integers 1 0; 0 1", "integers 0x3", "integers 0x6"},
      {cross, "integers 1 0 0", "integers 0; 1; 0", "rationals 0 0 1"},
      {cross, "rationals 1 2 3", "rationals 4 5 1/2", "rationals -14 23/2 -3"},
      {cross, "integers 1 2 3 4", "integers 1 2 3 4",
       "! MORVEX_SHAPE_MISMATCH details={reason=cross_requires_3_vector, shape=1x4}"},
      {cross, "machine 1.0", "machine 1.0", "! MORVEX_TYPE_MISMATCH details={reason=cross_exact_only}"},
      {cross, "complex 1,0 1,0 1,0", "complex 1,0",
       "! MORVEX_UNSUPPORTED_OPERATION details={reason=cross_entry_complex_pending}"},
  };
  for (const auto& [operation, lhs, rhs, want] : cases) {
    EXPECT_EQ(show(operation(matrix(lhs), matrix(rhs))), want) << lhs << " | " << rhs;
    EXPECT_EQ(show(operation(view(lhs), view(rhs))), want) << lhs << " | " << rhs;
  }
}

// The operands are small, but the results would have 25 million and 1.6 billion entries.
TEST(Products, TooLargeResultsAreRefusedAtOnce) {
  const auto zeros = [](uint64_t rows, uint64_t cols) {
    return *MatrixValue::zeros(ElementParentKind::MachineReal, rows, cols);
  };
  const std::pair<Result<MatrixValue>, const char*> cases[] = {
      {matmul(zeros(5000, 1), zeros(1, 5000)), "element_count_overflow"},
      {kronecker(zeros(200, 200), zeros(200, 200)), "element_count_overflow"},
  };
  for (const auto& [got, reason] : cases) {
    EXPECT_EQ(show(got), std::string("! MORVEX_SHAPE_MISMATCH details={reason=") + reason + "}");
  }
}

// Entries of every size, so that each way of adding up is taken, also at its limits.
template <class T>
T random_entry(Random& random, int size) {
  if constexpr (std::same_as<T, Integer>) {
    Integer value = size == 0 ? random.between(-99, 99) : static_cast<int64_t>(random.corner());
    // Size 1 stays within 64 bits; size 2 multiplies two such values and can reach 2 to the 126th.
    return size < 2 ? std::move(value) : Integer::mul(value, Integer(static_cast<int64_t>(random.corner())));
  } else if constexpr (std::same_as<T, Rational>) {
    // Size 0 has denominator 1, so these rationals are whole numbers.
    return Rational::make(random_entry<Integer>(random, size), Integer(random.between(1, size == 0 ? 1 : 12)));
  } else if constexpr (std::same_as<T, ExactComplex>) {
    return {random_entry<Rational>(random, size), random_entry<Rational>(random, size)};
  } else {
    // Most sevenths have no exact binary form, so sums round and a different order of adding can
    // show in the result.
    return static_cast<double>(random.between(-1000, 1000)) / 7;
  }
}

// Sizes are drawn from zero up, so empty operands and empty sums occur too. The three entry sizes
// take turns, twenty rounds each.
template <class T, class Add, class Multiply>
void expect_triple_loop(Random& random, Add add, Multiply multiply, uint64_t longest = 10) {
  for (int round = 0; round < 60; ++round) {
    const uint64_t rows = random.below(10), inner = random.below(longest), cols = random.below(20);
    const auto entry = [&](uint64_t, uint64_t) { return random_entry<T>(random, round % 3); };
    const MatrixValue a = generate({rows, inner}, entry).value(), b = generate({inner, cols}, entry).value();
    const auto want = generate({rows, cols}, [&](uint64_t row, uint64_t col) {
      T sum{};
      // Adds from the first k to the last. For doubles this fixes the rounding that matmul has to
      // reproduce.
      for (uint64_t k = 0; k < inner; ++k) sum = add(sum, multiply(a.view<T>()(row, k), b.view<T>()(k, col)));
      return sum;
    });
    // The assertion leaves this helper at the first difference, and the operands are written out
    // just then.
    ASSERT_TRUE(MatrixValue::identical(matmul(a, b).value(), want.value())) << show(a) << " * " << show(b);
  }
}

TEST(Products, AgreeWithTheTripleLoop) {
  Random random;
  expect_triple_loop<Integer>(random, Integer::add, Integer::mul);
  expect_triple_loop<Rational>(random, Rational::add, Rational::mul);
  // Doubles get inner sides up to 1499 instead of 9, so that long sums are compared as well.
  expect_triple_loop<double>(random, std::plus(), std::multiplies(), 1500);
  expect_triple_loop<ExactComplex>(
      random,
      [](const ExactComplex& x, const ExactComplex& y) {
        return ExactComplex{Rational::add(x.re, y.re), Rational::add(x.im, y.im)};
      },
      complex_mul);
}

}  // namespace
}  // namespace morvex_engine::linear_algebra
