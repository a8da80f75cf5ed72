#include "morvex-engine/src/domains/linear_algebra/machine.hpp"

#include <algorithm>
#include <cmath>
#include <limits>
#include <span>

#include "morvex-engine/src/domains/linear_algebra/element.hpp"
#include "morvex-engine/src/domains/linear_algebra/ops/access.hpp"
#include "morvex-engine/src/domains/linear_algebra/ops/products.hpp"

namespace morvex_engine::linear_algebra {
namespace {

using enum DiagnosticCode;

// A square array, row by row, on its way through an elimination.
struct Square {
  std::vector<double> entries;
  size_t n;

  double* operator[](size_t row) { return entries.data() + row * n; }

  // The largest magnitude at or below a place; the upper row among equal ones. A NaN in the place itself stays.
  size_t find_pivot(size_t row, size_t col) {
    size_t best = row;
    for (size_t i = row + 1; i < n; ++i) {
      if (std::abs((*this)[i][col]) > std::abs((*this)[best][col])) best = i;
    }
    return best;
  }

  // Exchanges the rows and takes multiples of the upper one from those below it, behind the column. In the column
  // itself the multipliers stay.
  void eliminate(size_t row, size_t pivot, size_t col) {
    if (pivot != row) std::swap_ranges((*this)[row], (*this)[row] + n, (*this)[pivot]);
    const double* upper = (*this)[row];
    for (size_t i = row + 1; i < n; ++i) {
      double* lower = (*this)[i];
      const double factor = lower[col] /= upper[col];
      for (size_t j = col + 1; j < n; ++j) lower[j] -= upper[j] * factor;
    }
  }
};

// The pivots of a row echelon form, where a column without one uses up no row.
uint64_t echelon_rank(Square a, double tolerance) {
  size_t row = 0;
  for (size_t col = 0; col < a.n && row < a.n; ++col) {
    const size_t pivot = a.find_pivot(row, col);
    if (std::abs(a[pivot][col]) <= tolerance) continue;
    a.eliminate(row++, pivot, col);
  }
  return row;
}

bool solvable(const MachineLuFactorization& factors) { return factors.rank == factors.lu.rows(); }

MachineSolveOutcome singular(const MachineLuFactorization& factors) {
  return {std::nullopt, std::nullopt, factors.rank, factors.tolerance, {SolveDisposition::Kind::Singular}};
}

// Solves for one right-hand side in place.
void solve_lu(const MachineLuFactorization& factors, std::span<double> x) {
  const auto lu = factors.lu.view<double>();
  const size_t n = x.size();
  for (size_t k = 0; k < n; ++k) std::swap(x[k], x[factors.pivots[k]]);
  for (size_t i = 1; i < n; ++i) {
    for (size_t j = 0; j < i; ++j) x[i] -= lu(i, j) * x[j];
  }
  for (size_t i = n; i-- > 0;) {
    for (size_t j = i + 1; j < n; ++j) x[i] -= lu(i, j) * x[j];
    x[i] /= lu(i, i);
  }
}

// The largest difference, where it is a number.
double largest_difference(const MatrixValue& a, const MatrixValue& b) {
  const auto x = a.view<double>(), y = b.view<double>();
  double largest = 0;
  for (uint64_t row = 0; row < a.rows(); ++row) {
    for (uint64_t col = 0; col < a.cols(); ++col) {
      const double difference = std::abs(x(row, col) - y(row, col));
      if (difference > largest) largest = difference;
    }
  }
  return largest;
}

// The ratio of the largest to the smallest pivot. None for a singular matrix, and when no pivot is a number.
std::optional<double> conditioning_from_u_diag(const MachineLuFactorization& factors) {
  if (!solvable(factors)) return std::nullopt;
  const auto lu = factors.lu.view<double>();
  double largest = 0, smallest = std::numeric_limits<double>::infinity();
  for (uint64_t i = 0; i < lu.rows(); ++i) {
    const double pivot = std::abs(lu(i, i));
    if (pivot > largest) largest = pivot;
    if (pivot < smallest) smallest = pivot;
  }
  if (std::isinf(smallest)) return std::nullopt;
  return largest / smallest;
}

Result<MatrixValue> to_machine(const MatrixValue& matrix) {
  return matrix.visit([&]<class T>(const StridedView<T>& entries) -> Result<MatrixValue> {
    if constexpr (std::same_as<T, double>) {
      return matrix;
    } else {
      return generate(matrix.shape(), [&](uint64_t row, uint64_t col) -> Result<double> {
        if constexpr (std::same_as<T, ExactComplex>) {
          return refusal(UnsupportedOperation, "cond_complex_pending");
        } else {
          if (const auto value = entries(row, col).to_f64_approximate()) return *value;
          return refusal(TypeMismatch, std::same_as<T, Integer> ? "cond_integer_to_f64" : "cond_rational_to_f64");
        }
      });
    }
  });
}

}  // namespace

Result<MachineLuFactorization> lu_partial_pivot(const MatrixValue& matrix, double tolerance) {
  if (!matrix.is_machine()) return refusal(TypeMismatch, "lu_requires_machine");
  if (matrix.rows() != matrix.cols()) return refusal(ShapeMismatch, "lu_requires_square");
  const uint64_t n = matrix.rows();
  Square a{TRY(matrix.to_f64_row_major()), n};
  std::vector<uint64_t> pivots;
  uint64_t rank = 0;
  for (uint64_t k = 0; k < n; ++k) {
    pivots.push_back(a.find_pivot(k, k));
    if (std::abs(a[pivots[k]][k]) <= tolerance) continue;
    a.eliminate(k, pivots[k], k);
    ++rank;
  }
  // A skipped step uses up its row, in which a later column may have a pivot.
  if (rank < n) rank = echelon_rank({TRY(matrix.to_f64_row_major()), n}, tolerance);
  return MachineLuFactorization{TRY(MatrixValue::from_f64_row_major(n, n, std::move(a.entries))), std::move(pivots),
                                rank, tolerance};
}

Result<RankResult> rank_machine(const MatrixValue& a, double tolerance) {
  return RankResult{TRY(lu_partial_pivot(a, tolerance)).rank, AlgorithmGuarantee::Approximate};
}

Result<MachineSolveOutcome> solve_machine(const MatrixValue& a, const MatrixValue& b, double tolerance) {
  const MachineLuFactorization factors = TRY(lu_partial_pivot(a, tolerance));
  if (!b.is_machine()) return refusal(TypeMismatch, "b_must_be_machine");
  if (b.shape() != MatrixShape{a.rows(), 1}) return refusal(ShapeMismatch, "b_shape");
  if (!solvable(factors)) return singular(factors);
  std::vector<double> x = TRY(b.to_f64_row_major());
  solve_lu(factors, x);
  MatrixResult solution = TRY(MatrixValue::from_f64_row_major(a.rows(), 1, std::move(x)));
  solution.residual_inf = largest_difference(TRY(matmul(a, solution.value)), b);
  solution.conditioning = conditioning_from_u_diag(factors);
  const auto residual = solution.residual_inf;
  return MachineSolveOutcome{std::move(solution), residual, factors.rank, tolerance, {}};
}

Result<MachineSolveOutcome> right_solve_machine(const MatrixValue& a, const MatrixValue& b, double tolerance) {
  if (!a.is_machine() || !b.is_machine()) return refusal(TypeMismatch, "right_solve_machine_requires_machine");
  if (a.cols() != b.cols()) return refusal(ShapeMismatch, "right_solve_cols_mismatch");
  if (b.rows() != a.cols()) return refusal(ShapeMismatch, "right_solve_b_requires_square");
  const uint64_t n = a.cols();
  std::vector<double> rows = TRY(a.to_f64_row_major());  // each becomes the solution for it
  uint64_t rank = n;
  if (a.rows() != 0) {  // without a row, any matrix will do
    const MachineLuFactorization factors = TRY(lu_partial_pivot(transpose(b), tolerance));
    if (!solvable(factors)) return singular(factors);
    rank = factors.rank;
    for (uint64_t row = 0; row < a.rows(); ++row) solve_lu(factors, std::span(rows).subspan(row * n, n));
  }
  // Held column by column, as solutions of the transposed system.
  const MatrixValue x = TRY(MatrixValue::from_f64_row_major(a.rows(), n, std::move(rows)));
  MatrixResult solution = transpose(TRY(transpose(x).materialize_row_major()));
  solution.residual_inf = largest_difference(TRY(matmul(x, b)), a);
  const auto residual = solution.residual_inf;
  return MachineSolveOutcome{std::move(solution), residual, rank, tolerance, {}};
}

Result<ConditionNumberResult> condition_number_machine(const MatrixValue& a, double tolerance) {
  if (a.rows() != a.cols()) return refusal(ShapeMismatch, "cond_requires_square");
  const MachineLuFactorization factors = TRY(lu_partial_pivot(TRY(to_machine(a)), tolerance));
  return ConditionNumberResult{conditioning_from_u_diag(factors).value_or(std::numeric_limits<double>::infinity()),
                               factors.rank};
}

}  // namespace morvex_engine::linear_algebra
