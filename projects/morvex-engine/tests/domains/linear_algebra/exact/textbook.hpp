// The second way to the same answer: Gauss and Jordan's elimination on fractions as textbooks have it, and matrices to
// try it on.
#pragma once

#include <vector>

#include "base/src/random.hpp"
#include "morvex-engine/src/domains/linear_algebra/element.hpp"
#include "morvex-engine/src/domains/linear_algebra/ops/products.hpp"

namespace morvex_engine::linear_algebra {

struct Textbook {
  std::vector<Rational> entries;  // of the reduced form
  std::vector<uint64_t> pivot_cols;
  Rational determinant = Rational::one();

  explicit Textbook(const MatrixValue& matrix) : entries(matrix.to_rationals_row_major().value()) {
    const uint64_t rows = matrix.rows(), cols = matrix.cols();
    const auto at = [&](uint64_t row, uint64_t col) -> Rational& { return entries[row * cols + col]; };
    for (uint64_t col = 0; col < cols; ++col) {
      const uint64_t row = pivot_cols.size();
      uint64_t found = row;
      while (found < rows && at(found, col).is_zero()) ++found;
      if (found == rows) {
        determinant = Rational();
        continue;
      }
      if (found != row) {
        determinant = Rational::neg(determinant);
        for (uint64_t j = 0; j < cols; ++j) std::swap(at(row, j), at(found, j));
      }
      const Rational pivot = at(row, col).clone();
      determinant = Rational::mul(determinant, pivot);
      for (uint64_t j = 0; j < cols; ++j) at(row, j) = Rational::try_div(at(row, j), pivot).value();
      for (uint64_t i = 0; i < rows; ++i) {
        const Rational factor = at(i, col).clone();
        if (i == row || factor.is_zero()) continue;
        for (uint64_t j = 0; j < cols; ++j) at(i, j) = Rational::sub(at(i, j), Rational::mul(factor, at(row, j)));
      }
      pivot_cols.push_back(col);
    }
  }
};

// Few different numbers, so that zeros and dependent rows are frequent; words at their limits; fractions; many factors
// of two; and numbers of hundreds of words.
inline Rational random_rational(Random& random, uint64_t kind) {
  const auto word = [&] { return Integer(static_cast<int64_t>(random.corner())); };
  switch (kind) {
    case 0:
      return Integer(random.between(-2, 2));
    case 1:
      return word();
    case 2:
      return Rational::make(random.between(-50, 50), random.between(1, 12));
    case 3:
      return Integer(random.between(-9, 9) * (int64_t{1} << random.below(50)));
    default: {
      Integer product = word();
      for (uint64_t i = random.below(200); i > 0; --i) product = Integer::mul(product, random() | 1);
      return product;
    }
  }
}

inline MatrixValue random_matrix(Random& random, uint64_t rows, uint64_t cols) {
  const uint64_t kind = random.below(random.one_in(10) ? 5 : 4);
  const auto entries = [&](uint64_t m, uint64_t n) {
    return generate({m, n}, [&](uint64_t, uint64_t) { return random_rational(random, kind); }).value();
  };
  if (!random.one_in(3)) return entries(rows, cols);
  const uint64_t rank = random.below(std::min(rows, cols) + 1);  // at most
  return matmul(entries(rows, rank), entries(rank, cols)).value();
}

}  // namespace morvex_engine::linear_algebra
