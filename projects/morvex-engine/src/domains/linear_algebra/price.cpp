/*
 * Estimates, from the sizes of the operands alone, how many steps an operation will cost, so that
 * it can be refused before it starts. Small overloads price one entry or one pair by its kind,
 * total() adds them up over a matrix, and steps_beforehand() puts a fixed charge, the reading of
 * the operands and the operation's own share together. Shapes that don't fit add nothing to that
 * share. The operations that get a meter of their own are charged here only for what doesn't
 * depend on how exact entries grow.
 */
#include "morvex-engine/src/domains/linear_algebra/price.hpp"

#include <algorithm>

#include "morvex-engine/src/prices.hpp"

namespace morvex_engine::linear_algebra {
namespace {

using enum MatrixOperation;

constexpr uint64_t question_steps = 10;
constexpr uint64_t machine_products_per_step = 100;
constexpr uint64_t eliminations_per_condition = 100;

// A machine number has a fixed size, so it counts as one limb whatever its value.
uint64_t limbs(double) { return 1; }
uint64_t limbs(const ExactComplex& entry) {
  return morvex_engine::limbs_in(entry.re) + morvex_engine::limbs_in(entry.im);
}
uint64_t limbs(const auto& entry) { return morvex_engine::limbs_in(entry); }

// Machine products are too cheap to price one by one: an elementwise product pays only for reading
// its operands, and eliminations and matrix products charge them by the hundred.
uint64_t times(double, double) { return 0; }
uint64_t times(const Integer& x, const Integer& y) { return product_steps(limbs(x), limbs(y)); }
uint64_t times(const auto& x, const auto& y) { return arithmetic_steps(x, y); }

// A quotient costs a product and the reduction of its fraction, which is why even integers pay for
// a gcd here.
uint64_t over(const auto& x, const auto& y) { return times(x, y) + gcd_steps(limbs(x), limbs(y)); }

// Nothing for an exponent that is refused.
uint64_t power_limbs(uint64_t bits, const Integer& exponent) {
  // An exponent beyond 64 bits becomes 0 and is then priced like a refused one, at a single limb.
  // Otherwise the result has about bits * power bits: a base of 10 bits raised to 64 gives 1 + 10
  // * 64 / 64 = 11 limbs.
  const int64_t power = exponent.to_i64().value_or(0);
  return 1 + (power < 0 || power > int64_t{Integer::max_exponent} ? 0 : bits * static_cast<uint64_t>(power) / 64);
}
// The 1 taken off is the single bit of the denominator 1, so a whole number counts like the
// integer it equals: 5/1 has 3 + 1 - 1 = 3 bits. A denominator has at least one bit, so this can't
// go below zero.
uint64_t bits(const Rational& x) { return x.numerator().bits() + x.denominator().bits() - 1; }
uint64_t raised(double, double) { return 0; }
uint64_t raised(const Integer& x, const Integer& y) {
  const uint64_t size = power_limbs(x.bits(), y);
  return product_steps(size, size);
}
// Only the numerator of the exponent is looked at; a whole exponent has its full value there.
uint64_t raised(const Rational& x, const Rational& y) {
  const uint64_t size = power_limbs(bits(x), y.numerator());
  return product_steps(size, size);
}
// Both parts of the base count together, since they mix in each multiplication. Parts that aren't
// whole have to be reduced as well, hence the gcd price.
uint64_t raised(const ExactComplex& x, const ExactComplex& y) {
  const uint64_t size = power_limbs(bits(x.re) + bits(x.im), y.re.numerator());
  return 100 + 4 * (x.re.is_integer() && x.im.is_integer() ? product_steps(size, size) : gcd_steps(size, size));
}

// The total of `price` over all entries. It stops where no budget could pay it.
template <class T>
uint64_t total(const StridedView<T>& entries, auto price) {
  // The limit is tested before each entry, so the sum passes 2^60 by at most one price, and the
  // remaining rows end at their first test.
  uint64_t sum = 0;
  for (uint64_t row = 0; row < entries.rows(); ++row) {
    for (uint64_t col = 0; col < entries.cols() && sum < uint64_t{1} << 60; ++col) sum += price(row, col);
  }
  return sum;
}

uint64_t count(const MatrixValue& matrix) { return matrix.rows() * matrix.cols(); }
uint64_t reading(const MatrixValue& matrix) { return count(matrix) + passing_steps(matrix); }

// For n rows and k right sides this is n * n * (n + 4k) / 100. A 10x10 system with one right side
// costs 100 * 14 / 100 = 14 steps. A matrix that isn't square adds nothing.
uint64_t machine_elimination(const MatrixValue& square, uint64_t right_sides) {
  if (square.rows() != square.cols()) return 0;
  return count(square) * (square.rows() + 4 * right_sides) / machine_products_per_step;
}

// Where a fixed number of operations meet each entry, and each may be as long as all of them together.
uint64_t closed_form(uint64_t size) { return 20 + 8 * gcd_steps(size, size); }

}  // namespace

uint64_t limbs_in(const MatrixValue& matrix) {
  if (matrix.is_machine()) return count(matrix);
  return matrix.visit([](const auto& entries) {
    return total(entries, [&](uint64_t row, uint64_t col) { return limbs(entries(row, col)); });
  });
}

// A 0x5 matrix has no limbs but still has five columns to loop over, so its sides are charged
// instead.
uint64_t passing_steps(const MatrixValue& matrix) {
  return matrix.is_empty() ? place_steps(matrix.rows() + matrix.cols()) : pass_steps(limbs_in(matrix));
}

uint64_t arithmetic_steps(const Rational& x, const Rational& y) { return 1 + fraction_steps(x, y); }

uint64_t arithmetic_steps(const ExactComplex& x, const ExactComplex& y) {
  // Real entries of a complex matrix are priced as fractions, so lifting a real operand to complex
  // doesn't bring the full complex price with it.
  if (x.im.is_zero() && y.im.is_zero()) return 1 + arithmetic_steps(x.re, y.re);
  const bool are_whole = x.re.is_integer() && x.im.is_integer() && y.re.is_integer() && y.im.is_integer();
  const uint64_t both = limbs(x) + limbs(y);  // the products are added up, too
  return 4 + (are_whole ? 2 * product_steps(limbs(x), limbs(y)) : gcd_steps(both, both));
}

uint64_t steps_beforehand(MatrixOperation operation, const MatrixValue& a) {
  // These two cost the same for a matrix of any size, so its entries aren't even counted.
  if (operation == IndexScalar || operation == NumElements) return question_steps;
  uint64_t steps = question_steps + reading(a);
  // Only for machine numbers: the exact rank pays through its meter while it runs.
  if (operation == MatrixRank && a.is_machine()) steps += machine_elimination(a, 0);
  // A 10x10 matrix costs 100 * 10 / 100 = 10 steps for one elimination, so 1000 in all.
  if (operation == ConditionNumber) steps += eliminations_per_condition * machine_elimination(a, 0);
  if (operation == Eigenvalues || operation == Eigenvectors) {
    // Longer diagonals are only sorted.
    steps += a.rows() == 2 && a.cols() == 2 ? closed_form(limbs_in(a)) : a.visit([](const auto& entries) {
      return total(entries, [&](uint64_t row, uint64_t col) {
        return row == col ? 10 * product_steps(limbs(entries(row, col)), limbs(entries(row, col))) : 0;
      });
    });
  }
  return steps;
}

uint64_t steps_beforehand(MatrixOperation operation, const MatrixValue& a, const MatrixValue& b) {
  const uint64_t steps = question_steps + reading(a) + reading(b);
  // The view of b below is taken with the entry type of a, so both must be of one kind. After
  // lift_entries, only a machine matrix beside an exact one ends here.
  if (a.parent() != b.parent()) return steps;
  return steps + a.visit([&]<class T>(const StridedView<T>& left) -> uint64_t {
    const StridedView<T> right = b.view<T>();
    const auto in_pairs = [&](auto price) -> uint64_t {
      // The right matrix is read at the positions of the left one, which is only possible if the
      // shapes are equal.
      if (a.shape() != b.shape()) return 0;
      return total(left, [&](uint64_t row, uint64_t col) { return price(left(row, col), right(row, col)); });
    };
    switch (operation) {
      case LinearSolve:
        return a.is_machine() ? machine_elimination(a, 1) : 0;
      case Mrdivide:
        // Dividing from the right eliminates in b, and each row of a is one right side.
        return a.is_machine() ? machine_elimination(b, a.rows()) : 0;
      case MatMul:
      case Dot:
        // Each result entry costs a step, and the products are added by the hundred: 20x30 times
        // 30x40 gives 800 + 600 * 40 / 100 = 1040. Exact entries pay for their own products in the
        // meter that matmul and dot receive.
        if (a.cols() != b.rows() || a.rows() * b.cols() > max_element_count) return 0;
        return a.rows() * b.cols() + count(a) * b.cols() / machine_products_per_step;
      case DotTimes:
        return in_pairs([](const T& x, const T& y) { return times(x, y); });
      case DotDivide:
        return in_pairs([](const T& x, const T& y) { return over(x, y); });
      case DotPower:
        return in_pairs([](const T& x, const T& y) { return raised(x, y); });
      case Cross:
        return count(a) == 3 && count(b) == 3 ? closed_form(std::max(limbs_in(a), limbs_in(b))) : 0;
      case KroneckerProduct:
        // kronecker gets no meter, so each of its products is paid here, and a result that would
        // be too large isn't gone through at all.
        if (count(a) * count(b) > max_element_count) return 0;
        return total(left, [&](uint64_t row, uint64_t col) {
          return total(right, [&](uint64_t i, uint64_t j) { return 1 + times(left(row, col), right(i, j)); });
        });
      default:
        return 0;
    }
  });
}

}  // namespace morvex_engine::linear_algebra
