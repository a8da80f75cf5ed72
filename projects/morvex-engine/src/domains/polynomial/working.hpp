// WorkingPolynomial: the form in which long computations keep a polynomial, and the ways in and out of it.
// CanonicalPolynomial costs an allocation a term, and is the form at the borders only.
#pragma once

#include <cstddef>
#include <type_traits>
#include <variant>
#include <vector>

#include "morvex-engine/src/domains/polynomial/coefficient_kernel.hpp"
#include "morvex-engine/src/domains/polynomial/content.hpp"
#include "morvex-engine/src/domains/polynomial/cost.hpp"
#include "morvex-engine/src/domains/polynomial/monomial_table.hpp"
#include "morvex-engine/src/domains/polynomial/object.hpp"

namespace morvex_engine::polynomial {

// `Field` is one of the three of coefficient_kernel.hpp.
template <class Field>
struct WorkingPolynomial {
  using Scale = std::conditional_t<Field::fraction_free, Rational, std::monostate>;

  std::vector<MonomialId> monomials;                  // of one table, the greatest first
  std::vector<typename Field::Element> coefficients;  // none is zero
  // Over the rationals the polynomial is this factor times its terms.
  Scale scale = unscaled();

  size_t size() const { return monomials.size(); }
  bool is_zero() const { return monomials.empty(); }

  static Scale unscaled() {
    if constexpr (Field::fraction_free) {
      return Rational::one();
    } else {
      return {};
    }
  }
};

// Keeps the order of the terms. Each has an exponent for every variable and a coefficient that the ring admits.
// Over a prime field the coefficients are reduced, and terms that vanish are dropped; over the rationals they become
// integers without a common divisor, and the scale is positive.
template <class Field>
Result<WorkingPolynomial<Field>> to_working(const Field& field, const CanonicalPolynomial& polynomial,
                                            MonomialTable& table, Work& work);

// Coefficients that are integers come out as integers.
template <class Field>
Result<CanonicalPolynomial> to_canonical(const WorkingPolynomial<Field>& polynomial, const MonomialTable& table,
                                         RingId ring, Work& work);

// Moves the common divisor of the coefficients into the scale.
Result<void> make_primitive(WorkingPolynomial<RationalKernel>& polynomial, Work& work);

}  // namespace morvex_engine::polynomial
