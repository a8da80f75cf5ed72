/*
 * Finds eigenvalues, eigenvectors and exponentials by closed formulas, without iteration. Diagonal
 * matrices are tested for before the special 2 x 2 ones, so the 2 x 2 branches can count on a
 * nonzero entry off the diagonal. Eigenvalues and eigenvectors draw on the same helpers, which
 * keeps them in the same order. The exponential reads exact entries but answers in doubles.
 */
#include "morvex-engine/src/domains/linear_algebra/exact/eigen.hpp"

#include <algorithm>
#include <cmath>

#include "morvex-engine/src/domains/linear_algebra/element.hpp"
#include "morvex-engine/src/domains/linear_algebra/exact/scalars.hpp"
#include "morvex-engine/src/domains/linear_algebra/ops/access.hpp"

namespace morvex_engine::linear_algebra {
namespace {

using enum DiagnosticCode;

constexpr MatrixShape two_by_two{2, 2};

// Of a matrix that isn't a machine one.
Result<Rational> entry_rational(const MatrixValue& matrix, uint64_t row, uint64_t col) {
  return matrix.visit([&]<class T>(const StridedView<T>& entries) -> Result<Rational> {
    if constexpr (WidensTo<T, Rational>) {
      return widened<Rational>(entries(row, col));
    } else {
      // Callers turn machine matrices away first, since a double would also end in this refusal,
      // which is meant for complex entries.
      return refusal(UnsupportedOperation, "eigen_entry_complex_pending");
    }
  });
}

struct DiagonalEntry {
  Rational value;
  // The row and column the value came from, which tells the unit vector that belongs to it.
  uint64_t position;
};

// The largest first; equal ones keep their order.
Result<std::vector<DiagonalEntry>> diagonal_descending(const MatrixValue& matrix) {
  if (matrix.is_machine()) return refusal(TypeMismatch, "eigen_exact_rejects_machine");
  if (matrix.rows() != matrix.cols()) return refusal(ShapeMismatch, "eigen_requires_square");
  std::vector<DiagonalEntry> diagonal;
  for (uint64_t i = 0; i < matrix.rows(); ++i) diagonal.push_back({TRY(entry_rational(matrix, i, i)), i});
  std::ranges::stable_sort(diagonal, std::greater(), &DiagonalEntry::value);
  return diagonal;
}

// [[a, b], [b, d]] with b != 0, and its eigenvalues.
struct Symmetric2x2 {
  Rational a, b, larger, smaller;

  static Result<Symmetric2x2> of(const MatrixValue& matrix) {
    if (matrix.is_machine()) return refusal(TypeMismatch, "eigen_exact_rejects_machine");
    Rational a = TRY(entry_rational(matrix, 0, 0)), b = TRY(entry_rational(matrix, 0, 1));
    const Rational d = TRY(entry_rational(matrix, 1, 1));
    // The eigenvalues are half of the trace plus or minus the root of (a - d)^2 + (2b)^2. For [[1,
    // 2], [2, 1]] the trace is 2 and the root of 0 + 16 is 4, which gives 3 and -1.
    const Rational trace = Rational::add(a, d), difference = Rational::sub(a, d), twice_b = Rational::add(b, b);
    const auto root =
        perfect_sqrt_rational(Rational::add(Rational::mul(difference, difference), Rational::mul(twice_b, twice_b)));
    // A sum of squares can't be negative, so what fails here is an irrational root, as for [[1,
    // 1], [1, 0]] with the root of 5.
    if (!root) return refusal(UnsupportedOperation, "eigen_discriminant_non_perfect_square");
    const Rational half = Rational::make(1, 2);
    return Symmetric2x2{std::move(a), std::move(b), Rational::mul(Rational::add(trace, *root), half),
                        Rational::mul(Rational::sub(trace, *root), half)};
  }

  // (b, eigenvalue - a), without common factors if it is whole, and with a positive first component.
  std::pair<Rational, Rational> eigenvector(const Rational& eigenvalue) const {
    // The first row of the matrix less the eigenvalue, times this pair, is (a - eigenvalue) * b +
    // b * (eigenvalue - a) = 0. As b isn't 0, the pair is never the zero vector.
    Rational x = b.clone(), y = Rational::sub(eigenvalue, a);
    Integer divisor = 1;
    // For [[1, -2], [-2, 1]] and the eigenvalue 3 the pair is (-2, 2): the gcd 2 becomes -2 by the
    // sign of x, and the result is (1, -1). A pair with a fraction in it keeps the divisor 1 or
    // -1, so at most its signs change.
    if (x.is_integer() && y.is_integer()) divisor = Integer::gcd(x.numerator(), y.numerator());
    if (x.is_negative()) divisor = Integer::neg(divisor);
    const Rational factor = Rational::make(1, std::move(divisor));
    return {Rational::mul(x, factor), Rational::mul(y, factor)};
  }
};

}  // namespace

Result<MatrixValue> eigenvalues_exact(const MatrixValue& matrix) {
  std::vector<Rational> values;
  if (is_diagonal(matrix)) {
    for (DiagonalEntry& entry : TRY(diagonal_descending(matrix))) values.push_back(std::move(entry.value));
  } else if (matrix.shape() == two_by_two && is_symmetric(matrix)) {
    Symmetric2x2 symmetric = TRY(Symmetric2x2::of(matrix));
    values.push_back(std::move(symmetric.larger));
    values.push_back(std::move(symmetric.smaller));
  } else if (matrix.rows() != matrix.cols()) {
    return refusal(ShapeMismatch, "eigen_requires_square");
  } else {
    return refusal(UnsupportedOperation, "eigen_exact_supported_cases_only");
  }
  const uint64_t count = values.size();
  return MatrixValue::from_rationals_row_major(1, count, std::move(values));
}

Result<MatrixValue> eigenvectors_exact(const MatrixValue& matrix) {
  if (is_diagonal(matrix)) {
    const auto diagonal = TRY(diagonal_descending(matrix));
    return generate(matrix.shape(), [&](uint64_t row, uint64_t col) {
      // Row 0 belongs to the largest value: the diagonal 2, 5 gives the rows (0, 1) and (1, 0).
      return col == diagonal[row].position ? Rational::one() : Rational();
    });
  }
  if (matrix.shape() == two_by_two && is_symmetric(matrix)) {
    const Symmetric2x2 symmetric = TRY(Symmetric2x2::of(matrix));
    return generate(two_by_two, [&](uint64_t row, uint64_t col) {
      // The pair is worked out anew for each entry, so moving one half out takes nothing from the
      // next.
      auto [x, y] = symmetric.eigenvector(row == 0 ? symmetric.larger : symmetric.smaller);
      return col == 0 ? std::move(x) : std::move(y);
    });
  }
  return refusal(UnsupportedOperation, "eigenvectors_exact_supported_cases_only");
}

Result<MatrixValue> matrix_exp_exact(const MatrixValue& matrix) {
  if (matrix.is_machine()) return refusal(TypeMismatch, "matrix_exp_exact_rejects_machine");
  if (is_diagonal(matrix)) {
    if (matrix.rows() != matrix.cols()) return refusal(ShapeMismatch, "matrix_exp_requires_square");
    return generate(matrix.shape(), [&](uint64_t row, uint64_t col) -> Result<double> {
      if (row != col) return 0.0;
      const auto exponent = TRY(entry_rational(matrix, row, col)).to_f64_approximate();
      if (!exponent) return refusal(UnsupportedOperation, "matrix_exp_diagonal_not_machine_representable");
      return std::exp(*exponent);
    });
  }
  if (matrix.shape() != two_by_two) return refusal(UnsupportedOperation, "matrix_exp_supported_cases_only");
  // [[0, t], [-t, 0]] is the exponent of a rotation.
  const Rational a = TRY(entry_rational(matrix, 0, 0)), b = TRY(entry_rational(matrix, 0, 1));
  const Rational c = TRY(entry_rational(matrix, 1, 0)), d = TRY(entry_rational(matrix, 1, 1));
  if (!a.is_zero() || !d.is_zero() || !Rational::add(b, c).is_zero()) {
    return refusal(UnsupportedOperation, "matrix_exp_skew_2x2_only");
  }
  const auto angle = b.to_f64_approximate();
  if (!angle) return refusal(UnsupportedOperation, "matrix_exp_theta_not_machine_representable");
  // The square of this matrix is -t^2 times the identity, so in the power series the even terms
  // add up to cos t on the diagonal and the odd ones to sin t and -sin t beside it.
  const double sine = std::sin(*angle), cosine = std::cos(*angle);
  return MatrixValue::from_f64_row_major(2, 2, {cosine, sine, -sine, cosine});
}

}  // namespace morvex_engine::linear_algebra
