/*
 * Goes through each row twice: first to find the least common multiple of its denominators, then
 * to multiply each entry by it. Rows are scaled independently, so a long denominator in one
 * doesn't lengthen the numbers of another.
 */
#include "morvex-engine/src/domains/linear_algebra/exact/scaled.hpp"

#include "morvex-engine/src/diagnostics.hpp"
#include "morvex-engine/src/prices.hpp"

namespace morvex_engine::linear_algebra {

Result<Scaled> scaled(const StridedView<Rational>& rows, StepMeter meter) {
  Scaled result;
  result.numerators.reserve(rows.rows() * rows.cols());
  for (uint64_t row = 0; row < rows.rows(); ++row) {
    // Stays 1 for a row of integers or one without columns.
    Integer common = 1;
    for (uint64_t k = 0; k < rows.cols(); ++k) {
      const Integer& denominator = rows(row, k).denominator();
      if (denominator.is_one() || denominator == common) continue;
      if (!meter.spend(1 + 2 * gcd_steps(limbs_in(common), limbs_in(denominator)))) return budget_exceeded();
      // For 1/4 and 5/6, common goes from 4 to 4 * (6 / 2) = 12, and the numerators become 3 and
      // 10.
      common = Integer::mul(common, *Integer::div(denominator, Integer::gcd(common, denominator)));
    }
    for (uint64_t k = 0; k < rows.cols(); ++k) {
      const Rational& entry = rows(row, k);
      const uint64_t steps = division_steps(limbs_in(common), limbs_in(entry.denominator())) +
                             product_steps(limbs_in(entry), limbs_in(common));
      if (!meter.spend(1 + steps)) return budget_exceeded();
      // The division leaves no remainder, as common is a multiple of each denominator in the row.
      result.numerators.push_back(common.is_one()
                                      ? entry.numerator().clone()
                                      : Integer::mul(entry.numerator(), *Integer::div(common, entry.denominator())));
    }
    result.denominators.push_back(std::move(common));
  }
  return result;
}

}  // namespace morvex_engine::linear_algebra
