#include "morvex-engine/src/domains/polynomial/dense.hpp"

#include <cassert>
#include <span>

#include "morvex-engine/src/domains/polynomial/content.hpp"

namespace morvex_engine::polynomial {
namespace {

template <class Element>
Result<Footprint> footprint_of(const Dense<Element>& list) {
  Footprint footprint;
  TRY(footprint.add(list.size(), sizeof(Element)));
  for (const Element& entry : list) TRY(footprint.add_limbs(entry));
  return footprint;
}

// row += factor · source, over the length of the row.
Result<void> add_multiple(FpWordKernel field, std::span<uint64_t> row, uint64_t factor, const Dense<uint64_t>& source,
                          Footprint&, Work& work) {
  TRY(work.pay(row.size()));
  const auto multiplier = field.multiplier(factor);
  for (size_t i = 0; i < row.size(); ++i) row[i] = field.add(row[i], field.mul(multiplier, source[i]));
  return {};
}

template <class Field, class Element>
Result<void> add_multiple(const Field& field, std::span<Element> row, const Element& factor,
                          const Dense<Element>& source, Footprint& footprint, Work& work) {
  TRY(work.pay(row.size() * reduction_cost(field)));
  for (size_t i = 0; i < row.size(); ++i) {
    TRY(work.pay_product(factor, source[i]));
    const Element product = field.mul(factor, source[i]);
    TRY(work.pay(sum_cost(row[i], product)));
    TRY(footprint.replace(row[i], field.add(row[i], product)));
  }
  return {};
}

// Makes `list` a multiple of its remainder by `divisor`, without fractions. A step multiplies the whole list by a
// number; entries below the divisor's reach get their share, `owed`, only when they come into it.
Result<void> take_pseudo_remainder(Dense<Integer>& list, const Dense<Integer>& divisor, Work& work) {
  const size_t degree = divisor.size() - 1;
  Footprint footprint = TRY(footprint_of(list));
  const auto multiply = [&](Integer& entry, const Integer& factor) -> Result<void> {
    if (entry.is_zero() || factor.is_one()) return work.pay(1);
    TRY(work.pay_product(entry, factor));
    return footprint.replace(entry, Integer::mul(entry, factor));
  };

  Integer owed = 1;
  for (; list.size() > degree; list.pop_back()) {
    const size_t shift = list.size() - 1 - degree;
    TRY(multiply(list[shift], owed));
    if (list.back().is_zero()) continue;

    TRY(work.pay_product(list.back(), divisor.back()));
    const Integer common = Integer::gcd(list.back(), divisor.back());
    const Integer scale = TRY(exact_quotient(divisor.back(), common, work));
    const Integer factor = Integer::neg(TRY(exact_quotient(list.back(), common, work)));
    const std::span row = std::span(list).subspan(shift, degree);
    for (Integer& entry : row) TRY(multiply(entry, scale));
    TRY(add_multiple(RationalKernel(), row, factor, divisor, footprint, work));
    TRY(multiply(owed, scale));
    TRY(footprint.replace(list.back(), Integer()));
  }
  trim(list);
  return {};
}

}  // namespace

Result<Dense<const NumericValue*>> to_dense(const CanonicalPolynomial& polynomial, Variable variable,
                                            size_t entry_bytes, Work& work) {
  uint64_t size = 0;
  for (const MonomialTerm& term : polynomial.terms) size = std::max(size, term.exponents[variable.index] + uint64_t{1});
  TRY(check_size(size, entry_bytes));
  TRY(work.pay(size));
  Dense<const NumericValue*> list(size);
  for (const MonomialTerm& term : polynomial.terms) {
    list[term.exponents[variable.index]] = term.coefficient.is_zero() ? nullptr : &term.coefficient;
  }
  trim(list);
  return list;
}

template <class Field>
Result<size_t> divide_in_place(const Field& field, Dense<typename Field::Element>& list,
                               const Dense<typename Field::Element>& divisor, Work& work) {
  using Element = Field::Element;
  assert(!divisor.empty() && divisor.size() <= list.size());
  const size_t degree = divisor.size() - 1;
  TRY(work.pay(list.size() + length(divisor.back()) * length(divisor.back())));
  const Element inverse = TRY(field.inverse(divisor.back()));
  Footprint footprint = TRY(footprint_of(list));

  size_t untouched = list.size();
  for (size_t shift = list.size() - degree; shift-- > 0;) {
    Element& leading = list[shift + degree];
    if (field.is_zero(leading)) continue;
    TRY(work.pay_product(leading, inverse));
    TRY(footprint.replace(leading, field.mul(leading, inverse)));
    TRY(add_multiple(field, std::span(list).subspan(shift, degree), field.neg(leading), divisor, footprint, work));
    untouched = shift;
  }
  return untouched;
}

template Result<size_t> divide_in_place(const FpWordKernel&, Dense<uint64_t>&, const Dense<uint64_t>&, Work&);
template Result<size_t> divide_in_place(const FpBigKernel&, Dense<Integer>&, const Dense<Integer>&, Work&);
template Result<size_t> divide_in_place(const Fractions&, Dense<Rational>&, const Dense<Rational>&, Work&);

Result<Dense<Integer>> primitive_gcd(Dense<Integer> a, Dense<Integer> b, Work& work) {
  if (a.size() < b.size()) std::swap(a, b);
  while (b.size() > 1) {
    TRY(take_pseudo_remainder(a, b, work));
    TRY(remove_content(a, work));
    std::swap(a, b);
  }
  Dense<Integer> gcd = std::move(b.empty() ? a : b);
  if (!gcd.empty() && gcd.back().is_negative()) {
    for (Integer& entry : gcd) entry = Integer::neg(entry);
  }
  return gcd;
}

}  // namespace morvex_engine::polynomial
