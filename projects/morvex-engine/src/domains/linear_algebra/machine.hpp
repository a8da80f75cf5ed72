// Rank, condition and linear systems of machine numbers, by LU factorisation with partial pivoting. A pivot that isn't
// larger than the tolerance counts as zero.
#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "morvex-engine/src/domains/linear_algebra/exact/records.hpp"

namespace morvex_engine::linear_algebra {

struct MachineLuFactorization {
  MatrixValue lu;                // U on and above the diagonal, below it the multipliers of L
  std::vector<uint64_t> pivots;  // the row that step k found
  uint64_t rank = 0;
  double tolerance = 0;
};

struct MachineSolveOutcome {
  std::optional<MatrixResult> solution;
  std::optional<double> residual_inf;  // with a solution
  uint64_t rank = 0;
  double tolerance = 0;
  SolveDisposition disposition;
  AlgorithmGuarantee guarantee = AlgorithmGuarantee::Approximate;
  bool operator==(const MachineSolveOutcome&) const = default;
};

struct ConditionNumberResult {
  double condition_number = 0;  // infinity when there is no estimate
  uint64_t numerical_rank = 0;
  AlgorithmGuarantee guarantee = AlgorithmGuarantee::Approximate;
  bool operator==(const ConditionNumberResult&) const = default;
};

Result<MachineLuFactorization> lu_partial_pivot(const MatrixValue& a, double tolerance);
Result<RankResult> rank_machine(const MatrixValue& a, double tolerance);
Result<MachineSolveOutcome> solve_machine(const MatrixValue& a, const MatrixValue& b, double tolerance);  // a x = b
Result<MachineSolveOutcome> right_solve_machine(const MatrixValue& a, const MatrixValue& b,
                                                double tolerance);  // x b = a
// Takes exact matrices too, except complex ones.
Result<ConditionNumberResult> condition_number_machine(const MatrixValue& a, double tolerance);

}  // namespace morvex_engine::linear_algebra
