/*
 * Adds, subtracts and multiplies polynomials of one ring. Sum and difference put the terms of both
 * operands into one list and leave merging and sorting to canonicalize_terms. The product is
 * formed over the ring's coefficient field, with one running sum for each monomial, and is turned
 * back into canonical form at the end. The public functions compare the rings first, then settle
 * zero operands, and only then look the ring up and check the terms.
 */
#include "morvex-engine/src/domains/polynomial/operations.hpp"

#include "morvex-engine/src/domains/polynomial/builder.hpp"
#include "morvex-engine/src/domains/polynomial/working.hpp"

namespace morvex_engine::polynomial {
namespace {

Result<void> check_exponent_lengths(const CanonicalPolynomial& a, const CanonicalPolynomial& b,
                                    const RingDescriptor& ring) {
  for (const CanonicalPolynomial* operand : {&a, &b}) {
    for (const MonomialTerm& term : operand->terms) TRY(check_exponent_length(term, ring));
  }
  return {};
}

// The terms of the first operand come first; sub_polynomial counts on this to find those of the
// second.
std::vector<MonomialTerm> terms_of_both(const CanonicalPolynomial& a, const CanonicalPolynomial& b) {
  std::vector<MonomialTerm> terms;
  terms.reserve(a.terms.size() + b.terms.size());
  for (const CanonicalPolynomial* operand : {&a, &b}) {
    for (const MonomialTerm& term : operand->terms) terms.push_back(term.clone());
  }
  return terms;
}

// Each product of two terms goes to the sum of its monomial; the sums are sorted once.
template <class Field>
Result<CanonicalPolynomial> multiply(const Field& field, const CanonicalPolynomial& left,
                                     const CanonicalPolynomial& right, const RingDescriptor& ring, Work& work) {
  using Element = Field::Element;
  // The products need a table of their own: their ids then count from 0 without gaps and can index
  // sums. It also lets views into factors stay good while products grows.
  MonomialTable factors(ring.layout), products(ring.layout);
  const WorkingPolynomial<Field> a = TRY(to_working(field, left, factors, work));
  const WorkingPolynomial<Field> b = TRY(to_working(field, right, factors, work));

  std::vector<Element> sums;
  Footprint footprint;
  const uint64_t row_length = total_length(b.coefficients);
  for (size_t i = 0; i < a.size(); ++i) {
    // Each monomial is looked up and compared.
    const uint64_t limbs = length(a.coefficients[i]);
    // Paid for a whole row before it is computed, so a meter that runs out stops the work ahead of
    // the row.
    TRY(work.pay(limbs * row_length + b.size() * (2 * products.lookup_cost() + reduction_cost(field))));
    const Monomial monomial = factors[a.monomials[i]];
    for (size_t j = 0; j < b.size(); ++j) {
      const MonomialId place = TRY(products.product(monomial, factors[b.monomials[j]]));
      // Ids are given in sequence, so an id equal to the number of sums is new. For (x + 1)(x -
      // 1), taken in that order, x^2 gets 0 and -x gets 1; the second row adds x to sum 1, which
      // becomes 0, and -1 gets 2.
      if (place.value == sums.size()) {
        TRY(footprint.add(1, sizeof(Element)));
        sums.emplace_back();
      }
      Element& sum = sums[place.value];
      // The running sum grows from row to row, so its length is known only now and isn't part of
      // the row's price.
      TRY(work.pay(length(sum) + heap_cost(limbs, length(b.coefficients[j]))));
      TRY(footprint.replace(sum, field.add(sum, field.mul(a.coefficients[i], b.coefficients[j]))));
    }
  }

  WorkingPolynomial<Field> product;
  TRY(work.pay(products.sort_cost()));
  for (MonomialId monomial : products.descending()) {
    // Terms that cancelled, such as x in the example above, still have an id and must not reach
    // the canonical form.
    if (field.is_zero(sums[monomial.value])) continue;
    product.monomials.push_back(monomial);
    product.coefficients.push_back(std::move(sums[monomial.value]));
  }
  if constexpr (Field::fraction_free) {
    TRY(work.pay_product(a.scale, b.scale));
    // The coefficients were multiplied without their scales, so the scales are multiplied here:
    // 1/2 and 1/3 give 1/6.
    product.scale = Rational::mul(a.scale, b.scale);
  }
  return to_canonical(product, products, ring.id, work);
}

}  // namespace

Result<void> check_same_ring(const CanonicalPolynomial& a, const CanonicalPolynomial& b) {
  if (a.ring != b.ring) return refusal(DiagnosticCode::DomainMismatch, "ring_mismatch");
  return {};
}

Result<void> check_exponent_length(const MonomialTerm& term, const RingDescriptor& ring) {
  if (term.exponents.size() == ring.variables.size()) return {};
  return refusal(DiagnosticCode::PolynomialVariableMismatch, "exponent_length");
}

Result<CanonicalPolynomial> add_polynomial(const CanonicalPolynomial& a, const CanonicalPolynomial& b,
                                           const RingTable& rings, StepMeter meter) {
  TRY(check_same_ring(a, b));
  if (a.terms.empty()) return b.clone();
  if (b.terms.empty()) return a.clone();
  // Called only for its refusal, which has to come before the result of rings.get is dereferenced.
  TRY(rings.coefficient_kernel(a.ring));
  return canonicalize_terms(*rings.get(a.ring), terms_of_both(a, b), rings, meter);
}

Result<CanonicalPolynomial> sub_polynomial(const CanonicalPolynomial& a, const CanonicalPolynomial& b,
                                           const RingTable& rings, StepMeter meter) {
  TRY(check_same_ring(a, b));
  // Only a zero b allows a shortcut. With a zero a the answer is -b, which needs the kernel.
  if (b.terms.empty()) return a.clone();
  const CoefficientRing* kernel = TRY(rings.coefficient_kernel(a.ring));
  const RingDescriptor& ring = *rings.get(a.ring);
  TRY(check_exponent_lengths(a, b, ring));

  std::vector<MonomialTerm> terms = terms_of_both(a, b);
  // With 3 terms in a and 2 in b, these are the terms at 3 and 4.
  for (MonomialTerm& term : std::span(terms).last(b.terms.size()))
    term.coefficient = TRY(kernel->neg(term.coefficient));
  return canonicalize_terms(ring, std::move(terms), rings, meter);
}

Result<CanonicalPolynomial> mul_polynomial(const CanonicalPolynomial& a, const CanonicalPolynomial& b,
                                           const RingTable& rings, StepMeter meter) {
  TRY(check_same_ring(a, b));
  if (a.terms.empty() || b.terms.empty()) return CanonicalPolynomial{{}, a.ring};
  const CoefficientRing* kernel = TRY(rings.coefficient_kernel(a.ring));
  const RingDescriptor& ring = *rings.get(a.ring);
  TRY(check_exponent_lengths(a, b, ring));

  // A prime field refuses for itself, when it reduces a coefficient.
  if (const CoefficientDomain& domain = rings.coefficient_domain_for_descriptor(ring);
      domain.is_integer_or_rational()) {
    // All coefficients are checked before any product is formed, so a refusal costs no
    // multiplication.
    for (const CanonicalPolynomial* operand : {&a, &b}) {
      for (const MonomialTerm& term : operand->terms) TRY(domain.admit(term.coefficient));
    }
  }
  Work work(meter);
  return kernel->visit_field([&](const auto& field) { return multiply(field, a, b, ring, work); });
}

}  // namespace morvex_engine::polynomial
