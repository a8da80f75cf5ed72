// Over the rationals a step stays within the integers: with the coefficients a and b that are to cancel and their gcd
// g, p becomes (b/g) p - (a/g) q, and the scale of p is divided by b/g. So the remainder is the one that fractions
// would have given, factor included.
#include "morvex-engine/src/domains/polynomial/groebner/reduction.hpp"

#include <utility>

namespace morvex_engine::polynomial::groebner {
namespace {

// So many monomials that are no longer in use may stay in the table of a reduction.
constexpr size_t max_stale_monomials = 1 << 16;
// What a cancellation takes however short the polynomials are.
constexpr uint64_t least_cancellation_cost = 3 * operations_per_step;

}  // namespace

// Merges the polynomial with a multiple of the second one into the spare buffers, then swaps them
// in. Both term lists must run from the greatest monomial to the least. Terms before `position`
// are kept, though over the rationals they may be scaled.
template <class Field>
Result<void> Cancellation<Field>::cancel(WorkingPolynomial<Field>& polynomial, size_t position,
                                         std::span<const MonomialId> monomials, const Coefficients<Field>& coefficients,
                                         const MonomialTable& table) {
  using Element = Field::Element;
  const Element& entry = polynomial.coefficients[position];
  Element own_factor = field_.one(), factor;
  // With entry 6, lead -4 and gcd 2, the divisor becomes -2, so the own factor is 2 and the other
  // 3: 2 * 6 + 3 * (-4) = 0. Giving the divisor the sign of the lead keeps the own factor
  // positive, and with it the sign of the scale.
  if constexpr (Field::fraction_free) {
    const Integer& lead = coefficients.values.front();
    TRY(work_.pay_product(entry, lead));
    Integer divisor = Integer::gcd(entry, lead);
    if (lead.is_negative()) divisor = Integer::neg(divisor);
    own_factor = TRY(exact_quotient(lead, divisor, work_));
    factor = Integer::neg(TRY(exact_quotient(entry, divisor, work_)));
    TRY(work_.pay_product(polynomial.scale, own_factor));
    polynomial.scale = Rational::mul(polynomial.scale, Rational::make(1, own_factor.clone()));
  } else {
    // A field has inverses, so the polynomial's own terms stay as they are and the second one
    // takes the whole factor.
    factor = field_.neg(field_.mul(entry, coefficients.lead_inverse));
  }

  const bool scales = !field_.is_one(own_factor);
  const uint64_t terms = polynomial.size() + monomials.size(), own_limbs = total_length(polynomial.coefficients);
  // An upper bound that takes each product to be as long as its two factors together. Two limbs
  // for each term are then subtracted, so factors of length one add nothing to the size of the
  // element itself.
  const uint64_t limbs =
      own_limbs + polynomial.size() * length(own_factor) + coefficients.limbs + monomials.size() * length(factor);
  TRY(check_size(terms * (sizeof(MonomialId) + sizeof(Element)) + (limbs - 2 * terms) * sizeof(uint64_t), 1));
  TRY(work_.pay(least_cancellation_cost + terms * term_cost(table.layout().variable_count)));
  TRY(work_.pay(coefficients.limbs * length(factor) +
                monomials.size() * (reduction_cost(field_) + heap_cost(length(factor), 1))));
  TRY(work_.pay(scales ? own_limbs * length(own_factor) : own_limbs - polynomial.size()));

  size_t own = 0;
  // Moves on to the next own term. Without scaling the coefficient is moved out instead of
  // multiplied, so it can be taken just once, and both factors must have been computed from
  // `entry` before.
  const auto take_own = [&] {
    Element& coefficient = polynomial.coefficients[own++];
    return scales ? field_.mul(own_factor, coefficient) : std::move(coefficient);
  };
  const auto push = [&](MonomialId monomial, Element coefficient) {
    spare_.monomials.push_back(monomial);
    spare_.coefficients.push_back(std::move(coefficient));
  };
  const auto pass_own = [&] {
    // Read first, because take_own advances the index.
    const MonomialId monomial = polynomial.monomials[own];
    push(monomial, take_own());
  };
  spare_.monomials.clear();
  spare_.coefficients.clear();
  for (size_t i = 0; i < monomials.size(); ++i) {
    while (own < polynomial.size() && table.compare(polynomial.monomials[own], monomials[i]) > 0) pass_own();
    Element sum = field_.mul(factor, coefficients.values[i]);
    // Comparing ids is enough because both lists refer to the same table.
    if (own < polynomial.size() && polynomial.monomials[own] == monomials[i]) sum = field_.add(take_own(), sum);
    // Drops the term at `position`, whose sum is zero by the choice of the factors, and any other
    // that happens to cancel.
    if (!field_.is_zero(sum)) push(monomials[i], std::move(sum));
  }
  while (own < polynomial.size()) pass_own();
  // The old buffers become the spare ones, so the next cancellation can reuse their capacity.
  std::swap(polynomial.monomials, spare_.monomials);
  std::swap(polynomial.coefficients, spare_.coefficients);
  return {};
}

template <class Field>
Reduction<Field>::Reduction(Basis<Field>& basis)
    : basis_(basis), cancellation_(basis.field(), basis.work()), table_(basis.layout()) {}

template <class Field>
Result<WorkingPolynomial<Field>> Reduction<Field>::remainder_of_pair(uint32_t i, uint32_t j) {
  // A zero element has no leading monomial from which to form the lcm.
  if (basis_.is_zero(i) || basis_.is_zero(j)) return refusal(DiagnosticCode::DomainError, "zero_polynomial");
  table_.clear();
  TRY(shift(i, TRY(table_.lcm(basis_.lead(i), basis_.lead(j)))));

  const Coefficients<Field>& first = basis_.coefficients(i);
  TRY(basis_.work().pay(first.limbs * length(first.lead_inverse)));
  // The shifted monomials are copied, since cancel_lead below refills the same buffer for element
  // j.
  Polynomial polynomial{.monomials = shifted_, .coefficients = {}};
  if constexpr (Field::fraction_free) {
    for (const Integer& value : first.values) polynomial.coefficients.push_back(value.clone());
    // The integers stay as they are and the scale makes the half monic: 3x + 6y is kept with the
    // scale 1/3.
    polynomial.scale = Rational::make(1, first.values.front().clone());
  } else {
    for (const auto& value : first.values) {
      polynomial.coefficients.push_back(basis_.field().mul(value, first.lead_inverse));
    }
  }
  // Both halves lead with the lcm, so cancelling the lead with element j subtracts the second half
  // and leaves the S-polynomial.
  TRY(cancel_lead(polynomial, j));
  return reduce(std::move(polynomial));
}

template <class Field>
Result<WorkingPolynomial<Field>> Reduction<Field>::remainder(Polynomial polynomial) {
  table_.clear();
  TRY(move_monomials(polynomial.monomials, basis_.table(), table_, basis_.work()));
  return reduce(std::move(polynomial));
}

// The monomials of that multiple of element k which has this leading monomial.
template <class Field>
Result<void> Reduction<Field>::shift(uint32_t k, MonomialId lead) {
  TRY(basis_.work().pay(basis_.monomials(k).size() * term_cost(basis_.layout().variable_count)));
  // The leading monomial of element k must divide `lead`: for xy and x^2 y the multiplier is x.
  // Multiplying by one monomial keeps the order of the terms, which the merge in cancel relies on.
  const MonomialId multiplier = TRY(table_.quotient(table_[lead], basis_.lead(k)));
  shifted_.clear();
  for (MonomialId monomial : basis_.monomials(k)) {
    shifted_.push_back(TRY(table_.product(table_[multiplier], basis_.table()[monomial])));
  }
  return {};
}

template <class Field>
Result<void> Reduction<Field>::cancel_lead(Polynomial& polynomial, uint32_t k) {
  TRY(shift(k, polynomial.monomials.front()));
  return cancellation_.cancel(polynomial, 0, shifted_, basis_.coefficients(k), table_);
}

// Each round removes the leading term and can bring in only smaller ones. It ends at zero or at a
// lead that no element divides; the terms below that lead are not examined.
template <class Field>
Result<WorkingPolynomial<Field>> Reduction<Field>::reduce(Polynomial polynomial) {
  Work& work = basis_.work();
  while (!polynomial.is_zero()) {
    const Monomial lead = table_[polynomial.monomials.front()];
    TRY(basis_.layout().check_packable(lead.exponents));
    TRY(work.pay(basis_.search_cost()));
    const uint32_t k = basis_.next_divisor(lead);
    TRY(basis_.check_packable(k));
    if (k == basis_.size()) break;
    TRY(cancel_lead(polynomial, k));

    // Each shift may add monomials that soon drop out of use. With 1000 terms left, the table is
    // rebuilt once it holds more than 2000 + 65536. The ids in the shift buffer go stale then, but
    // the next shift refills it before use.
    if (table_.size() > 2 * polynomial.size() + max_stale_monomials) {
      const MonomialTable crowded = std::exchange(table_, MonomialTable(basis_.layout()));
      TRY(move_monomials(polynomial.monomials, crowded, table_, work));
    }
  }
  // The content is left in during the loop and removed once here.
  if constexpr (Field::fraction_free) TRY(make_primitive(polynomial, work));
  // The private table is cleared by the next call, so the result must refer to the table of the
  // basis.
  TRY(move_monomials(polynomial.monomials, table_, basis_.table(), work));
  // The lists have been the buffers of longer polynomials.
  polynomial.monomials.shrink_to_fit();
  polynomial.coefficients.shrink_to_fit();
  return polynomial;
}

// The member templates are defined in this source file, so other files can link only against the
// kernels instantiated here.
template class Cancellation<FpWordKernel>;
template class Cancellation<FpBigKernel>;
template class Cancellation<RationalKernel>;
template class Reduction<FpWordKernel>;
template class Reduction<FpBigKernel>;
template class Reduction<RationalKernel>;

}  // namespace morvex_engine::polynomial::groebner
