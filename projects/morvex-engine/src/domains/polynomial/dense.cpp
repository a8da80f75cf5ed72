// The gcd over the integers is put together from gcds modulo primes, because remainders grow: those of two lists of
// degree n have n times as many digits as the lists.
//
// Let l be the gcd of the two leading coefficients. Modulo a prime that doesn't divide l the gcd has at least the true
// degree, and for all but a few primes l times the monic one is the image of one and the same multiple of the true
// gcd. So the images of the least degree seen are combined, and what divides both lists is the answer.
#include "morvex-engine/src/domains/polynomial/dense.hpp"

#include <cassert>
#include <span>

#include "morvex-engine/src/domains/number_theory/primes.hpp"
#include "morvex-engine/src/domains/polynomial/content.hpp"
#include "morvex-engine/src/numeric_clone.hpp"

namespace morvex_engine::polynomial {
namespace {

// The search for primes begins above this. Such primes fill almost a whole word, so each one adds
// about 62 bits to the modulus and few are needed.
constexpr uint64_t gcd_primes_start = uint64_t{1} << 62;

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
  // Residues stay one word long, so the price is known at once and the footprint isn't needed.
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
    // Paid separately from the product, because the price depends on how long the product came
    // out.
    TRY(work.pay(sum_cost(row[i], product)));
    TRY(footprint.replace(row[i], field.add(row[i], product)));
  }
  return {};
}

// Whether the divisor, which has no content, divides. The quotient would be integral, and isn't kept.
Result<bool> is_multiple(const Dense<Integer>& multiple, const Dense<Integer>& divisor, Work& work) {
  // Long division from the top. As the divisor has no content, a quotient over the rationals would
  // have integer coefficients (Gauss's lemma), so the first leading entry that leaves a rest
  // settles the answer. 2x² + 3x + 1 by 2x + 1 takes the factors 1 and 1 and ends with nothing
  // left.
  TRY(work.pay(total_length(multiple)));
  Dense<Integer> list = clone_integers(multiple);
  Footprint footprint = TRY(footprint_of(list));
  const size_t degree = divisor.size() - 1;
  for (; list.size() > degree; list.pop_back()) {
    if (list.back().is_zero()) continue;
    TRY(work.pay_product(list.back(), divisor.back()));
    const auto [factor, rest] = TRY(Integer::div_rem_trunc(list.back(), divisor.back()));
    if (!rest.is_zero()) return false;
    // The entries below the leading one. That one would cancel exactly, so it is set to zero
    // instead of being computed, which also takes its limbs out of the footprint before it is
    // popped.
    const std::span row = std::span(list).last(degree + 1).first(degree);
    TRY(add_multiple(RationalKernel(), row, Integer::neg(factor), divisor, footprint, work));
    TRY(footprint.replace(list.back(), Integer()));
  }
  trim(list);
  return list.empty();
}

Dense<Integer> with_positive_lead(Dense<Integer> list) {
  if (!list.empty() && list.back().is_negative()) {
    for (Integer& entry : list) entry = Integer::neg(entry);
  }
  return list;
}

// A list that is known modulo more and more primes. Its entries are the residues that are nearest to zero.
struct CombinedImages {
  Dense<Integer> list;
  Integer modulus = 1;
  Footprint footprint = {};

  // Of a new prime, and as long as the list. False: no entry had to change.
  Result<bool> add(FpWordKernel field, const Dense<uint64_t>& image, Work& work) {
    // The inverse exists because the prime is new and so doesn't divide the modulus.
    const uint64_t prime = field.prime(), inverse = TRY(field.inverse(field.reduce(modulus)));
    TRY(work.pay(list.size() * (3 * length(modulus) + allocation_cost)));
    bool changed = false;
    for (size_t i = 0; i < list.size(); ++i) {
      // Chinese remaindering: adding a multiple of the modulus keeps the old residues, and the
      // digit is the multiple that also gives the new one. An entry 2 modulo 5 with the image 4
      // modulo 7 has the digit (4 - 2) · 3 = 6, taken as -1, so it becomes 2 - 5 = -3.
      const uint64_t digit = field.mul(field.sub(image[i], field.reduce(list[i])), inverse);
      if (digit == 0) continue;
      changed = true;
      // The unsigned difference wraps around, and the cast makes it the negative number meant.
      // Half a word-sized prime fits in an int64_t.
      const auto nearest = static_cast<int64_t>(digit > prime / 2 ? digit - prime : digit);
      TRY(footprint.replace(list[i], Integer::add(list[i], Integer::mul(modulus, nearest))));
    }
    modulus = Integer::mul(modulus, prime);
    return changed;
  }
};

}  // namespace

Result<Dense<const NumericValue*>> to_dense(const CanonicalPolynomial& polynomial, Variable variable,
                                            size_t entry_bytes, Work& work) {
  uint64_t size = 0;
  // Added in 64 bits, since the greatest uint32_t exponent plus one would wrap to 0.
  for (const MonomialTerm& term : polynomial.terms) size = std::max(size, term.exponents[variable.index] + uint64_t{1});
  TRY(check_size(size, entry_bytes));
  TRY(work.pay(size));
  // The entries point into the polynomial, which has to outlive the list and keep its terms in
  // place.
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
  // The leading coefficient is inverted once, so that each step multiplies instead of dividing.
  TRY(work.pay(list.size() + length(divisor.back()) * length(divisor.back())));
  const Element inverse = TRY(field.inverse(divisor.back()));
  Footprint footprint = TRY(footprint_of(list));

  size_t untouched = list.size();
  for (size_t shift = list.size() - degree; shift-- > 0;) {
    Element& leading = list[shift + degree];
    if (field.is_zero(leading)) continue;
    TRY(work.pay_product(leading, inverse));
    // The quotient's coefficient takes the place of the entry it cancels, and later steps work
    // below it. Modulo 7, dividing {1, 3, 2} by {1, 1} gives {1, 1, 2} and then {0, 1, 2}:
    // remainder 0, quotient 2x + 1.
    TRY(footprint.replace(leading, field.mul(leading, inverse)));
    TRY(add_multiple(field, std::span(list).subspan(shift, degree), field.neg(leading), divisor, footprint, work));
    untouched = shift;
  }
  return untouched;
}

template Result<size_t> divide_in_place(const FpWordKernel&, Dense<uint64_t>&, const Dense<uint64_t>&, Work&);
template Result<size_t> divide_in_place(const FpBigKernel&, Dense<Integer>&, const Dense<Integer>&, Work&);
template Result<size_t> divide_in_place(const Fractions&, Dense<Rational>&, const Dense<Rational>&, Work&);

template <class Field>
Result<Dense<typename Field::Element>> monic_gcd(const Field& field, Dense<typename Field::Element> a,
                                                 Dense<typename Field::Element> b, Work& work) {
  for (; !b.empty(); std::swap(a, b)) {
    // The swap at the end of the round puts the longer list first, as the division requires.
    if (a.size() < b.size()) continue;
    TRY(divide_in_place(field, a, b, work));
    // Cuts off the quotient and keeps the remainder, which the swap then makes the next divisor.
    a.resize(b.size() - 1);
    trim(a);
  }
  if (a.empty()) return a;
  TRY(work.pay(total_length(a) * length(field.prime()) + a.size() * reduction_cost(field)));
  const auto inverse = TRY(field.inverse(a.back()));
  Footprint footprint = TRY(footprint_of(a));
  for (auto& entry : a) TRY(footprint.replace(entry, field.mul(entry, inverse)));
  return a;
}

template Result<Dense<uint64_t>> monic_gcd(const FpWordKernel&, Dense<uint64_t>, Dense<uint64_t>, Work&);
template Result<Dense<Integer>> monic_gcd(const FpBigKernel&, Dense<Integer>, Dense<Integer>, Work&);

Result<Dense<Integer>> primitive_gcd(const Dense<Integer>& a, const Dense<Integer>& b, Work& work) {
  if (a.empty() || b.empty()) return with_positive_lead(clone_integers(a.empty() ? b : a));
  TRY(work.pay_product(a.back(), b.back()));
  const Integer lead = Integer::gcd(a.back(), b.back());

  CombinedImages combined;
  // This first field just carries the lower bound; it is replaced before anything is computed in
  // it.
  for (FpWordKernel field(gcd_primes_start);;) {
    field = TRY(next_field_not_dividing(lead, field.prime(), work));
    Dense<uint64_t> first = TRY(image_in(field, a, work)), second = TRY(image_in(field, b, work));
    Dense<uint64_t> image = TRY(monic_gcd(field, std::move(first), std::move(second), work));
    // A smaller degree shows that all primes combined so far gave too large a gcd, so list and
    // modulus start afresh. A larger degree, below, discards the new prime instead.
    if (combined.list.empty() || image.size() < combined.list.size()) combined = {Dense<Integer>(image.size())};
    if (image.size() > combined.list.size()) continue;
    // The true degree is no greater than that of an image, so the gcd is a constant, and without
    // content that is 1.
    if (image.size() == 1) {
      combined.list.front() = 1;
      return std::move(combined.list);
    }

    // A monic image has lost its leading coefficient. For the gcd 2x + 1 and a lead of 6, the
    // scaled images combine to 6x + 3, and removing the content gives 2x + 1 back.
    const uint64_t factor = field.reduce(lead);
    for (uint64_t& entry : image) entry = field.mul(entry, factor);
    // The trial divisions are dear, so they wait until a further prime changes nothing. The first
    // image always changes the list, because its leading entry isn't zero.
    if (TRY(combined.add(field, image, work))) continue;
    // A copy, since the combined list must go on unchanged if the candidate fails.
    Dense<Integer> candidate = with_positive_lead(clone_integers(combined.list));
    TRY(remove_content(candidate, work));
    // A common divisor whose degree is at least that of the gcd is the gcd, so passing both tests
    // proves the answer, whichever primes were used.
    if (TRY(is_multiple(a, candidate, work)) && TRY(is_multiple(b, candidate, work))) return candidate;
  }
}

Result<FpWordKernel> next_field_not_dividing(const Integer& number, uint64_t after, Work& work) {
  using enum number_theory::PrimalityVerdict;
  // Ends because a number other than 0 has finitely many prime divisors; with 0 no prime would do.
  // After 4, the number 10 rules out 5, and the field is that of 7.
  for (uint64_t n = after + 1;; ++n) {
    TRY(work.pay(operations_per_step));
    const auto verdict = number_theory::primality_test(n, {}, work.meter()).verdict();
    if (verdict == Inconclusive) return budget_exceeded();
    if (verdict != Prime) continue;
    TRY(work.pay(length(number)));
    if (const FpWordKernel field(n); field.reduce(number) != 0) return field;
  }
}

Result<Dense<uint64_t>> image_in(FpWordKernel field, const Dense<Integer>& list, Work& work) {
  TRY(work.pay(2 * total_length(list)));
  Dense<uint64_t> image(list.size());
  std::ranges::transform(list, image.begin(), [&](const Integer& entry) { return field.reduce(entry); });
  // The leading coefficient may vanish: 7x + 1 modulo 7 is the list {1}.
  trim(image);
  return image;
}

}  // namespace morvex_engine::polynomial
