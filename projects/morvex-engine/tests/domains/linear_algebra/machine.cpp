#include "morvex-engine/src/domains/linear_algebra/machine.hpp"

#include <gtest/gtest.h>

#include <cmath>

#include "base/src/random.hpp"
#include "morvex-engine/src/domains/linear_algebra/element.hpp"
#include "morvex-engine/src/domains/linear_algebra/ops/products.hpp"
#include "morvex-engine/tests/domains/linear_algebra/matrices.hpp"

namespace morvex_engine::linear_algebra {
namespace {

using linear_algebra::show;

constexpr double tolerance = 1e-12;

std::string mismatch(const char* kind, const char* reason) {
  return std::string("! MORVEX_") + kind + "_MISMATCH details={reason=" + reason + "}";
}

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

TEST(MachineNumbers, Pivots) {
  const std::pair<const char*, std::vector<uint64_t>> cases[] = {
      {"machine 1.0 0.0 0.0; -1.0 1.0 0.0; 1.0 0.0 1.0", {0, 1, 2}},  // the upper of equal ones
      {"machine 1.0 0.0 0.0; 2.0 1.0 0.0; -2.0 0.0 1.0", {1, 2, 2}},
      {"machine NaN 0.0; 5.0 1.0", {0, 1}},
  };
  for (const auto& [text, want] : cases) EXPECT_EQ(lu_partial_pivot(view(text), tolerance)->pivots, want) << text;
  EXPECT_EQ(show(lu_partial_pivot(matrix("machine 1.0 2.0; 4.0 4.0"), tolerance)->lu), "machine 4.0 4.0; 0.25 1.0");
}

TEST(MachineNumbers, Rank) {
  const std::pair<const char*, uint64_t> cases[] = {
      {"machine 0x0", 0},
      {"machine 1.0 2.0; 2.0 4.0", 1},
      {"machine 0.0 1.0; 0.0 0.0", 1},  // the pivot isn't on the diagonal
      {"machine 0.0 1.0 0.0; 0.0 0.0 1.0; 0.0 0.0 0.0", 2},
      {"machine 1e-12 0.0; 0.0 1.0", 1},
      {"machine 1.1e-12 0.0; 0.0 1.0", 2},
      {"machine 0.0 1.0; 1.0 0.0", 2},
  };
  for (const auto& [text, want] : cases) {
    EXPECT_EQ(rank_machine(matrix(text), tolerance), (RankResult{want, AlgorithmGuarantee::Approximate})) << text;
  }
  const auto refused = [](const char* text) {
    return "! " + rank_machine(matrix(text), tolerance).error().to_string();
  };
  EXPECT_EQ(refused("integers 1 2"), mismatch("TYPE", "lu_requires_machine"));
  EXPECT_EQ(refused("machine 1.0 2.0"), mismatch("SHAPE", "lu_requires_square"));
}

TEST(MachineNumbers, Solve) {
  const struct {
    const char *a, *b;
    std::string want;
  } cases[] = {
      {"machine 2.0 0.0; 0.0 4.0", "machine 2.0; 4.0",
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
    const auto close = [&](const Result<MachineSolveOutcome>& outcome) {
      ASSERT_TRUE(outcome && outcome->solution);
      EXPECT_LT(*outcome->residual_inf, 1e-9);
    };
    if (condition_number_machine(a, tolerance)->condition_number > 1e3) continue;
    close(solve_machine(a, b, tolerance));
    close(right_solve_machine(generate({rows, n}, entry).value(), a, tolerance));
  }
}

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
      {condition("machine NaN"), "inf rank 1"},
      {condition("complex 0x0"), "inf rank 0"},
      {condition("integers 1 2"), mismatch("SHAPE", "cond_requires_square")},
      {condition("integers " + huge), mismatch("TYPE", "cond_integer_to_f64")},
      {condition("rationals " + huge + "/3"), mismatch("TYPE", "cond_rational_to_f64")},
      {condition("complex 1,0"), "! MORVEX_UNSUPPORTED_OPERATION details={reason=cond_complex_pending}"},
  };
  for (const auto& [got, want] : cases) EXPECT_EQ(got, want);
}

}  // namespace
}  // namespace morvex_engine::linear_algebra
