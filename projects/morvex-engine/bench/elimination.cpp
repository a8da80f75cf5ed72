// Determinants next to a textbook's elimination and to the same elimination on GMP's integers; how the time grows with
// the matrix, and what an inverse takes.
#include <cstdio>
#include <cstdlib>
#include <vector>

#include "base/src/measure.hpp"
#include "base/src/random.hpp"
#include "morvex-engine/src/domains/linear_algebra/exact/eliminate.hpp"
#include "morvex-engine/src/domains/linear_algebra/exact/solve.hpp"

#if __has_include(<gmp.h>)
#include <gmp.h>
#endif

namespace {

using namespace morvex_engine::linear_algebra;
using morvex_engine::Integer;
using morvex_engine::Rational;

MatrixValue random_square(Random& random, size_t n, int64_t largest = 99) {
  std::vector<Integer> entries;
  // The entries are drawn row by row, so the matrix depends on how much was drawn from random
  // before.
  for (size_t i = 0; i < n * n; ++i) entries.push_back(random.between(-largest, largest));
  return MatrixValue::from_integers_row_major(n, n, std::move(entries)).value();
}

double determinant(const MatrixValue& matrix) {
  return best_time([&] { keep(det_bareiss(matrix)); });
}

// Plain Gaussian elimination: the determinant is the product of the pivots, negated for each
// exchange of rows. For the rows (0, 2) and (3, 4), the exchange gives -1, the pivots 3 and 2, and
// the result is -6.
Rational textbook_determinant(const MatrixValue& matrix) {
  const size_t n = matrix.rows();
  std::vector<Rational> a = matrix.to_rationals_row_major().value();
  Rational determinant = Rational::one();
  for (size_t k = 0; k < n; ++k) {
    size_t found = k;
    while (found < n && a[found * n + k].is_zero()) ++found;
    // No entry from row k down is left to divide by, so the matrix is singular.
    if (found == n) return {};
    if (found != k) {
      std::swap_ranges(&a[k * n], &a[k * n] + n, &a[found * n]);
      determinant = Rational::neg(determinant);
    }
    determinant = Rational::mul(determinant, a[k * n + k]);
    for (size_t i = k + 1; i < n; ++i) {
      // The factor is taken before the inner loop, whose first step, j = k, overwrites the entry
      // it comes from.
      const Rational factor = Rational::try_div(a[i * n + k], a[k * n + k]).value();
      for (size_t j = k; j < n; ++j) a[i * n + j] = Rational::sub(a[i * n + j], Rational::mul(factor, a[k * n + j]));
    }
  }
  return determinant;
}

#if __has_include(<gmp.h>)
// The text of the determinant, for a matrix that needs no exchange of rows.
std::string gmp_determinant(const MatrixValue& matrix) {
  const size_t n = matrix.rows();
  std::vector<__mpz_struct> a(n * n);
  // Entry i lies in row i / n and column i % n. Each must fit in 64 bits, since the optional is
  // read without a check.
  for (size_t i = 0; i < a.size(); ++i) mpz_init_set_si(&a[i], *matrix.view<Integer>()(i / n, i % n).to_i64());
  for (size_t k = 0; k + 1 < n; ++k) {
    for (size_t i = k + 1; i < n; ++i) {
      // Column k is left as it is, because a[i * n + k] is needed for each j of the row. Later
      // steps read nothing below the diagonal in it.
      for (size_t j = k + 1; j < n; ++j) {
        mpz_mul(&a[i * n + j], &a[i * n + j], &a[k * n + k]);
        mpz_submul(&a[i * n + j], &a[i * n + k], &a[k * n + j]);
        // The pivot of the step before divides the new entry without remainder, which mpz_divexact
        // requires. This keeps the numbers short without fractions. The first step has no earlier
        // pivot.
        if (k > 0) mpz_divexact(&a[i * n + j], &a[i * n + j], &a[(k - 1) * n + k - 1]);
      }
    }
  }
  // After the last step the bottom right entry is the determinant itself: the rows (2, 3) and (4,
  // 5) leave 5 * 2 - 4 * 3 = -2. Given a null pointer, GMP allocates the text, and the caller must
  // free it.
  char* digits = mpz_get_str(nullptr, 10, &a.back());
  std::string text = digits;
  std::free(digits);
  for (auto& number : a) mpz_clear(&number);
  return text;
}
#endif

// A ratio of times means nothing if the two methods disagree, so a difference ends the program.
void require_same(bool same) {
  if (same) return;
  std::puts("the determinants differ");
  std::exit(1);
}

}  // namespace

int main() {
  // With a fixed seed, the order of the draws below decides which matrices are measured.
  Random random(1);
  const MatrixValue matrix = random_square(random, 50);
  const double time = determinant(matrix);
  require_same(textbook_determinant(matrix) == det_bareiss(matrix)->value);
  print_ratio("determinant, 50 x 50 / textbook elimination on fractions",
              time / best_time([&] { keep(textbook_determinant(matrix)); }, 3), 1. / 10);
#if __has_include(<gmp.h>)
  require_same(gmp_determinant(matrix) == det_bareiss(matrix)->value.to_wire_string());
  print_ratio("determinant, 50 x 50 / GMP", time / best_time([&] { keep(gmp_determinant(matrix)); }), 2);
#endif
  std::vector<Integer> diagonal(600 * 600);
  // Row i, column i is at 600 * i + i. For i = 2 that is 1202, which gets 3.
  for (int64_t i = 0; i < 600; ++i) diagonal[601 * i] = i + 1;
  print_ratio("determinant, the diagonal 1 to 600 / 100 x 100 digits",
              determinant(MatrixValue::from_integers_row_major(600, 600, std::move(diagonal)).value()) /
                  determinant(random_square(random, 100, 9)),
              60);
  // Twice the side means about eight times the updates of an elimination, on integers that grow
  // longer as well.
  print_ratio("determinant, 100 x 100 / 50 x 50", determinant(random_square(random, 100)) / time, 18);

  const MatrixValue smaller = random_square(random, 30);
  print_ratio("inverse, 30 x 30 / determinant", best_time([&] { keep(invert_exact(smaller)); }) / determinant(smaller),
              15);
}
