// Products of matrices next to the plain loops, and how the matrix store's work grows.
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <string>
#include <vector>

#include "base/src/measure.hpp"
#include "base/src/random.hpp"
#include "morvex-engine/src/domains/linear_algebra/object_ref.hpp"
#include "morvex-engine/src/domains/linear_algebra/ops/products.hpp"

namespace {

using namespace morvex_engine::linear_algebra;
using morvex_engine::Integer;
using morvex_engine::MatrixRef;
using morvex_engine::Rational;
using morvex_engine::ValueId;

// a * b as everybody writes it first.
template <class T, class Step>
std::vector<T> plain_loop(const MatrixValue& a, const MatrixValue& b, Step step) {
  // The inner loop runs over a's columns, so it needs a.cols() == b.rows(). The product has a's
  // rows and b's columns.
  const auto x = a.view<T>(), y = b.view<T>();
  std::vector<T> product(x.rows() * y.cols());
  for (size_t i = 0; i < x.rows(); ++i) {
    for (size_t j = 0; j < y.cols(); ++j) {
      T sum{};
      // Terms are added with k rising, one at a time. For doubles that order fixes how each sum
      // rounds, and products() compares the result byte for byte.
      for (size_t k = 0; k < x.cols(); ++k) step(sum, x(i, k), y(k, j));
      product[i * y.cols() + j] = std::move(sum);
    }
  }
  return product;
}

// Doubles are whole numbers over 7, seldom exact in binary, so sums round and another order of
// adding can show in the bytes. Other types get whole numbers, even where they can hold fractions.
template <class T>
MatrixValue random_square(Random& random, size_t n) {
  std::vector<T> entries(n * n);
  for (T& entry : entries) {
    if constexpr (std::same_as<T, double>) {
      entry = static_cast<double>(random.between(-1'000'000, 1'000'000)) / 7;
    } else {
      entry = Integer(random.between(-99, 99));
    }
  }
  return MatrixValue::from_row_major(n, n, std::move(entries)).value();
}

void products(Random& random) {
  const auto a = random_square<Rational>(random, 200), b = random_square<Rational>(random, 200);
  const double fractions = median_time([&] { keep(matmul(a, b)); }, 5);
  // Each product by the plain loop takes 200 * 200 * 200 = 8,000,000 multiplications and as many
  // additions of Rational.
  const double plain_fractions = median_time(
      [&] {
        keep(plain_loop<Rational>(a, b, [](Rational& sum, const Rational& x, const Rational& y) {
          sum = Rational::add(sum, Rational::mul(x, y));
        }));
      },
      3);
  print_ratio("product of whole-number matrices of fractions, 200 x 200 / loop on fractions",
              fractions / plain_fractions, 1. / 20);

  const auto c = random_square<double>(random, 500), d = random_square<double>(random, 500);
  const auto multiply = [&] { return matmul(c, d).value(); };
  const auto plain = [&] { return plain_loop<double>(c, d, [](double& sum, double x, double y) { sum += x * y; }); };
  // Compares 2,000,000 bytes before anything is timed, so two products that differ end the run
  // without a ratio. Both temporaries live until memcmp returns. A comparison of bytes also tells
  // 0.0 from -0.0.
  if (std::memcmp(multiply().to_f64_row_major()->data(), plain().data(), 500 * 500 * sizeof(double)) != 0) {
    std::puts("the machine products differ");
    std::exit(1);
  }
  print_ratio("machine product, 500 x 500 / plain loop",
              median_time([&] { keep(multiply()); }) / median_time([&] { keep(plain()); }),
              __builtin_cpu_supports("avx2") ? 1. / 8 : 1. / 4);
}

// Indexed assignments to a name that holds a square machine matrix, after the one that makes the copy.
double assignments(size_t n) {
  MatrixObjectStore store;
  MatrixRef bound = store.intern(MatrixValue::zeros(ElementParentKind::MachineReal, n, n).value());
  size_t i = 0;
  const auto assign = [&] {
    // Walks the cells row by row and starts over after n * n of them: for n = 10, i = 123 goes to
    // row 2, column 3. Each call must go through the reference that the last one gave back.
    bound = store
                .assign(bound, ValueId(0),
                        [&](MatrixValue& matrix) { return matrix.set_owned(i / n % n, i % n, static_cast<double>(i)); })
                .value();
    ++i;
  };
  // Left to the timed loop, the copy of n * n entries would fall into its first run.
  assign();
  return median_time([&] {
    for (size_t k = 0; k < 100'000; ++k) assign();
  });
}

// Grows one row from 1 to n cells, a cell at a time. If each step copied the row, twice the n
// would take about four times as long; at a steady cost per step it takes twice as long.
double appending(size_t n) {
  return median_time([n] {
    MatrixObjectStore store;
    MatrixRef bound = store.intern(MatrixValue::zeros(ElementParentKind::Integers, 1, 1).value());
    for (size_t i = 1; i < n; ++i) {
      const auto write = [&](MatrixValue& matrix) -> morvex_engine::Result<void> {
        // Column i doesn't exist until the matrix has grown to i + 1 columns, so this comes before
        // the write. TRY passes a failure on to assign.
        TRY(matrix.grow(1, i + 1));
        return matrix.set_owned(0, i, Integer(i));
      };
      bound = store.assign(bound, ValueId(0), write).value();
    }
    keep(store);
  });
}

double interning(size_t n) {
  return median_time([n] {
    MatrixObjectStore store;
    for (size_t i = 0; i < n; ++i) {
      std::vector<Integer> entries(9);
      // No two of the n matrices are equal, since the only entry that can differ from zero is i
      // itself: i = 12 puts 12 into row 1, column 0. So no intern finds its matrix in the store
      // already.
      entries[i % 9] = Integer(i);
      store.intern(MatrixValue::from_integers_row_major(3, 3, std::move(entries)).value());
    }
    keep(store);
  });
}

}  // namespace

int main() {
  Random random;
  products(random);
  // The large matrix has 10,000 times the entries, so a ratio near 1 means that an assignment
  // doesn't pay for the size.
  print_ratio("100,000 indexed assignments, to a 1000 x 1000 matrix / to a 10 x 10 one",
              assignments(1000) / assignments(10), 2);
  print_ratio("assignments past the end of a row, 200,000 / 100,000", appending(200'000) / appending(100'000), 2.5);
  print_ratio("interning different 3 x 3 matrices, 10,000 / 5,000", interning(10'000) / interning(5'000), 2.5);
}
