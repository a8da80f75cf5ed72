/*
 * Gauss-Jordan elimination on fractions in one array of entries. Each successful call of eliminate
 * takes the next row as pivot row, divides it by its pivot and subtracts multiples of it from the
 * others. The rank thus doubles as the index of the next row without a pivot. Every new entry is
 * first put to allow, which ends the work when the limbs or the steps run out. The determinant
 * comes from the pivots set aside on the way, as the rows no longer hold them.
 */
#include "morvex-engine/src/domains/linear_algebra/exact/fraction_rows.hpp"

#include <algorithm>
#include <utility>

#include "morvex-engine/src/prices.hpp"

namespace morvex_engine::linear_algebra {
namespace {

// Sums of these bound the length of a product or quotient, and of a difference brought over the
// product of the denominators.
uint64_t bits(const Rational& entry) { return entry.numerator().bits() + entry.denominator().bits(); }

}  // namespace

FractionRows::FractionRows(const StridedView<Rational>& rows, uint64_t allowed_limbs_per_entry, StepMeter meter)
    : meter_(meter),
      shape_{rows.rows(), rows.cols()},
      limbs_left_(allowed_limbs_per_entry * rows.rows() * rows.cols()) {
  entries_.reserve(shape_.rows * shape_.cols);
  for (uint64_t row = 0; row < shape_.rows; ++row) {
    for (uint64_t col = 0; col < shape_.cols; ++col) entries_.push_back(rows(row, col).clone());
  }
}

bool FractionRows::allow(uint64_t bits) {
  // 100 bits take 1 + 100 / 64 = 2 limbs.
  const uint64_t limbs = 1 + bits / 64;
  gave_up_ = limbs > limbs_left_ || !meter_.spend(3 + gcd_steps(limbs, limbs) / 2);
  // Stops at 0 instead of wrapping round, so an entry that was too long leaves nothing for later
  // ones.
  limbs_left_ -= std::min(limbs, limbs_left_);
  return !gave_up_;
}

bool FractionRows::eliminate(uint64_t col, Scope scope) {
  const uint64_t row = rank();
  uint64_t found = row;
  while (found < shape_.rows && is_zero(found, col)) ++found;
  if (gave_up_ || found == shape_.rows) return false;
  if (found != row) {
    std::swap_ranges(at(row, 0), at(row + 1, 0), at(found, 0));
    odd_ = !odd_;
  }
  // The quotient of the pivot by itself is put in directly, as the loop below starts one column
  // further on.
  Rational pivot = std::exchange(*at(row, col), Rational::one());
  std::vector<uint64_t> filled;  // the columns in which the other rows change
  for (uint64_t j = col + 1; j < shape_.cols; ++j) {
    if (is_zero(row, j)) continue;
    // Stopping here leaves rows half changed, which gave_up_ tells the caller.
    if (!allow(bits(*at(row, j)) + bits(pivot))) return false;
    *at(row, j) = *Rational::try_div(*at(row, j), pivot);
    filled.push_back(j);
  }
  for (uint64_t i = scope == Scope::All ? 0 : row + 1; i < shape_.rows; ++i) {
    if (i == row || is_zero(i, col)) continue;
    const Rational factor = std::exchange(*at(i, col), Rational());
    // Where the pivot row has a zero, the factor would subtract nothing.
    for (uint64_t j : filled) {
      if (!allow(bits(*at(i, j)) + bits(factor) + bits(*at(row, j)))) return false;
      *at(i, j) = Rational::sub(*at(i, j), Rational::mul(factor, *at(row, j)));
    }
  }
  // Recorded only once the column is cleared, since this raises rank().
  pivots_.push_back(std::move(pivot));
  pivot_cols_.push_back(col);
  return true;
}

std::vector<Rational> FractionRows::reduced(uint64_t first_col) const {
  std::vector<Rational> fractions;
  fractions.reserve(rank() * (shape_.cols - first_col));
  for (uint64_t row = 0; row < rank(); ++row) {
    for (uint64_t col = first_col; col < shape_.cols; ++col) {
      fractions.push_back(entries_[row * shape_.cols + col].clone());
    }
  }
  return fractions;
}

Rational FractionRows::determinant() const {
  assert(rank() == shape_.rows && rank() == shape_.cols);
  // Pivots 2 and 3 after one exchange give -6; with no rows at all the product stays 1.
  Rational product = Integer(odd_ ? -1 : 1);
  for (const Rational& pivot : pivots_) {
    if (!meter_.spend(fraction_steps(product, pivot))) break;
    product = Rational::mul(product, pivot);
  }
  return product;
}

}  // namespace morvex_engine::linear_algebra
