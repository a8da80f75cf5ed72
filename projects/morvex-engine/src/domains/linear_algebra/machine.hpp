// Rank, condition and linear systems of machine numbers. Eliminations pivot by rows, and a pivot that isn't larger than
// the tolerance counts as zero. No answer hangs on the unit of the data: matrices are scaled first, by powers of two,
// which round nothing.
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
  double condition_number = 0;  // infinity for a singular, an empty and a non-finite matrix
  uint64_t numerical_rank = 0;
  AlgorithmGuarantee guarantee = AlgorithmGuarantee::Approximate;
  bool operator==(const ConditionNumberResult&) const = default;
};

Result<MachineLuFactorization> lu_partial_pivot(const MatrixValue& a, double tolerance);
// The tolerance is a share of the largest entry.
Result<RankResult> rank_machine(const MatrixValue& a, double tolerance);
// Each equation, and then each unknown, is scaled so that its largest coefficient is near 1. Tolerance, rank and
// conditioning are those of the scaled matrix; the residual is that of the given one.
Result<MachineSolveOutcome> solve_machine(const MatrixValue& a, const MatrixValue& b, double tolerance);  // a x = b
Result<MachineSolveOutcome> right_solve_machine(const MatrixValue& a, const MatrixValue& b,
                                                double tolerance);  // x b = a
// The largest singular value over the smallest; the tolerance is that of the rank. Takes exact matrices too, except
// complex ones.
Result<ConditionNumberResult> condition_number_machine(const MatrixValue& a, double tolerance);

}  // namespace morvex_engine::linear_algebra
