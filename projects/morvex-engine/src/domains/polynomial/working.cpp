/*
 * Converts polynomials between the canonical form and the working form, in which monomials are
 * identifiers of a shared table and coefficients lie in a parallel list. Over a prime field the
 * coefficients are residues; over the rationals they are integers with one common scale. The two
 * lists must stay in step, and a working polynomial can be read back only with the table that
 * interned its monomials. Work and memory are charged along the way, so long inputs are refused
 * through TRY.
 */
#include "morvex-engine/src/domains/polynomial/working.hpp"

namespace morvex_engine::polynomial {

template <class Field>
Result<WorkingPolynomial<Field>> to_working(const Field& field, const CanonicalPolynomial& polynomial,
                                            MonomialTable& table, Work& work) {
  TRY(work.pay(polynomial.terms.size() * term_cost(table.layout().variable_count)));
  WorkingPolynomial<Field> working;
  working.monomials.reserve(polynomial.terms.size());
  if constexpr (Field::fraction_free) {
    std::vector<const NumericValue*> numbers;
    for (const MonomialTerm& term : polynomial.terms) {
      // Skipped in both lists at once, so that position i keeps meaning the same term in each.
      if (term.coefficient.is_zero()) continue;
      working.monomials.push_back(TRY(table.intern(term.exponents)));
      numbers.push_back(&term.coefficient);
    }
    // A polynomial with no terms left keeps the scale one and never reaches primitive_part.
    if (working.is_zero()) return working;
    // The coefficients 1/2 and 3/4 become 2 and 3 with the scale 1/4.
    PrimitivePart part = TRY(primitive_part(numbers, work));
    working.coefficients = std::move(part.integers);
    working.scale = std::move(part.scale);
  } else {
    Footprint footprint;
    for (const MonomialTerm& term : polynomial.terms) {
      TRY(work.pay_product(term.coefficient, field.prime()));
      auto residue = TRY(field.reduce_number(term.coefficient));
      // Tested before interning, so a term that vanishes leaves no monomial in the table: modulo
      // 7, 14x is dropped.
      if (field.is_zero(residue)) continue;
      TRY(footprint.add_limbs(residue));
      working.monomials.push_back(TRY(table.intern(term.exponents)));
      working.coefficients.push_back(std::move(residue));
    }
  }
  return working;
}

template <class Field>
Result<CanonicalPolynomial> to_canonical(const WorkingPolynomial<Field>& polynomial, const MonomialTable& table,
                                         RingId ring, Work& work) {
  Footprint footprint;
  // The size of all terms is checked before the reserve below asks for the memory.
  TRY(footprint.add(polynomial.size(), term_bytes(table.layout().variable_count)));
  if constexpr (Field::fraction_free) {  // each coefficient will be a multiple of this numerator
    TRY(check_size(polynomial.size(), length(polynomial.scale.numerator()) * sizeof(uint64_t)));
  }
  TRY(work.pay(polynomial.size() * (term_cost(table.layout().variable_count) + allocation_cost)));
  CanonicalPolynomial canonical{{}, ring};
  canonical.terms.reserve(polynomial.size());
  for (size_t i = 0; i < polynomial.size(); ++i) {
    NumericValue coefficient;
    if constexpr (Field::fraction_free) {
      coefficient = TRY(scaled(polynomial.coefficients[i], polynomial.scale, work));
    } else {
      // The working polynomial is const and stays usable, so its element is copied rather than
      // moved.
      coefficient = Field::copy(polynomial.coefficients[i]);
    }
    TRY(footprint.add_limbs(coefficient));
    const Exponents exponents = table.exponents(polynomial.monomials[i]);
    canonical.terms.push_back({std::move(coefficient), {exponents.begin(), exponents.end()}});
  }
  return canonical;
}

Result<void> make_primitive(WorkingPolynomial<RationalKernel>& polynomial, Work& work) {
  // Divides the coefficients in place and returns what it took out. With the coefficients 4 and 6
  // and the scale 1/2, they become 2 and 3, and the scale becomes 2 * 1/2 = 1.
  Integer content = TRY(remove_content(polynomial.coefficients, work));
  if (content.is_zero() || content.is_one()) return {};
  TRY(work.pay_product(content, polynomial.scale));
  polynomial.scale = Rational::mul(polynomial.scale, std::move(content));
  return {};
}

// The template bodies are only in this source file, so a further kernel needs its own line here or
// its callers won't link.
#define INSTANTIATE(Field)                                                                                         \
  template Result<WorkingPolynomial<Field>> to_working(const Field&, const CanonicalPolynomial&, MonomialTable&,   \
                                                       Work&);                                                     \
  template Result<CanonicalPolynomial> to_canonical(const WorkingPolynomial<Field>&, const MonomialTable&, RingId, \
                                                    Work&)
INSTANTIATE(FpWordKernel);
INSTANTIATE(FpBigKernel);
INSTANTIATE(RationalKernel);
#undef INSTANTIATE

}  // namespace morvex_engine::polynomial
