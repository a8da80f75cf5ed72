/*
 * Computes with polynomials over the rationals, held as coefficient vectors, and builds on them
 * the products and inverses of a number field and of a tower over one. A product is multiplied out
 * in full and then reduced by the monic modulus. The inverse in a simple field comes from Euclid's
 * algorithm, the one in a tower from a linear system whose columns are tower products. Sums,
 * products and reductions all go through add_multiple, which writes into its target without
 * growing it, so the caller gives the target its full length first.
 */
#include "morvex-engine/src/domains/algebra/number_field.hpp"

#include <algorithm>
#include <cassert>
#include <utility>

#include "morvex-engine/src/numeric_clone.hpp"

namespace morvex_engine::algebra {
namespace {

using RationalPolynomial = std::vector<Rational>;

// True for an empty polynomial as well as for one that is all zeros but not stripped.
bool is_zero(RationalCoefficients a) { return std::ranges::all_of(a, &Rational::is_zero); }

RationalPolynomial stripped(RationalPolynomial a) {
  while (!a.empty() && a.back().is_zero()) a.pop_back();
  return a;
}

RationalPolynomial padded(RationalCoefficients a, size_t length) {
  RationalPolynomial copy = clone_rationals(a);
  copy.resize(std::max(a.size(), length));
  return copy;
}

// a += factor · x^shift · b
void add_multiple(RationalPolynomial& a, const Rational& factor, size_t shift, RationalCoefficients b) {
  // `a` must already reach to shift + b.size().
  if (factor.is_zero()) return;
  for (size_t i = 0; i < b.size(); ++i) a[shift + i] = Rational::add(a[shift + i], Rational::mul(factor, b[i]));
}

// The divisor isn't zero. A full heap is the only failure.
Result<void> divide_each(RationalPolynomial& a, Rational divisor) {
  // The divisor comes by value because callers take it out of `a` itself, where this loop
  // overwrites it.
  for (Rational& coefficient : a) coefficient = TRY(Rational::try_div(coefficient, divisor));
  return {};
}

// Leaves the remainder in `rest` and gives the quotient. The divisor is monic; `rest` is stripped and stays so.
RationalPolynomial divide(RationalPolynomial& rest, RationalCoefficients divisor) {
  assert(divisor.back() == Rational::one());
  // With 4 coefficients in `rest` and 3 in the divisor the quotient has 2, filled at shift 1 and
  // then 0.
  RationalPolynomial quotient(rest.size() < divisor.size() ? 0 : rest.size() - divisor.size() + 1);
  while (rest.size() >= divisor.size()) {
    const size_t shift = rest.size() - divisor.size();
    quotient[shift] = rest.back().clone();
    add_multiple(rest, Rational::neg(quotient[shift]), shift, divisor);
    // The monic divisor cancels the top coefficient exactly, so at least one place goes each round
    // and the loop ends. If more go, the shifts that are skipped keep their zero in the quotient.
    rest = stripped(std::move(rest));
  }
  return quotient;
}

// Gauss-Jordan elimination on n rows of n coefficients and a right side.
Result<RationalPolynomial> solve(std::vector<RationalPolynomial> rows) {
  for (size_t column = 0; column < rows.size(); ++column) {
    size_t pivot = column;
    while (pivot < rows.size() && rows[pivot][column].is_zero()) ++pivot;
    // No row from here down can supply this column, so there is no unique solution.
    if (pivot == rows.size()) return field_element_invalid("nf_singular");
    std::swap(rows[pivot], rows[column]);
    TRY(divide_each(rows[column], rows[column][column].clone()));
    for (size_t row = 0; row < rows.size(); ++row) {
      // Rows above the pivot are cleared too, so at the end the left part is the identity and the
      // last entries are the solution.
      if (row != column) add_multiple(rows[row], Rational::neg(rows[row][column]), 0, rows[column]);
    }
  }
  RationalPolynomial solution;
  for (RationalPolynomial& row : rows) solution.push_back(std::move(row.back()));
  return solution;
}

}  // namespace

RationalPolynomial poly_mod_q(RationalCoefficients a, RationalCoefficients m) {
  assert(m.size() >= 2 && m.back() == Rational::one());
  const size_t degree = m.size() - 1;
  RationalPolynomial rest = padded(a, degree);
  for (; rest.size() > degree; rest.pop_back()) {
    // Replaces the top power by what it equals modulo `m`. For m = x^2 - 2, x^3 becomes 2x: shift
    // 1, factor -1. The leading 1 of `m` is left out because pop_back drops that place anyway.
    add_multiple(rest, Rational::neg(rest.back()), rest.size() - m.size(), m.first(degree));
  }
  return rest;
}

RationalPolynomial poly_mul_q(RationalCoefficients a, RationalCoefficients b) {
  // Without this, two empty operands would make the size below wrap around.
  if (a.empty() || b.empty()) return {};
  RationalPolynomial product(a.size() + b.size() - 1);
  for (size_t i = 0; i < a.size(); ++i) add_multiple(product, a[i], i, b);
  return product;
}

RationalPolynomial poly_sub_q(RationalCoefficients a, RationalCoefficients b) {
  RationalPolynomial difference = padded(a, b.size());
  add_multiple(difference, Integer(-1), 0, b);
  return stripped(std::move(difference));
}

RationalPolynomial add_nf_coords(RationalCoefficients a, RationalCoefficients b) {
  RationalPolynomial sum = padded(a, b.size());
  add_multiple(sum, Rational::one(), 0, b);
  return sum;
}

RationalPolynomial mul_nf_coords(RationalCoefficients a, RationalCoefficients b, RationalCoefficients m) {
  return poly_mod_q(poly_mul_q(a, b), m);
}

// The extended Euclidean algorithm: each g is its s times `a`, modulo `m`. The remainders are made monic, or they
// would carry a common factor that grows with the square of the degree.
Result<RationalPolynomial> inv_nf_coords(RationalCoefficients a, RationalCoefficients m) {
  // Tested apart so that zero is reported as a division by zero; the loop would end in
  // "nf_not_invertible".
  if (is_zero(a)) return field_failure(DiagnosticCode::DivideByZero);
  RationalPolynomial g0 = stripped(clone_rationals(a)), g1 = clone_rationals(m), s0, s1;
  s0.push_back(Rational::one());
  while (true) {
    const RationalPolynomial quotient = divide(g0, g1);
    std::swap(g0, g1);
    // The same step for s as for g: the old s1 moves to s0, and s1 becomes s0 - quotient · s1. For
    // a = x and m = x^2 - 2, s1 runs through 1 and -x, which is then divided by -2, and the answer
    // is x/2.
    s0 = std::exchange(s1, poly_sub_q(s0, poly_mul_q(quotient, s1)));
    if (g1.empty()) break;
    // s1 has to go first: once g1 is monic, its old leading coefficient is lost.
    TRY(divide_each(s1, g1.back().clone()));
    TRY(divide_each(g1, g1.back().clone()));
  }
  // g0 is now the monic greatest common divisor, so a single coefficient means 1, and s0 is the
  // inverse.
  if (g0.size() != 1) return field_element_invalid("nf_not_invertible");
  return poly_mod_q(s0, m);
}

Result<RationalPolynomial> canonical_nf_coords(RationalPolynomial coordinates, uint32_t degree) {
  if (coordinates.size() > degree) return field_element_invalid("nf_coord_length");
  coordinates.resize(degree);
  return coordinates;
}

Result<RationalPolynomial> mul_relative_nf_coords(RationalCoefficients a, RationalCoefficients b, const Tower& tower) {
  if (a.size() != tower.degree() || b.size() != tower.degree()) return field_element_invalid("relative_mul_length");
  const size_t width = tower.base_degree(), blocks = tower.relative_degree();
  const auto block = [&](RationalCoefficients element, size_t j) { return element.subspan(j * width, width); };
  // Powers of y up to 2 · blocks - 2 occur before the reduction.
  RationalPolynomial product((2 * blocks - 1) * width);
  const auto add_product = [&](int sign, size_t j, RationalCoefficients x, RationalCoefficients y) {
    add_multiple(product, Integer(sign), j * width, mul_nf_coords(x, y, tower.base_polynomial));
  };
  for (size_t i = 0; i < blocks; ++i) {
    for (size_t j = 0; j < blocks; ++j) add_product(1, i + j, block(a, i), block(b, j));
  }
  // From the top down, since each step adds to lower blocks that may themselves still need
  // reducing. With 2 blocks, only y^2 is replaced, by -(P0 + P1·y). The upper blocks aren't
  // cleared; the resize drops them.
  for (size_t top = 2 * blocks - 2; top >= blocks; --top) {
    for (size_t k = 0; k < blocks; ++k) {
      add_product(-1, top - blocks + k, block(product, top), tower.relative_polynomial[k]);
    }
  }
  product.resize(tower.degree());
  return product;
}

// Multiplying by `a` is linear over the rationals, and the inverse is what it takes to 1.
Result<RationalPolynomial> inv_relative_nf_coords(RationalCoefficients a, const Tower& tower) {
  if (is_zero(a)) return field_failure(DiagnosticCode::DivideByZero);
  std::vector<RationalPolynomial> rows(tower.degree());
  for (size_t k = 0; k < rows.size(); ++k) {
    RationalPolynomial unit(rows.size());
    unit[k] = Rational::one();
    // Column k holds the product of the k-th unit vector and `a`.
    RationalPolynomial column = TRY(mul_relative_nf_coords(unit, a, tower));
    for (size_t i = 0; i < rows.size(); ++i) rows[i].push_back(std::move(column[i]));
  }
  // The right side is the element 1: a one in coordinate 0 and zeros after it.
  for (size_t i = 0; i < rows.size(); ++i) rows[i].emplace_back(Integer(i == 0 ? 1 : 0));
  return solve(std::move(rows));
}

}  // namespace morvex_engine::algebra
