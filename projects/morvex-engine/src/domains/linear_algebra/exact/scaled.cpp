#include "morvex-engine/src/domains/linear_algebra/exact/scaled.hpp"

namespace morvex_engine::linear_algebra {

Scaled scaled(const StridedView<Rational>& rows) {
  Scaled result;
  result.numerators.reserve(rows.rows() * rows.cols());
  for (uint64_t row = 0; row < rows.rows(); ++row) {
    Integer common = 1;
    for (uint64_t k = 0; k < rows.cols(); ++k) {
      const Integer& denominator = rows(row, k).denominator();
      if (denominator.is_one() || denominator == common) continue;
      common = Integer::mul(common, *Integer::div(denominator, Integer::gcd(common, denominator)));
    }
    for (uint64_t k = 0; k < rows.cols(); ++k) {
      const Rational& entry = rows(row, k);
      result.numerators.push_back(common.is_one()
                                      ? entry.numerator().clone()
                                      : Integer::mul(entry.numerator(), *Integer::div(common, entry.denominator())));
    }
    result.denominators.push_back(std::move(common));
  }
  return result;
}

}  // namespace morvex_engine::linear_algebra
