// Exact products are computed on integers. A matrix of fractions is scaled first, each row on the left and each column
// on the right by the common denominator of its entries, so only the finished sums are fractions again. Entries that
// fit a machine word are summed in 128 bits.
#include "morvex-engine/src/domains/linear_algebra/ops/products.hpp"

#include <algorithm>
#include <bit>
#include <optional>

#include "morvex-engine/src/domains/linear_algebra/element.hpp"
#include "morvex-engine/src/domains/linear_algebra/ops/machine_product.hpp"
#include "morvex-engine/src/domains/linear_algebra/ops/structure.hpp"

namespace morvex_engine::linear_algebra {
namespace {

using enum DiagnosticCode;

double multiply(double x, double y) { return x * y; }
Integer multiply(const Integer& x, const Integer& y) { return Integer::mul(x, y); }
Rational multiply(const Rational& x, const Rational& y) { return Rational::mul(x, y); }
ExactComplex multiply(const ExactComplex& x, const ExactComplex& y) { return complex_mul(x, y); }

// A list of lines of equal length: the rows of the left factor, or the columns of the right one.
template <class T>
struct Lines {
  std::vector<T> entries;
  uint64_t count, length;

  std::span<const T> operator[](uint64_t line) const { return std::span(entries).subspan(line * length, length); }
};

template <class T, class F>
Lines<std::invoke_result_t<F, const T&>> lines_of(const StridedView<T>& view, bool columns, F&& convert) {
  Lines<std::invoke_result_t<F, const T&>> lines{
      {}, columns ? view.cols() : view.rows(), columns ? view.rows() : view.cols()};
  lines.entries.reserve(lines.count * lines.length);
  for (uint64_t line = 0; line < lines.count; ++line) {
    for (uint64_t i = 0; i < lines.length; ++i) {
      lines.entries.push_back(convert(columns ? view(i, line) : view(line, i)));
    }
  }
  return lines;
}

uint64_t largest_bits(const Lines<Integer>& lines) {
  uint64_t bits = 0;
  for (const Integer& entry : lines.entries) bits = std::max(bits, entry.bits());
  return bits;
}

// The products of each line on the left with each on the right.
std::vector<Integer> integer_product(const Lines<Integer>& left, const Lines<Integer>& right) {
  std::vector<Integer> product;
  product.reserve(left.count * right.count);
  const uint64_t left_bits = largest_bits(left), right_bits = largest_bits(right);
  if (std::max(left_bits, right_bits) < 64 && left_bits + right_bits + std::bit_width(left.length) < 128) {
    const auto words = [](const Lines<Integer>& lines) {
      Lines<int64_t> words{{}, lines.count, lines.length};
      words.entries.reserve(lines.entries.size());
      for (const Integer& entry : lines.entries) words.entries.push_back(*entry.to_i64());
      return words;
    };
    const Lines<int64_t> a = words(left), b = words(right);
    for (uint64_t i = 0; i < a.count; ++i) {
      for (uint64_t j = 0; j < b.count; ++j) {
        const int64_t *x = a[i].data(), *y = b[j].data();
        __int128 sum = 0;
        for (uint64_t k = 0; k < a.length; ++k) sum += static_cast<__int128>(x[k]) * y[k];
        const auto magnitude = static_cast<unsigned __int128>(sum);
        product.push_back(Integer::from_u128(sum < 0 ? -magnitude : magnitude, sum < 0));
      }
    }
    return product;
  }
  for (uint64_t i = 0; i < left.count; ++i) {
    for (uint64_t j = 0; j < right.count; ++j) {
      Integer sum;
      for (uint64_t k = 0; k < left.length; ++k) sum = Integer::add(sum, Integer::mul(left[i][k], right[j][k]));
      product.push_back(std::move(sum));
    }
  }
  return product;
}

// Fractions as integers over one denominator for each line.
struct Scaled {
  Lines<Integer> numerators;
  std::vector<Integer> denominators;
};

Scaled scaled(const Lines<Rational>& lines) {
  Scaled result{{{}, lines.count, lines.length}, {}};
  result.numerators.entries.reserve(lines.entries.size());
  for (uint64_t line = 0; line < lines.count; ++line) {
    Integer common = 1;
    for (const Rational& entry : lines[line]) {
      if (entry.is_integer() || entry.denominator() == common) continue;
      const Integer shared = Integer::gcd(common, entry.denominator());
      common = Integer::mul(common, *Integer::div(entry.denominator(), shared));
    }
    for (const Rational& entry : lines[line]) {
      result.numerators.entries.push_back(
          common.is_one() ? entry.numerator().clone()
                          : Integer::mul(entry.numerator(), *Integer::div(common, entry.denominator())));
    }
    result.denominators.push_back(std::move(common));
  }
  return result;
}

std::vector<Rational> rational_product(const Lines<Rational>& left, const Lines<Rational>& right) {
  const Scaled a = scaled(left), b = scaled(right);
  std::vector<Integer> numerators = integer_product(a.numerators, b.numerators);
  std::vector<Rational> product;
  product.reserve(numerators.size());
  for (uint64_t i = 0; i < numerators.size(); ++i) {
    const Integer &x = a.denominators[i / right.count], &y = b.denominators[i % right.count];
    product.push_back(x.is_one() && y.is_one() ? Rational(std::move(numerators[i]))
                                               : Rational::make(std::move(numerators[i]), Integer::mul(x, y)));
  }
  return product;
}

// (a + bi)(c + di), each letter a matrix.
std::vector<ExactComplex> complex_product(const StridedView<ExactComplex>& lhs, const StridedView<ExactComplex>& rhs) {
  const auto real = [](const ExactComplex& entry) { return entry.re.clone(); };
  const auto imaginary = [](const ExactComplex& entry) { return entry.im.clone(); };
  const Lines<Rational> a = lines_of(lhs, false, real), b = lines_of(lhs, false, imaginary);
  const Lines<Rational> c = lines_of(rhs, true, real), d = lines_of(rhs, true, imaginary);
  const std::vector<Rational> ac = rational_product(a, c), bd = rational_product(b, d), ad = rational_product(a, d),
                              bc = rational_product(b, c);
  std::vector<ExactComplex> product;
  product.reserve(ac.size());
  for (size_t i = 0; i < ac.size(); ++i) product.push_back({Rational::sub(ac[i], bd[i]), Rational::add(ad[i], bc[i])});
  return product;
}

// The components of a vector, for the cross product.
Result<std::array<Rational, 3>> vector3_rationals(const MatrixValue& vector) {
  const MatrixShape shape = vector.shape();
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

Result<MatrixValue> matmul(const MatrixValue& lhs, const MatrixValue& rhs) {
  TRY(require_same_element_parent(lhs, rhs));
  const MatrixShape shape = TRY(MatrixShape::matmul(lhs.shape(), rhs.shape()));
  TRY(element_count(shape.rows, shape.cols));
  return lhs.visit([&]<class T>(const StridedView<T>& left) {
    const StridedView<T> right = rhs.view<T>();
    std::vector<T> product;
    if constexpr (std::same_as<T, double>) {
      product = machine_product(*lhs.to_f64_row_major(), *rhs.to_f64_row_major(), shape.rows, lhs.cols(), shape.cols);
    } else if constexpr (std::same_as<T, ExactComplex>) {
      product = complex_product(left, right);
    } else {
      const Lines<T> rows = lines_of(left, false, copy<T>), cols = lines_of(right, true, copy<T>);
      if constexpr (std::same_as<T, Integer>) {
        product = integer_product(rows, cols);
      } else {
        product = rational_product(rows, cols);
      }
    }
    return MatrixValue::from_row_major(shape.rows, shape.cols, std::move(product));
  });
}

Result<MatrixValue> dot(const MatrixValue& lhs, const MatrixValue& rhs) { return matmul(lhs, rhs); }

Result<MatrixValue> hadamard(const MatrixValue& lhs, const MatrixValue& rhs) {
  return entry_by_entry(lhs, rhs, [](const auto& x, const auto& y) { return multiply(x, y); });
}

Result<MatrixValue> kronecker(const MatrixValue& lhs, const MatrixValue& rhs) {
  TRY(require_same_element_parent(lhs, rhs));
  MatrixShape shape;
  if (__builtin_mul_overflow(lhs.rows(), rhs.rows(), &shape.rows)) {
    return refusal(ShapeMismatch, "kronecker_rows_overflow");
  }
  if (__builtin_mul_overflow(lhs.cols(), rhs.cols(), &shape.cols)) {
    return refusal(ShapeMismatch, "kronecker_cols_overflow");
  }
  return lhs.visit([&]<class T>(const StridedView<T>& left) {
    const StridedView<T> right = rhs.view<T>();
    return generate(shape, [&](uint64_t row, uint64_t col) {
      return multiply(left(row / right.rows(), col / right.cols()), right(row % right.rows(), col % right.cols()));
    });
  });
}

Result<MatrixValue> cross(const MatrixValue& lhs, const MatrixValue& rhs) {
  TRY(require_same_element_parent(lhs, rhs));
  if (lhs.is_machine()) return refusal(TypeMismatch, "cross_exact_only");
  const auto a = TRY(vector3_rationals(lhs)), b = TRY(vector3_rationals(rhs));
  return generate({1, 3}, [&](uint64_t, uint64_t i) {
    const uint64_t j = (i + 1) % 3, k = (i + 2) % 3;
    return Rational::sub(Rational::mul(a[j], b[k]), Rational::mul(a[k], b[j]));
  });
}

ExactComplex complex_mul(const ExactComplex& x, const ExactComplex& y) {
  return {Rational::sub(Rational::mul(x.re, y.re), Rational::mul(x.im, y.im)),
          Rational::add(Rational::mul(x.re, y.im), Rational::mul(x.im, y.re))};
}

}  // namespace morvex_engine::linear_algebra
