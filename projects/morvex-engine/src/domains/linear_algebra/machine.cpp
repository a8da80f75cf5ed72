#include "morvex-engine/src/domains/linear_algebra/machine.hpp"

#include <algorithm>
#include <cmath>
#include <limits>
#include <numeric>
#include <span>

#include "morvex-engine/src/domains/linear_algebra/element.hpp"
#include "morvex-engine/src/domains/linear_algebra/ops/access.hpp"
#include "morvex-engine/src/domains/linear_algebra/ops/products.hpp"

namespace morvex_engine::linear_algebra {
namespace {

using enum DiagnosticCode;
using Limits = std::numeric_limits<double>;

constexpr int max_sweeps = 30;
constexpr double singular_ratio = 1e15;  // from here on the smallest singular value is rounding

// Whether a scale can be taken from the number.
bool has_exponent(double x) { return x != 0 && std::isfinite(x); }

// Of the finite ones.
double largest_magnitude(std::span<const double> numbers) {
  double largest = 0;
  for (const double x : numbers) {
    if (std::isfinite(x)) largest = std::max(largest, std::abs(x));
  }
  return largest;
}

int largest_exponent(std::span<const double> numbers) {
  const double largest = largest_magnitude(numbers);
  return largest == 0 ? 0 : std::ilogb(largest);
}

// A square array, row by row, on its way through an elimination or through rotations.
struct Square {
  std::vector<double> entries;
  size_t n;

  double* operator[](size_t row) { return entries.data() + row * n; }

  // Brings the largest entry near 1, away from overflow and underflow. The factor has to be a double itself.
  void normalize() {
    const double factor = std::ldexp(1.0, -std::max(largest_exponent(entries), Limits::min_exponent));
    for (double& entry : entries) entry *= factor;
  }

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

  double row_product(size_t i, size_t j) { return std::inner_product((*this)[i], (*this)[i] + n, (*this)[j], 0.0); }

  // Turns two rows in their plane until they are orthogonal. False if they are already, as far as rounding can tell.
  bool orthogonalize(size_t i, size_t j) {
    double *x = (*this)[i], *y = (*this)[j];
    double xx = 0, yy = 0, xy = 0;
    for (size_t k = 0; k < n; ++k) xx += x[k] * x[k], yy += y[k] * y[k], xy += x[k] * y[k];
    if (std::abs(xy) <= Limits::epsilon() * std::sqrt(static_cast<double>(n) * xx * yy)) return false;
    const double cotangent = (yy - xx) / (2 * xy);  // of twice the angle
    const double tangent = std::copysign(1.0, cotangent) / (std::abs(cotangent) + std::hypot(1.0, cotangent));
    const double cosine = 1 / std::sqrt(1 + tangent * tangent), sine = cosine * tangent;
    for (size_t k = 0; k < n; ++k) {
      const double turned = cosine * x[k] - sine * y[k];
      y[k] = sine * x[k] + cosine * y[k];
      x[k] = turned;
    }
    return true;
  }
};

Result<Square> square_of(const MatrixValue& matrix) {
  if (!matrix.is_machine()) return refusal(TypeMismatch, "lu_requires_machine");
  if (matrix.rows() != matrix.cols()) return refusal(ShapeMismatch, "lu_requires_square");
  return Square{TRY(matrix.to_f64_row_major()), matrix.rows()};
}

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

uint64_t relative_rank(Square a, double tolerance) {
  a.normalize();
  const double bound = tolerance * largest_magnitude(a.entries);
  return echelon_rank(std::move(a), bound);
}

// By the one-sided Jacobi method: rotations keep the singular values, and those of orthogonal rows are their lengths.
double singular_value_ratio(Square a) {
  if (a.n == 0 || !std::ranges::all_of(a.entries, [](double x) { return std::isfinite(x); })) return Limits::infinity();
  a.normalize();
  for (int sweep = 1;; ++sweep) {
    bool turned = false;
    for (size_t i = 0; i < a.n; ++i) {
      for (size_t j = i + 1; j < a.n; ++j) turned |= a.orthogonalize(i, j);
    }
    double longest = 0, shortest = Limits::infinity();
    for (size_t i = 0; i < a.n; ++i) {
      const double length = std::sqrt(a.row_product(i, i));
      longest = std::max(longest, length), shortest = std::min(shortest, length);
    }
    // Further rotations only drive the two apart.
    if (longest >= singular_ratio * shortest) return Limits::infinity();
    if (!turned || sweep == max_sweeps) return longest / shortest;
  }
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

// A system whose entry (i, j) was divided by 2^(row_exponents[i] + col_exponents[j]). Each number is scaled once, by a
// sum of exponents, since one of the two steps alone could leave the range of a double.
struct ScaledSystem {
  std::vector<int> row_exponents, col_exponents;
  MachineLuFactorization factors;

  static Result<ScaledSystem> make(const MatrixValue& matrix, double tolerance) {
    Square a = TRY(square_of(matrix));
    std::vector<int> rows(a.n), cols(a.n);
    for (size_t i = 0; i < a.n; ++i) rows[i] = largest_exponent({a[i], a.n});
    for (size_t j = 0; j < a.n; ++j) cols[j] = column_exponent(rows, [&](size_t i) { return a[i][j]; });
    const auto scaled = [&](uint64_t i, uint64_t j) { return std::ldexp(a[i][j], -rows[i] - cols[j]); };
    MachineLuFactorization factors = TRY(lu_partial_pivot(TRY(generate(matrix.shape(), scaled)), tolerance));
    return ScaledSystem{std::move(rows), std::move(cols), std::move(factors)};
  }

  // The largest one that a column has once its rows are scaled.
  static int column_exponent(std::span<const int> row_exponents, auto entry) {
    std::optional<int> largest;
    for (size_t i = 0; i < row_exponents.size(); ++i) {
      if (has_exponent(entry(i))) largest = std::max(largest, std::optional(std::ilogb(entry(i)) - row_exponents[i]));
    }
    return largest.value_or(0);
  }

  // For one right-hand side of the given system, in place.
  void solve(std::span<double> x) const {
    // A small side is lifted. A large one is lowered only as far as it must be, or its small entries would vanish.
    const int top = column_exponent(row_exponents, [&](size_t i) { return x[i]; });
    const int side = top - std::clamp(top, 0, Limits::max_exponent - 1);
    for (size_t i = 0; i < x.size(); ++i) x[i] = std::ldexp(x[i], -row_exponents[i] - side);
    solve_lu(factors, x);
    for (size_t j = 0; j < x.size(); ++j) x[j] = std::ldexp(x[j], side - col_exponents[j]);
  }
};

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
  double largest = 0, smallest = Limits::infinity();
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
  Square a = TRY(square_of(matrix));
  const uint64_t n = a.n;
  std::vector<uint64_t> pivots;
  uint64_t rank = 0;
  for (uint64_t k = 0; k < n; ++k) {
    pivots.push_back(a.find_pivot(k, k));
    if (std::abs(a[pivots[k]][k]) <= tolerance) continue;
    a.eliminate(k, pivots[k], k);
    ++rank;
  }
  // A skipped step uses up its row, in which a later column may have a pivot.
  if (rank < n) rank = echelon_rank(TRY(square_of(matrix)), tolerance);
  return MachineLuFactorization{TRY(MatrixValue::from_f64_row_major(n, n, std::move(a.entries))), std::move(pivots),
                                rank, tolerance};
}

Result<RankResult> rank_machine(const MatrixValue& a, double tolerance) {
  return RankResult{relative_rank(TRY(square_of(a)), tolerance), AlgorithmGuarantee::Approximate};
}

Result<MachineSolveOutcome> solve_machine(const MatrixValue& a, const MatrixValue& b, double tolerance) {
  const ScaledSystem system = TRY(ScaledSystem::make(a, tolerance));
  const MachineLuFactorization& factors = system.factors;
  if (!b.is_machine()) return refusal(TypeMismatch, "b_must_be_machine");
  if (b.shape() != MatrixShape{a.rows(), 1}) return refusal(ShapeMismatch, "b_shape");
  if (!solvable(factors)) return singular(factors);
  std::vector<double> x = TRY(b.to_f64_row_major());
  system.solve(x);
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
    const ScaledSystem system = TRY(ScaledSystem::make(transpose(b), tolerance));
    if (!solvable(system.factors)) return singular(system.factors);
    rank = system.factors.rank;
    for (uint64_t row = 0; row < a.rows(); ++row) system.solve(std::span(rows).subspan(row * n, n));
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
  const Square square = TRY(square_of(TRY(to_machine(a))));
  return ConditionNumberResult{singular_value_ratio(square), relative_rank(square, tolerance)};
}

}  // namespace morvex_engine::linear_algebra
