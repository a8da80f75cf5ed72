// Reduction of one sparse polynomial: S-polynomials, remainders, and the step that both are made of.
#pragma once

#include <span>
#include <vector>

#include "morvex-engine/src/domains/polynomial/groebner/basis.hpp"

namespace morvex_engine::polynomial::groebner {

template <class Field>
class Cancellation {
 public:
  Cancellation(const Field& field, Work& work) : field_(field), work_(work) {}

  // Subtracts the multiple of a second polynomial that removes the term at `position`, which has the leading monomial
  // of the second. Both have their monomials in `table`. Over the rationals the content isn't removed.
  Result<void> cancel(WorkingPolynomial<Field>& polynomial, size_t position, std::span<const MonomialId> monomials,
                      const Coefficients<Field>& coefficients, const MonomialTable& table);

 private:
  const Field& field_;
  Work& work_;
  WorkingPolynomial<Field> spare_;
};

// Reduces leading terms only, always by the first element that can. Every leading monomial on the way must be within
// the bound of the layout. Remainders have their monomials in the table of the basis.
template <class Field>
class Reduction {
 public:
  using Polynomial = WorkingPolynomial<Field>;

  explicit Reduction(Basis<Field>& basis);

  // Of the S-polynomial whose two halves are monic.
  Result<Polynomial> remainder_of_pair(uint32_t i, uint32_t j);
  Result<Polynomial> remainder(Polynomial polynomial);

 private:
  Result<void> shift(uint32_t k, MonomialId lead);
  Result<void> cancel_lead(Polynomial& polynomial, uint32_t k);
  Result<Polynomial> reduce(Polynomial polynomial);

  Basis<Field>& basis_;
  Cancellation<Field> cancellation_;
  MonomialTable table_;  // of the polynomial being reduced
  std::vector<MonomialId> shifted_;
};

}  // namespace morvex_engine::polynomial::groebner
