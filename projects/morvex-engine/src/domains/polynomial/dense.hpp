// Polynomials in one variable as lists with an entry for every power, and the kernels that work in place on them.
#pragma once

#include <cstddef>
#include <vector>

#include "morvex-engine/src/domains/polynomial/coefficient_kernel.hpp"
#include "morvex-engine/src/domains/polynomial/cost.hpp"
#include "morvex-engine/src/domains/polynomial/object.hpp"

namespace morvex_engine::polynomial {

// The lowest power first. The last entry isn't zero, so the zero polynomial has none.
template <class Element>
using Dense = std::vector<Element>;

struct Variable {
  const RingDescriptor& ring;
  size_t index;
};

// The coefficients where they stand in a polynomial in which no other variable occurs; null for 0. Nothing is
// allocated unless a list of that length, with entries of `entry_bytes`, is allowed.
Result<Dense<const NumericValue*>> to_dense(const CanonicalPolynomial& polynomial, Variable variable,
                                            size_t entry_bytes, Work& work);

// `coefficient_of(power)` gives a Result<NumericValue> for each power below `size`. In every monomial order the higher
// power of a variable is the greater, so nothing is sorted.
template <class CoefficientOf>
Result<CanonicalPolynomial> from_dense(size_t size, Variable variable, Work& work, CoefficientOf coefficient_of) {
  const size_t variable_count = variable.ring.variables.size();
  TRY(work.pay(size * term_cost(variable_count)));
  CanonicalPolynomial polynomial{{}, variable.ring.id};
  Footprint footprint;
  for (size_t power = size; power-- > 0;) {
    NumericValue coefficient = TRY(coefficient_of(power));
    if (coefficient.is_zero()) continue;
    TRY(work.pay(allocation_cost));
    TRY(footprint.add(1, term_bytes(variable_count)));
    TRY(footprint.add_limbs(coefficient));
    polynomial.terms.push_back({std::move(coefficient), std::vector<uint32_t>(variable_count)});
    polynomial.terms.back().exponents[variable.index] = static_cast<uint32_t>(power);
  }
  return polynomial;
}

// The rationals with their fractions. A quotient has them anyway.
struct Fractions {
  using Element = Rational;

  static bool is_zero(const Element& a) { return a.is_zero(); }
  static Element add(const Element& a, const Element& b) { return Rational::add(a, b); }
  static Element neg(const Element& a) { return Rational::neg(a); }
  static Element mul(const Element& a, const Element& b) { return Rational::mul(a, b); }
  static Result<Element> inverse(const Element& a) { return Rational::try_div(Rational::one(), a); }
};

// Division with remainder over Fractions or a prime field; `divisor` isn't zero and not longer than `list`. With n its
// degree, the first n entries become the remainder and the others the quotient. Returns how many low entries no step
// has touched.
//
// An entry may be the prime itself. It stands for a coefficient that is a multiple of the prime: a term until a step
// touches it, and not one that can be divided by.
template <class Field>
Result<size_t> divide_in_place(const Field& field, Dense<typename Field::Element>& list,
                               const Dense<typename Field::Element>& divisor, Work& work);

// Over a prime field, by Euclid's algorithm. Empty when both are.
template <class Field>
Result<Dense<typename Field::Element>> monic_gcd(const Field& field, Dense<typename Field::Element> a,
                                                 Dense<typename Field::Element> b, Work& work);

// Of two lists without a content. Its leading coefficient is positive.
Result<Dense<Integer>> primitive_gcd(const Dense<Integer>& a, const Dense<Integer>& b, Work& work);

// The field of the least prime above `after` that doesn't divide the number, which isn't zero.
Result<FpWordKernel> next_field_not_dividing(const Integer& number, uint64_t after, Work& work);
Result<Dense<uint64_t>> image_in(FpWordKernel field, const Dense<Integer>& list, Work& work);

// Drops zeros from the end.
template <class Element>
void trim(std::vector<Element>& list) {
  while (!list.empty() && list.back() == Element()) list.pop_back();
}

}  // namespace morvex_engine::polynomial
