// Exact products are computed on integers: whole numbers that fit machine words add up in 128 bits. A matrix of
// fractions is scaled first, each row on the left and each column on the right by the common denominator of its
// entries, so only the finished sums are reduced.
#include "morvex-engine/src/domains/linear_algebra/ops/products.hpp"

#include <algorithm>
#include <bit>
#include <optional>

#include "morvex-engine/src/diagnostics.hpp"
#include "morvex-engine/src/domains/linear_algebra/element.hpp"
#include "morvex-engine/src/domains/linear_algebra/exact/scaled.hpp"
#include "morvex-engine/src/domains/linear_algebra/ops/machine_product.hpp"
#include "morvex-engine/src/domains/linear_algebra/ops/structure.hpp"
#include "morvex-engine/src/prices.hpp"

namespace morvex_engine::linear_algebra {
namespace {

using enum DiagnosticCode;

// One name for all kinds lets hadamard and kronecker use a single generic lambda.
double multiply(double x, double y) { return x * y; }
Integer multiply(const Integer& x, const Integer& y) { return Integer::mul(x, y); }
Rational multiply(const Rational& x, const Rational& y) { return Rational::mul(x, y); }
ExactComplex multiply(const ExactComplex& x, const ExactComplex& y) { return complex_mul(x, y); }

// Below, both factors come as rows: a sum goes along one row of the left and one of the right, which is transposed.

// The entries of a matrix as machine words, row by row.
struct Words {
  std::vector<int64_t> entries;
  uint64_t bits = 0;  // of the largest
};

// None when an entry isn't a whole number below 2^63.
template <class T>
std::optional<Words> words(const StridedView<T>& rows) {
  Words words;
  words.entries.reserve(rows.rows() * rows.cols());
  for (uint64_t row = 0; row < rows.rows(); ++row) {
    for (uint64_t k = 0; k < rows.cols(); ++k) {
      const Integer* whole;
      if constexpr (std::same_as<T, Integer>) {
        whole = &rows(row, k);
      } else {
        // A matrix of fractions can take the fast path too, as long as each entry is whole.
        whole = rows(row, k).is_integer() ? &rows(row, k).numerator() : nullptr;
      }
      // With at most 63 bits in its magnitude the number fits int64_t under either sign, which is
      // why to_i64 is dereferenced below without a test.
      if (!whole || whole->bits() > 63) return std::nullopt;
      words.bits = std::max(words.bits, whole->bits());
      words.entries.push_back(*whole->to_i64());
    }
  }
  return words;
}

// None when a sum could reach 2^127.
template <class T>
std::optional<std::vector<T>> word_product(const StridedView<T>& left, const StridedView<T>& right) {
  // The right side is converted only if the left one passed, so a value in b implies one in a.
  const auto a = words(left), b = a ? words(right) : std::nullopt;
  const uint64_t inner = left.cols();
  // Each product lies below 2 to the sum of both bit counts, and inner lies below
  // 2^bit_width(inner). With 60 bits on each side, 7 are left for the length: 127 terms pass, 128
  // don't.
  if (!b || a->bits + b->bits + std::bit_width(inner) > 127) return std::nullopt;
  std::vector<T> product;
  product.reserve(left.rows() * right.rows());
  for (uint64_t i = 0; i < left.rows(); ++i) {
    for (uint64_t j = 0; j < right.rows(); ++j) {
      // Both factors lie row by row with inner words to a row, so each sum reads two unbroken
      // runs.
      const int64_t *x = a->entries.data() + i * inner, *y = b->entries.data() + j * inner;
      __int128 sum = 0;
      // The cast must come before the multiplication, which would otherwise be done in 64 bits and
      // could overflow.
      for (uint64_t k = 0; k < inner; ++k) sum += static_cast<__int128>(x[k]) * y[k];
      // Negating the unsigned copy gives the absolute value: a sum of -6 is 2^128 - 6 here and
      // becomes 6. When T is Rational, push_back turns the integer into a fraction.
      const auto magnitude = static_cast<unsigned __int128>(sum);
      product.push_back(Integer::from_u128(sum < 0 ? -magnitude : magnitude, sum < 0));
    }
  }
  return product;
}

Result<std::vector<Integer>> exact_product(const StridedView<Integer>& left, const StridedView<Integer>& right,
                                           StepMeter meter) {
  // The fast path spends nothing from the meter; only the loop below is charged.
  if (auto product = word_product(left, right)) return *std::move(product);
  std::vector<Integer> product;
  product.reserve(left.rows() * right.rows());
  for (uint64_t i = 0; i < left.rows(); ++i) {
    for (uint64_t j = 0; j < right.rows(); ++j) {
      Integer sum;
      for (uint64_t k = 0; k < left.cols(); ++k) {
        // Priced anew for each term because sum can grow, and spent before the work, so a budget
        // that runs out stops ahead of the multiplication.
        const uint64_t steps = product_steps(limbs_in(left(i, k)), limbs_in(right(j, k))) + pass_steps(limbs_in(sum));
        if (!meter.spend(1 + steps)) return budget_exceeded();
        sum = Integer::add(sum, Integer::mul(left(i, k), right(j, k)));
      }
      product.push_back(std::move(sum));
    }
  }
  return product;
}

Result<std::vector<Rational>> exact_product(const StridedView<Rational>& left, const StridedView<Rational>& right,
                                            StepMeter meter) {
  if (auto product = word_product(left, right)) return *std::move(product);
  // Each row gets one common denominator; the rows of right are the columns of the original
  // factor. Left (1/2, 1/3) becomes (3, 2) over 6 and right (1/4, 1/2) becomes (1, 2) over 4, so
  // the sum is 7 over 24.
  const Scaled a = TRY(scaled(left, meter)), b = TRY(scaled(right, meter));
  const auto integers = [](const Scaled& from, const StridedView<Rational>& rows) {
    // The view only points into the numerators, so a and b must outlive the product below.
    return StridedView<Integer>(from.numerators.data(), {rows.rows(), rows.cols()}, rows.cols(), 1);
  };
  // The scaled numerators go through the integer overload and so get another chance at machine
  // words.
  std::vector<Integer> sums = TRY(exact_product(integers(a, left), integers(b, right), meter));
  std::vector<Rational> product;
  product.reserve(sums.size());
  for (uint64_t i = 0; i < sums.size(); ++i) {
    // The sums stand row by row, right.rows() to a row. With 3 such rows, sum 7 takes the
    // denominators of left row 2 and right row 1. If right has no rows there are no sums, and
    // nothing is divided by zero.
    const Integer &of_row = a.denominators[i / right.rows()], &of_col = b.denominators[i % right.rows()];
    // A product of n and m limbs has at least n + m - 1 of them, which serves as the size for
    // pricing the multiplication and the reduction.
    const uint64_t size = limbs_in(of_row) + limbs_in(of_col) - 1;
    if (!meter.spend(2 + product_steps(size, size) + gcd_steps(limbs_in(sums[i]), size))) return budget_exceeded();
    product.push_back(Rational::make(std::move(sums[i]), Integer::mul(of_row, of_col)));
  }
  return product;
}

// (a + bi)(c + di), each letter a matrix.
Result<std::vector<ExactComplex>> exact_product(const StridedView<ExactComplex>& left,
                                                const StridedView<ExactComplex>& right, StepMeter meter) {
  // One real component of a complex matrix, packed row by row so that the overload for fractions
  // can take it. Its view points into entries, so the Part must stay alive while the view is used.
  struct Part {
    std::vector<Rational> entries;
    MatrixShape shape;
    StridedView<Rational> view() const { return {entries.data(), shape, shape.cols, 1}; }

    // The pointer to member chooses re or im, so one constructor serves both halves.
    Part(const StridedView<ExactComplex>& rows, Rational ExactComplex::*part) : shape{rows.rows(), rows.cols()} {
      entries.reserve(shape.rows * shape.cols);
      for (uint64_t row = 0; row < shape.rows; ++row) {
        for (uint64_t k = 0; k < shape.cols; ++k) entries.push_back((rows(row, k).*part).clone());
      }
    }
  };
  const Part a(left, &ExactComplex::re), b(left, &ExactComplex::im), c(right, &ExactComplex::re),
      d(right, &ExactComplex::im);
  const auto times = [&](const Part& x, const Part& y) { return exact_product(x.view(), y.view(), meter); };
  // Each of the four products picks its own path, so a zero imaginary part can still go through
  // machine words. The first refusal ends the whole product.
  const auto ac = TRY(times(a, c)), bd = TRY(times(b, d)), ad = TRY(times(a, d)), bc = TRY(times(b, c));
  std::vector<ExactComplex> product;
  product.reserve(ac.size());
  for (size_t i = 0; i < ac.size(); ++i) {
    if (!meter.spend(4 + fraction_steps(ac[i], bd[i]) + fraction_steps(ad[i], bc[i]))) return budget_exceeded();
    // Since i * i is -1, bd is subtracted from the real part, while ad and bc make up the
    // imaginary one.
    product.push_back({Rational::sub(ac[i], bd[i]), Rational::add(ad[i], bc[i])});
  }
  return product;
}

// The components of a vector, for the cross product.
Result<std::array<Rational, 3>> vector3_rationals(const MatrixValue& vector) {
  const MatrixShape shape = vector.shape();
  // This has to hold before the three entries are taken by index below.
  if (shape != MatrixShape{1, 3} && shape != MatrixShape{3, 1}) {
    return refusal(ShapeMismatch, "cross_requires_3_vector").detail("shape", to_string(shape));
  }
  if (vector.parent() == ElementParentKind::ComplexExact) {
    return refusal(UnsupportedOperation, "cross_entry_complex_pending");
  }
  auto entries = TRY(vector.to_rationals_row_major());
  return std::array{std::move(entries[0]), std::move(entries[1]), std::move(entries[2])};
}

}  // namespace

Result<MatrixValue> matmul(const MatrixValue& lhs, const MatrixValue& rhs, StepMeter meter) {
  // Must come before the views: T is taken from lhs and then used to read rhs as well.
  TRY(require_same_element_parent(lhs, rhs));
  const MatrixShape shape = TRY(MatrixShape::matmul(lhs.shape(), rhs.shape()));
  // The size of the result is checked before any entry is computed.
  TRY(element_count(shape.rows, shape.cols));
  return lhs.visit([&]<class T>(const StridedView<T>& left) -> Result<MatrixValue> {
    const StridedView<T> right = rhs.view<T>();
    if constexpr (std::same_as<T, double>) {
      // machine_product takes the right factor as it stands and has no meter, unlike the exact
      // path, which wants it transposed.
      return MatrixValue::from_row_major(shape.rows, shape.cols, machine_product(left, right));
    } else {
      return MatrixValue::from_row_major(shape.rows, shape.cols, TRY(exact_product(left, right.transposed(), meter)));
    }
  });
}

Result<MatrixValue> dot(const MatrixValue& lhs, const MatrixValue& rhs, StepMeter meter) {
  // A row times a column gives a 1 x 1 matrix, not a bare number.
  return matmul(lhs, rhs, meter);
}

Result<MatrixValue> hadamard(const MatrixValue& lhs, const MatrixValue& rhs) {
  return entry_by_entry(lhs, rhs, [](const auto& x, const auto& y) { return multiply(x, y); });
}

Result<MatrixValue> kronecker(const MatrixValue& lhs, const MatrixValue& rhs) {
  TRY(require_same_element_parent(lhs, rhs));
  MatrixShape shape;
  // Each extent is tested by itself, since a wrapped one would pass on as a smaller, wrong shape.
  if (__builtin_mul_overflow(lhs.rows(), rhs.rows(), &shape.rows)) {
    return refusal(ShapeMismatch, "kronecker_rows_overflow");
  }
  if (__builtin_mul_overflow(lhs.cols(), rhs.cols(), &shape.cols)) {
    return refusal(ShapeMismatch, "kronecker_cols_overflow");
  }
  return lhs.visit([&]<class T>(const StridedView<T>& left) {
    const StridedView<T> right = rhs.view<T>();
    return generate(shape, [&](uint64_t row, uint64_t col) {
      // The quotients choose the entry of left, the remainders the place inside its block. With a
      // 2 x 3 right, entry (3, 4) is left (1, 1) times right (1, 1).
      return multiply(left(row / right.rows(), col / right.cols()), right(row % right.rows(), col % right.cols()));
    });
  });
}

Result<MatrixValue> cross(const MatrixValue& lhs, const MatrixValue& rhs) {
  TRY(require_same_element_parent(lhs, rhs));
  // The kinds are equal by now, so testing lhs covers rhs too.
  if (lhs.is_machine()) return refusal(TypeMismatch, "cross_exact_only");
  const auto a = TRY(vector3_rationals(lhs)), b = TRY(vector3_rationals(rhs));
  return generate({1, 3}, [&](uint64_t, uint64_t i) {
    // The other two indices follow i in a cycle, which gets the signs right: for i = 1 they are 2
    // and 0, giving a[2] b[0] - a[0] b[2].
    const uint64_t j = (i + 1) % 3, k = (i + 2) % 3;
    return Rational::sub(Rational::mul(a[j], b[k]), Rational::mul(a[k], b[j]));
  });
}

ExactComplex complex_add(const ExactComplex& x, const ExactComplex& y) {
  return {Rational::add(x.re, y.re), Rational::add(x.im, y.im)};
}
ExactComplex complex_sub(const ExactComplex& x, const ExactComplex& y) {
  return {Rational::sub(x.re, y.re), Rational::sub(x.im, y.im)};
}
ExactComplex complex_mul(const ExactComplex& x, const ExactComplex& y) {
  // For example, (1 + 2i)(3 + 4i) has real part 3 - 8 and imaginary part 4 + 6, so it is -5 + 10i.
  return {Rational::sub(Rational::mul(x.re, y.re), Rational::mul(x.im, y.im)),
          Rational::add(Rational::mul(x.re, y.im), Rational::mul(x.im, y.re))};
}

}  // namespace morvex_engine::linear_algebra
