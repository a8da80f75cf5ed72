/*
 * Tests the exact solvers for systems, for division from the right, for inverses and for null
 * spaces. Tables fix the outcome of small cases and the order in which faults are reported. A
 * random test then multiplies solutions back, compares free variables with the null space, and
 * confirms with a separate elimination that a system called inconsistent has no solution.
 * Solutions are compared as rationals, since integer input may have fractional answers.
 */
#include "morvex-engine/src/domains/linear_algebra/exact/solve.hpp"

#include <gtest/gtest.h>

#include "morvex-engine/tests/domains/linear_algebra/exact/textbook.hpp"
#include "morvex-engine/tests/domains/linear_algebra/matrices.hpp"

namespace morvex_engine::linear_algebra {

// Free variables follow the kind, and the solution comes last if there is one: "Infinite 1:
// rationals 3; 0" has column 1 free.
std::string show(const ExactSolveOutcome& outcome) {
  std::string text(as_str(outcome.disposition.kind));
  for (uint64_t col : outcome.disposition.free_vars) text += " " + std::to_string(col);
  return outcome.solution ? text + ": " + show(outcome.solution->value) : text;
}
std::string show(const NullSpaceResult& result) {
  std::string text = show(result.basis.value) + ", free";
  for (uint64_t col : result.free_cols) text += " " + std::to_string(col);
  return text;
}

namespace {

using Kind = SolveDisposition::Kind;

std::string mismatch(const char* kind, const char* reason) {
  return std::string("! MORVEX_") + kind + "_MISMATCH details={reason=" + reason + "}";
}

// Where variables are free, the solution returned sets them to 0: x + 2y = 3 gives 3; 0. The right
// solve looks for X with X * b = a, so the product is the first argument: 1 1 times the diagonal
// 1, 2 is 1 2. One row of a without a solution makes the whole outcome inconsistent. If a has no
// rows, the answer is unique even for a singular b, because there is no unknown left to be free.
TEST(ExactSolving, Systems) {
  const struct {
    Result<ExactSolveOutcome> (*solve)(const MatrixValue&, const MatrixValue&, StepMeter);
    const char *a, *b;
    std::string want;
  } cases[] = {
      {solve_exact, "integers 2 1; 1 3", "rationals 3; 5", "Unique: rationals 4/5; 7/5"},
      {solve_exact, "integers 1 2; 2 4", "integers 3; 6", "Infinite 1: rationals 3; 0"},
      {solve_exact, "integers 1 2; 2 4", "integers 3; 7", "Inconsistent"},
      {solve_exact, "integers 0x3", "integers 0x1", "Infinite 0 1 2: rationals 0; 0; 0"},
      {solve_exact, "integers 2x0", "integers 0; 0", "Unique: rationals 0x1"},
      {solve_exact, "integers 2x0", "integers 0; 1", "Inconsistent"},
      {solve_exact, "integers 1 2", "machine 1.0 2.0", mismatch("TYPE", "solve_exact_rejects_machine")},
      {solve_exact, "complex 1,0", "integers 1 2", mismatch("SHAPE", "b_must_be_m_by_1")},
      {solve_exact, "integers 1", "complex 1,0", mismatch("TYPE", "cannot_promote_complex_to_rationals")},

      {right_solve_exact, "integers 1 2", "integers 1 0; 0 2", "Unique: rationals 1 1"},
      {right_solve_exact, "integers 1 1; 3 3", "integers 1 1; 2 2", "Infinite 1: rationals 1 0; 3 0"},
      {right_solve_exact, "integers 1 1; 3 4", "integers 1 1; 2 2", "Inconsistent"},
      {right_solve_exact, "integers 0x2", "integers 1 1; 2 2", "Unique: rationals 0x2"},
      {right_solve_exact, "complex 0x1", "complex 1,0", "Unique: rationals 0x1"},
      {right_solve_exact, "complex 3x0", "integers 0x0", "Unique: rationals 3x0"},
      {right_solve_exact, "machine 1.0 2.0", "integers 1", mismatch("TYPE", "right_solve_exact_rejects_machine")},
      {right_solve_exact, "integers 1 2", "integers 1; 2", mismatch("SHAPE", "right_solve_cols_mismatch")},
      {right_solve_exact, "integers 1 2", "integers 1 2", mismatch("SHAPE", "right_solve_b_requires_square")},
      {right_solve_exact, "complex 1,0", "complex 1,0", mismatch("TYPE", "right_solve_at_complex")},
      {right_solve_exact, "integers 1", "complex 1,0", mismatch("TYPE", "cannot_promote_complex_to_rationals")},
  };
  for (const auto& [solve, a, b, want] : cases) {
    // Each case runs on matrices and again on views, and both must give the same text, refusals
    // included.
    EXPECT_EQ(show(solve(matrix(a), matrix(b), {})), want) << a << " | " << b;
    EXPECT_EQ(show(solve(view(a), view(b), {})), want) << a << " | " << b;
  }
}

// The determinant 1 * 4 - 2 * 2 = 0 makes the third case singular, an ordinary outcome and not an
// error. The 0x0 inverse stays a matrix of integers, unlike the other inverses here, which come
// back as rationals.
TEST(ExactSolving, Inverses) {
  const std::pair<const char*, std::string> cases[] = {
      {"integers 2 0; 0 4", "Unique: rationals 1/2 0; 0 1/4"},
      {"rationals 1 1/2 1/3; 1/2 1/3 1/4; 1/3 1/4 1/5", "Unique: rationals 9 -36 30; -36 192 -180; 30 -180 180"},
      {"integers 1 2; 2 4", "Singular"},
      {"integers 0x0", "Unique: integers 0x0"},
      {"machine 1.0 2.0", mismatch("TYPE", "invert_exact_rejects_machine")},
      {"complex 1,0 2,0", mismatch("SHAPE", "invert_requires_square")},
      {"complex 1,0", mismatch("TYPE", "invert_eye_complex")},
  };
  for (const auto& [text, want] : cases) EXPECT_EQ(show(invert_exact(view(text))), want) << text;
}

// The basis vectors are the rows of the result, one for each free column, with 1 in that column
// and 0 in the other free ones. From x + 2y + 3z = 0 come -2 1 0 for y and -3 0 1 for z.
TEST(ExactSolving, NullSpaces) {
  const std::pair<const char*, std::string> cases[] = {
      {"integers 1 2 3", "rationals -2 1 0; -3 0 1, free 1 2"},
      {"integers 1 2; 3 4", "rationals 0x2, free"},
      {"integers 0x2", "rationals 1 0; 0 1, free 0 1"},
      {"machine 1.0", mismatch("TYPE", "nullspace_exact_rejects_machine")},
      {"complex 1,0", mismatch("TYPE", "cannot_promote_complex_to_rationals")},
  };
  for (const auto& [text, want] : cases) EXPECT_EQ(show(nullspace_exact(view(text))), want) << text;
  // One row of zeros leaves all 10,000 columns free, so the basis would need 10,000 * 10,000 =
  // 10^8 entries. The refusal has to come although the input itself is small.
  const MatrixValue wide = MatrixValue::zeros(ElementParentKind::Integers, 1, 10'000).value();
  EXPECT_EQ(show(nullspace_exact(wide)), mismatch("SHAPE", "element_count_overflow"));
}

// Brings integers and rationals to one kind of element, so that the comparison below concerns the
// values and not how they are stored.
MatrixValue rationals(const MatrixValue& matrix) { return matrix.promote_integers_to_rationals().value(); }
bool is_product(const MatrixValue& product, const MatrixValue& a, const MatrixValue& b) {
  return MatrixValue::identical(rationals(product), matmul(rationals(a), rationals(b)).value());
}

TEST(ExactSolving, SolutionsFitTheirSystems) {
  Random random;
  for (int round = 0; round < 300; ++round) {
    const uint64_t rows = random.below(6), cols = random.below(6);
    const MatrixValue a = random_matrix(random, rows, cols);
    // A random right side often has no solution, so half the rounds build b as a times a known
    // column, which is certain to have one.
    const MatrixValue b =
        random.one_in(2) ? random_matrix(random, rows, 1) : matmul(a, random_matrix(random, cols, 1)).value();
    const ExactSolveOutcome outcome = solve_exact(a, b).value();
    const NullSpaceResult space = nullspace_exact(a).value();
    const std::string shown = show(a) + " | " + show(b);
    if (outcome.solution) {
      ASSERT_TRUE(is_product(b, a, outcome.solution->value)) << shown;
      // Solver and null space must agree: a system that can be solved has a unique solution
      // exactly when the null space has no free column.
      ASSERT_EQ(outcome.disposition.kind, space.free_cols.empty() ? Kind::Unique : Kind::Infinite) << shown;
      ASSERT_EQ(outcome.disposition.free_vars, space.free_cols) << shown;
      for (uint64_t col : space.free_cols) ASSERT_TRUE(outcome.solution->value.view<Rational>()(col, 0).is_zero());
    } else {
      const MatrixValue left = rationals(a), right = rationals(b);
      // A system has no solution exactly when the right side, appended as a last column, gets a
      // pivot of its own. For 1 2 | 3; 2 4 | 7 the reduction ends in 0 0 | 1, a pivot in column 2,
      // which is the number of columns of a.
      const MatrixValue augmented =
          generate({rows, cols + 1}, [&](uint64_t row, uint64_t col) {
            return copy(col < cols ? left.view<Rational>()(row, col) : right.view<Rational>()(row, 0));
          }).value();
      ASSERT_EQ(Textbook(augmented).pivot_cols.back(), cols) << shown;
    }
    const MatrixValue nothing = MatrixValue::zeros(ElementParentKind::Rationals, rows, space.nullity()).value();
    // The basis holds its vectors as rows, so it is transposed before a is applied to it. With
    // nullity 0 both sides are matrices without columns.
    ASSERT_TRUE(is_product(nothing, a, transpose(space.basis.value))) << shown;

    const MatrixValue square = random_matrix(random, cols, cols);
    const ExactSolveOutcome inverse = invert_exact(square).value(), right = right_solve_exact(a, square).value();
    // The textbook determinant decides which outcome is due, independently of the solver. The 0x0
    // matrix has the determinant 1 and therefore counts as invertible.
    if (Textbook(square).determinant.is_zero()) {
      ASSERT_EQ(inverse.disposition.kind, Kind::Singular) << show(square);
    } else {
      const MatrixValue one = MatrixValue::identity(ElementParentKind::Rationals, cols).value();
      ASSERT_TRUE(is_product(one, square, inverse.solution.value().value)) << show(square);
      // With an invertible square on the right, X * square = a can be solved for any a, so a
      // missing solution is an error here. For a singular one it may be missing, but a solution
      // that is given must still fit.
      ASSERT_TRUE(right.solution);
    }
    ASSERT_TRUE(!right.solution || is_product(a, right.solution->value, square)) << shown << " | " << show(square);
  }
}

}  // namespace
}  // namespace morvex_engine::linear_algebra
