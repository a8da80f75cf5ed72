/*
 * Stores the elements of a basis along with what reduction asks of them again and again: degrees,
 * divisor masks, inverses and sizes. The shapes and masks of the base class and the entries of the
 * derived one are parallel lists, so position k must mean the same element in all of them.
 * Polynomials of the caller enter through append, which translates them to numbered monomials, and
 * leave through release, which hands back the kept original or translates the working form.
 */
#include "morvex-engine/src/domains/polynomial/groebner/basis.hpp"

#include <algorithm>

namespace morvex_engine::polynomial::groebner {

// The degree is the largest over all monomials, because the leading one needn't have it: where x
// ranks above y^3, x + y^3 has degree 3.
void BasisMonomials::add(std::span<const MonomialId> monomials, std::optional<uint32_t> sugar) {
  uint32_t degree = 0;
  for (MonomialId monomial : monomials) degree = std::max(degree, saturated(table_[monomial].degree));
  const uint32_t k = size();
  shapes_.push_back({monomials, degree, sugar.value_or(degree)});
  // A zero element has no leading monomial to read. Its mask of ones makes the mask test of
  // next_divisor fail for a multiple whose mask lacks any bit.
  lead_masks_.push_back(is_zero(k) ? UINT64_MAX : lead(k).mask);
  if (!is_zero(k) && !layout().check_packable(lead(k).exponents)) first_unpackable_ = std::min(first_unpackable_, k);
}

void BasisMonomials::clear() {
  shapes_.clear();
  lead_masks_.clear();
  first_unpackable_ = UINT32_MAX;
}

// Rationals get the bit length of the longest value, prime fields the inverse of the leading one.
// An empty list has no inverse, and a leading one needs no inversion.
template <class Field>
Result<Coefficients<Field>> Coefficients<Field>::of(const Field& field, std::span<const Element> values, Work& work) {
  Coefficients coefficients{.values = values, .limbs = total_length(values)};
  if constexpr (Field::fraction_free) {
    for (const Integer& value : values) coefficients.bits = std::max(coefficients.bits, value.bits());
  } else if (!values.empty()) {
    TRY(work.pay_product(values.front(), field.prime()));
    coefficients.lead_inverse = field.is_one(values.front()) ? field.one() : TRY(field.inverse(values.front()));
  }
  return coefficients;
}

template <class Field>
Result<void> Basis<Field>::append(CanonicalPolynomial given, std::optional<uint32_t> sugar) {
  // The original is attached only once the entry exists, so a failure here leaves the basis as it
  // was.
  TRY(append(TRY(to_working(field_, given, table(), work_)), sugar));
  entries_.back().given = std::move(given);
  return {};
}

template <class Field>
Result<void> Basis<Field>::append(Polynomial polynomial, std::optional<uint32_t> sugar) {
  TRY(work_.pay(polynomial.size() + 1));
  // Moving a list leaves its entries where they are.
  auto coefficients = TRY(Coefficients<Field>::of(field_, polynomial.coefficients, work_));
  // The memory is counted before the entry is stored. Limbs are added only beyond one for each
  // coefficient: 3 coefficients with 7 limbs together add 4.
  TRY(footprint_.add(1, sizeof(Entry)));
  TRY(footprint_.add(polynomial.size(), sizeof(MonomialId) + sizeof(typename Field::Element)));
  TRY(footprint_.add(coefficients.limbs - polynomial.size(), sizeof(uint64_t)));
  entries_.push_back({std::move(polynomial), std::move(coefficients), {}});
  add(entries_.back().polynomial.monomials, sugar);
  return {};
}

// Marks 1, 0, 1 move the elements at 0 and 2 to 0 and 1, so positions taken before are void. The
// kept ones lose their sugar and fall back to their total degree.
template <class Field>
std::vector<WorkingPolynomial<Field>> Basis<Field>::keep_only(const std::vector<bool>& marked) {
  std::deque<Entry> all = std::exchange(entries_, {});
  clear();
  std::vector<Polynomial> dropped;
  for (size_t k = 0; k < all.size(); ++k) {
    if (marked[k]) {
      entries_.push_back(std::move(all[k]));
      add(entries_.back().polynomial.monomials, {});
    } else if (all[k].given) {
      dropped.push_back(std::move(all[k].polynomial));
    }
  }
  return dropped;
}

template <class Field>
Result<std::vector<CanonicalPolynomial>> Basis<Field>::release() {
  // Counts the memory of the whole result before the first polynomial is translated. The scale's
  // limbs beyond two count once for each term: a length of 5 over 10 terms adds 30.
  Footprint footprint;
  for (const Entry& entry : entries_) {
    const size_t terms = entry.polynomial.size();
    TRY(footprint.add(terms, term_bytes(layout().variable_count)));
    TRY(footprint.add(entry.coefficients.limbs - terms, sizeof(uint64_t)));
    if constexpr (Field::fraction_free) {
      TRY(footprint.add(terms, (length(entry.polynomial.scale) - 2) * sizeof(uint64_t)));
    }
  }
  std::vector<CanonicalPolynomial> polynomials;
  for (Entry& entry : entries_) {
    polynomials.push_back(entry.given ? std::move(*entry.given)
                                      : TRY(to_canonical(entry.polynomial, table(), ring_, work_)));
  }
  clear();
  entries_.clear();
  return polynomials;
}

// The member templates are defined in this source file, so another kernel needs its own two lines
// here.
template struct Coefficients<FpWordKernel>;
template struct Coefficients<FpBigKernel>;
template struct Coefficients<RationalKernel>;
template class Basis<FpWordKernel>;
template class Basis<FpBigKernel>;
template class Basis<RationalKernel>;

// Overwrites the numbers in place. If an intern fails midway, the front of the list already
// belongs to the new table and the rest to the old one.
Result<void> move_monomials(std::span<MonomialId> monomials, const MonomialTable& from, MonomialTable& to, Work& work) {
  TRY(work.pay(monomials.size() * term_cost(from.layout().variable_count)));
  for (MonomialId& monomial : monomials) monomial = TRY(to.intern(from.exponents(monomial)));
  return {};
}

Result<CanonicalPolynomial> normalize_element(CanonicalPolynomial polynomial, const RingTable& rings, StepMeter meter) {
  CanonicalPolynomial canonical = TRY(canonicalize_polynomial(std::move(polynomial), rings, meter));
  drop_vanishing_terms(canonical, *rings.get(canonical.ring));
  return canonical;
}

Result<CanonicalPolynomial> check_element(CanonicalPolynomial polynomial, const RingTable& rings, StepMeter meter) {
  const MonomialLayout& layout = TRY(rings.require(polynomial.ring))->layout;
  for (const MonomialTerm& term : polynomial.terms) {
    // Only a term of the wrong length is put to the packing check here; one of the right length
    // goes on whatever its exponents are.
    if (term.exponents.size() != layout.variable_count) TRY(layout.check_packable(term.exponents));
  }
  return normalize_element(std::move(polynomial), rings, meter);
}

bool all_in_ring(std::span<const CanonicalPolynomial> polynomials, RingId ring) {
  return std::ranges::all_of(polynomials, [&](const CanonicalPolynomial& each) { return each.ring == ring; });
}

Result<const CoefficientRing*> require_field(RingId ring, const RingTable& rings, std::string_view operation) {
  const CoefficientRing* kernel = TRY(rings.coefficient_kernel(ring));
  if (!kernel->is_field()) return refusal(DiagnosticCode::PolynomialNonFieldDivision, operation);
  return kernel;
}

}  // namespace morvex_engine::polynomial::groebner
