/*
 * Tests the solvers on doubles: pivoted factorization, rank, solving from the left and right, and
 * condition numbers. Tables cover ordinary cases, refusals and numbers at both ends of the range
 * of a double, where a careless sum or scale would overflow or vanish. Random tests then check
 * small residuals for systems that aren't badly conditioned, and condition numbers of matrices
 * built from known singular values. The same tolerance is passed throughout, and it acts relative
 * to the size of the matrix.
 */
#include "morvex-engine/src/domains/linear_algebra/machine.hpp"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <numeric>

#include "base/src/random.hpp"
#include "morvex-engine/src/domains/linear_algebra/element.hpp"
#include "morvex-engine/src/domains/linear_algebra/ops/products.hpp"
#include "morvex-engine/tests/domains/linear_algebra/matrices.hpp"

namespace morvex_engine::linear_algebra {
namespace {

using linear_algebra::show;

// With a largest entry of 1, a pivot of 1e-12 counts as zero and 1.1e-12 doesn't. The bound is
// relative: 5e-324 beside 1e-323 still gives rank 2.
constexpr double tolerance = 1e-12;

std::string mismatch(const char* kind, const char* reason) {
  return std::string("! MORVEX_") + kind + "_MISMATCH details={reason=" + reason + "}";
}

// The residual is stored both in the outcome and in its solution, and the two are compared here
// because the text shows one of them. Without a solution the text stops after the rank.
// Conditioning appears only where the solver reports it, so the expected texts also fix when it is
// absent.
std::string show(const MachineSolveOutcome& outcome) {
  std::string text(as_str(outcome.disposition.kind));
  text += " rank " + std::to_string(outcome.rank);
  if (!outcome.solution) return text;
  EXPECT_EQ(outcome.solution->residual_inf, outcome.residual_inf);
  text += ", " + show(outcome.solution->value) + ", residual " + show(*outcome.residual_inf);
  const auto conditioning = outcome.solution->conditioning;
  return conditioning ? text + ", conditioning " + show(*conditioning) : text;
}
std::string show(const Result<MachineSolveOutcome>& outcome) {
  return outcome ? show(*outcome) : "! " + outcome.error().to_string();
}

// Entry k names the row exchanged with row k at step k, not a finished permutation. In the second
// case 2 and -2 are equally large and the upper one wins, so row 1 comes up. The column below then
// holds -0.5 and 1, so step 1 takes row 2, which gives 1, 2, 2. A NaN that stands first keeps its
// place.
TEST(MachineNumbers, Pivots) {
  const std::pair<const char*, std::vector<uint64_t>> cases[] = {
      {"machine 1.0 0.0 0.0; -1.0 1.0 0.0; 1.0 0.0 1.0", {0, 1, 2}},  // the upper of equal ones
      {"machine 1.0 0.0 0.0; 2.0 1.0 0.0; -2.0 0.0 1.0", {1, 2, 2}},
      {"machine NaN 0.0; 5.0 1.0", {0, 1}},
  };
  for (const auto& [text, want] : cases) EXPECT_EQ(lu_partial_pivot(view(text), tolerance)->pivots, want) << text;
  // Both factors share one matrix: the multiplier 1 / 4 = 0.25 stands below the diagonal, and 2 -
  // 0.25 * 4 = 1 is left on it.
  EXPECT_EQ(show(lu_partial_pivot(matrix("machine 1.0 2.0; 4.0 4.0"), tolerance)->lu), "machine 4.0 4.0; 0.25 1.0");
}

// A column without a pivot must not use up a row: in 0 1; 0 0 the 1 is found in column 1 although
// column 0 is empty. The literal 1e400 is too large for a double and stands for infinity, which
// still counts towards the rank.
TEST(MachineNumbers, Rank) {
  const std::pair<const char*, uint64_t> cases[] = {
      {"machine 0x0", 0},
      {"machine 1.0 2.0; 2.0 4.0", 1},
      {"machine 0.0 1.0; 0.0 0.0", 1},  // the pivot isn't on the diagonal
      {"machine 0.0 1.0 0.0; 0.0 0.0 1.0; 0.0 0.0 0.0", 2},
      {"machine 1e-12 0.0; 0.0 1.0", 1},
      {"machine 1.1e-12 0.0; 0.0 1.0", 2},
      {"machine 0.0 1.0; 1.0 0.0", 2},
      {"machine 0.0 0.0; 0.0 0.0", 0},
      {"machine 5e-324 0.0; 0.0 1e-323", 2},
      {"machine 1e308 1e308 1e308; -1e308 1e308 1e308; -1e308 1e308 1e308", 2},  // a sum of two would overflow
      {"machine 1e400 0.0; 0.0 1.0", 2},
  };
  for (const auto& [text, want] : cases) {
    // The guarantee is compared together with the number, so an answer on doubles has to be marked
    // as approximate.
    EXPECT_EQ(rank_machine(matrix(text), tolerance), (RankResult{want, AlgorithmGuarantee::Approximate})) << text;
  }
  const auto refused = [](const char* text) {
    return "! " + rank_machine(matrix(text), tolerance).error().to_string();
  };
  EXPECT_EQ(refused("integers 1 2"), mismatch("TYPE", "lu_requires_machine"));
  EXPECT_EQ(refused("machine 1.0 2.0"), mismatch("SHAPE", "lu_requires_square"));
}

// The diagonal matrix 2, 4 has the condition number 2, yet the conditioning expected is 1.0: a
// mere difference in size between rows doesn't count. An empty system is unique and reports no
// conditioning. The last row has two faults, and the shape of a is reported before the type of b.
TEST(MachineNumbers, Solve) {
  const struct {
    const char *a, *b;
    std::string want;
  } cases[] = {
      {"machine 2.0 0.0; 0.0 4.0", "machine 2.0; 4.0",
       "Unique rank 2, machine 1.0; 1.0, residual 0.0, conditioning 1.0"},
      {"machine 8.0 8.0; 2.0 3.0", "machine 16.0; 5.0",
       "Unique rank 2, machine 1.0; 1.0, residual 0.0, conditioning 2.0"},
      {"machine 0.0 1.0; 1.0 0.0", "machine 2.0; 4.0",
       "Unique rank 2, machine 4.0; 2.0, residual 0.0, conditioning 1.0"},
      {"machine 0x0", "machine 0x1", "Unique rank 0, machine 0x1, residual 0.0"},
      {"machine 0.0 1.0; 0.0 0.0", "machine 1.0; 0.0", "Singular rank 1"},
      {"machine 1.0 0.0; 0.0 1.0", "machine 1.0 0.0; 0.0 1.0", mismatch("SHAPE", "b_shape")},
      {"machine 1.0", "integers 1 2", mismatch("TYPE", "b_must_be_machine")},
      {"machine 1.0 2.0", "integers 1 2", mismatch("SHAPE", "lu_requires_square")},
  };
  for (const auto& [a, b, want] : cases) EXPECT_EQ(show(solve_machine(view(a), matrix(b), tolerance)), want) << a;
}

// Neither a scale nor a scaled number leaves the range of a double while the solution stays in it.
TEST(MachineNumbers, SolveAtTheEndsOfTheRange) {
  // The smallest positive double is 5e-324 and 1e-323 is twice that, so the first solution begins
  // with 2. In the second case the rows differ just in the tiny column, which must not get lost
  // beside 1e300. In the third, elimination on the raw numbers would add 1e308 to 1e308 and
  // overflow, though the solution is 0.5 and 0.5.
  const struct {
    const char *a, *b;
    std::vector<double> want;
  } cases[] = {
      {"machine 5e-324 0.0; 0.0 1.0", "machine 1e-323; 1.0", {2, 1}},
      {"machine 1e300 1e-300; 1e300 2e-300", "machine 1e-300; 2e-300", {0, 1}},
      {"machine 1e308 1e308; -1e308 1e308", "machine 1e308; 0.0", {0.5, 0.5}},
      {"machine 1.0 0.0; 0.0 1.0", "machine 1e300; 1e-300", {1e300, 1e-300}},
      {"machine 0.75 0.0; 0.0 1.0", "machine 1.2e308; 1.0", {1.2e308 / 0.75, 1}},
      {"machine 1e400 0.0; 0.0 1.0", "machine 1.0; 1.0", {0, 1}},
      {"machine 1.0 2.0; 3.0 4.0", "machine 0.0; 0.0", {0, 0}},
  };
  for (const auto& [a, b, want] : cases) {
    // The doubles are compared for equality, without a tolerance: these cases are to come out
    // exactly.
    EXPECT_EQ(solve_machine(matrix(a), matrix(b), tolerance)->solution.value().value.to_f64_row_major(), want) << a;
  }
}

// Solves X * b = a, with the product as first argument: the rows 1 1 and 2 3 times 0 2; 1 0 give 1
// 2 and 3 4. The rank belongs to b, so it is 2 even where a has no rows. A singular b ends the
// matter without a solution, unlike the exact solver, which goes on to tell infinite from
// inconsistent.
TEST(MachineNumbers, RightSolve) {
  const struct {
    const char *a, *b;
    std::string want;
  } cases[] = {
      {"machine 1.0 2.0; 3.0 4.0", "machine 0.0 2.0; 1.0 0.0", "Unique rank 2, machine 1.0 1.0; 2.0 3.0, residual 0.0"},
      {"machine 1.0 2.0", "machine 1.0 1.0; 1.0 1.0", "Singular rank 1"},
      {"machine 0x2", "machine 1.0 1.0; 1.0 1.0", "Unique rank 2, machine 0x2, residual 0.0"},
      {"machine 2x0", "machine 0x0", "Unique rank 0, machine 2x0, residual 0.0"},
      {"machine 1.0 2.0; 3.0 4.0", "machine 1.0 2.0; 3.0 4.0; 5.0 6.0",
       mismatch("SHAPE", "right_solve_b_requires_square")},
      {"machine 1.0 2.0 3.0", "machine 1.0 2.0; 3.0 4.0; 5.0 6.0", mismatch("SHAPE", "right_solve_cols_mismatch")},
      {"machine 1.0", "integers 1 2", mismatch("TYPE", "right_solve_machine_requires_machine")},
  };
  for (const auto& [a, b, want] : cases) EXPECT_EQ(show(right_solve_machine(view(a), matrix(b), tolerance)), want) << a;
}

TEST(MachineNumbers, SolutionsFulfilTheirSystems) {
  Random random;
  for (int round = 0; round < 50; ++round) {
    const uint64_t n = 1 + random.below(20), rows = 1 + random.below(4);
    const auto entry = [&](uint64_t, uint64_t) {
      return static_cast<double>(random.between(-1'000'000, 1'000'000)) / 1e6;
    };
    const MatrixValue a = generate({n, n}, entry).value(), b = generate({n, 1}, entry).value();
    // A failed assertion leaves just this lambda, so the round continues with the next system. The
    // residual is read after the solution is known to exist.
    const auto close = [&](const Result<MachineSolveOutcome>& outcome) {
      ASSERT_TRUE(outcome && outcome->solution);
      EXPECT_LT(*outcome->residual_inf, 1e-9);
    };
    // Matrices that are nearly singular are passed over, because rounding errors in the solution
    // grow with the condition number. Up to 1e3 the bound of 1e-9 leaves ample room above the
    // precision of a double, about 1e-16.
    if (condition_number_machine(a, tolerance)->condition_number > 1e3) continue;
    close(solve_machine(a, b, tolerance));
    close(right_solve_machine(generate({rows, n}, entry).value(), a, tolerance));
  }
}

// Unlike the solvers, this function also takes integers and rationals and converts them; 10^400
// has no double and is refused. A singular matrix is no error but has the condition number inf.
// The diagonal 2, 8 gives 8 / 2 = 4. The matrix of entries 1e308 and -1e308 has orthogonal columns
// of equal length, hence 1.0, provided that their length is found without overflow.
TEST(MachineNumbers, ConditionNumber) {
  const auto condition = [](const std::string& text) {
    const auto outcome = condition_number_machine(matrix(text), tolerance);
    if (!outcome) return "! " + outcome.error().to_string();
    return show(outcome->condition_number) + " rank " + std::to_string(outcome->numerical_rank);
  };
  const std::string huge = "1" + std::string(400, '0');
  const std::pair<std::string, std::string> cases[] = {
      {condition("integers 2 0; 0 8"), "4.0 rank 2"},
      {condition("rationals 1/2 0; 0 2"), "4.0 rank 2"},
      {condition("machine 1.0 1.0; 1.0 1.0"), "inf rank 1"},
      {condition("machine 0.0"), "inf rank 0"},
      {condition("machine NaN"), "inf rank 1"},
      {condition("machine 1e400 0.0; 0.0 1.0"), "inf rank 2"},
      {condition("machine 1e308 1e308; -1e308 1e308"), "1.0 rank 2"},
      {condition("machine 5e-324 0.0; 0.0 1e-323"), "2.0 rank 2"},
      {condition("complex 0x0"), "inf rank 0"},
      {condition("integers 1 2"), mismatch("SHAPE", "cond_requires_square")},
      {condition("integers " + huge), mismatch("TYPE", "cond_integer_to_f64")},
      {condition("rationals " + huge + "/3"), mismatch("TYPE", "cond_rational_to_f64")},
      {condition("complex 1,0"), "! MORVEX_UNSUPPORTED_OPERATION details={reason=cond_complex_pending}"},
  };
  for (const auto& [got, want] : cases) EXPECT_EQ(got, want);
}

// Reflections from both sides hide a diagonal, and keep its singular values.
TEST(MachineNumbers, ConditionNumberOfKnownSingularValues) {
  Random random;
  for (int round = 0; round < 50; ++round) {
    const uint64_t n = 1 + random.below(12);
    const auto numbers = [&] {
      std::vector<double> all(n);
      // Numbers from 1 up keep the divisor in the reflection from being zero and the condition
      // number finite, at most 1000. The smallest singular value thus stays far above the
      // tolerance.
      for (double& each : all) each = static_cast<double>(random.between(1, 1000));
      return all;
    };
    // Builds I - 2 v v^T / (v^T v), an orthogonal matrix. For v = (1, 1) the square is 2 and the
    // result is 0 -1; -1 0.
    const auto reflection = [&](const std::vector<double>& v) {
      const double square = std::inner_product(v.begin(), v.end(), v.begin(), 0.0);
      return generate({n, n}, [&](uint64_t i, uint64_t j) { return (i == j) - 2 * v[i] * v[j] / square; }).value();
    };
    const std::vector<double> values = numbers();
    const MatrixValue diagonal = *generate({n, n}, [&](uint64_t i, uint64_t j) { return i == j ? values[i] : 0; });
    const MatrixValue half = *matmul(reflection(numbers()), diagonal), a = *matmul(half, reflection(numbers()));
    const double want = std::ranges::max(values) / std::ranges::min(values);
    // The allowed error scales with the expected number, since rounding affects a ratio in
    // proportion to its size.
    EXPECT_NEAR(condition_number_machine(a, tolerance)->condition_number, want, 1e-9 * want);
  }
}

}  // namespace
}  // namespace morvex_engine::linear_algebra
