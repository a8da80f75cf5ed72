// The basis of a running computation. Elements are named by their position.
//
// BasisMonomials is the part that knows no coefficients: all that the criteria and the shape of a matrix depend on.
#pragma once

#include <cstdint>
#include <deque>
#include <optional>
#include <span>
#include <vector>

#include "morvex-engine/src/domains/polynomial/working.hpp"

namespace morvex_engine::polynomial::groebner {

// Sugars and the degrees that they are made of stop at 2^32 - 1.
inline uint32_t saturated(uint64_t degree) { return static_cast<uint32_t>(std::min<uint64_t>(degree, UINT32_MAX)); }

class BasisMonomials {
 public:
  explicit BasisMonomials(const MonomialLayout& layout) : table_(layout) {}

  MonomialTable& table() { return table_; }
  const MonomialTable& table() const { return table_; }
  const MonomialLayout& layout() const { return table_.layout(); }
  uint32_t size() const { return static_cast<uint32_t>(shapes_.size()); }

  std::span<const MonomialId> monomials(uint32_t k) const { return shapes_[k].monomials; }
  bool is_zero(uint32_t k) const { return monomials(k).empty(); }
  Monomial lead(uint32_t k) const { return table_[monomials(k).front()]; }
  uint32_t total_degree(uint32_t k) const { return shapes_[k].total_degree; }
  // The degree that the element would have if the generators had been made homogeneous.
  uint32_t sugar(uint32_t k) const { return shapes_[k].sugar; }

  // The first element from `start` on whose leading monomial divides; `size()` when there is none.
  uint32_t next_divisor(const Monomial& multiple, uint32_t start = 0) const {
    for (uint32_t k = start; k < size(); ++k) {
      if ((lead_masks_[k] & ~multiple.mask) == 0 && !is_zero(k) && divides(lead(k), multiple)) return k;
    }
    return size();
  }
  // Of trying every element once.
  uint64_t search_cost() const { return size() * term_cost(layout().variable_count); }
  // Fails as packing does, when the leading monomial of one of the first `count` elements is beyond the layout's bound.
  Result<void> check_packable(uint32_t count) const {
    if (first_unpackable_ >= count) return {};
    return layout().check_packable(lead(first_unpackable_).exponents);
  }

 protected:
  // The list stays where it is. Without a sugar the element has its total degree.
  void add(std::span<const MonomialId> monomials, std::optional<uint32_t> sugar);
  void clear();

 private:
  struct Shape {
    std::span<const MonomialId> monomials;
    uint32_t total_degree, sugar;
  };

  MonomialTable table_;
  std::vector<Shape> shapes_;
  std::vector<uint64_t> lead_masks_;
  uint32_t first_unpackable_ = UINT32_MAX;
};

// The coefficients of a polynomial whose multiples are subtracted from others, with what each such step asks of them.
template <class Field>
struct Coefficients {
  using Element = Field::Element;

  std::span<const Element> values;
  Element lead_inverse{};  // over a prime field
  uint64_t limbs = 0;      // of all together
  uint64_t bits = 0;       // of the longest, over the rationals

  static Result<Coefficients> of(const Field& field, std::span<const Element> values, Work& work);
};

template <class Field>
class Basis : public BasisMonomials {
 public:
  using Polynomial = WorkingPolynomial<Field>;

  // The three outlive the basis.
  Basis(const Field& field, const RingDescriptor& ring, Work& work)
      : BasisMonomials(ring.layout), field_(field), ring_(ring.id), work_(work) {}

  const Field& field() const { return field_; }
  RingId ring() const { return ring_; }
  Work& work() const { return work_; }
  const Polynomial& operator[](uint32_t k) const { return entries_[k].polynomial; }
  const Coefficients<Field>& coefficients(uint32_t k) const { return entries_[k].coefficients; }

  // A polynomial of the caller, in canonical form. It is released as it was given.
  Result<void> append(CanonicalPolynomial given, std::optional<uint32_t> sugar = {});
  // Its monomials are those of `table()`.
  Result<void> append(Polynomial polynomial, std::optional<uint32_t> sugar = {});

  // Keeps the marked elements, in their order, and returns those of the others that the caller gave.
  std::vector<Polynomial> keep_only(const std::vector<bool>& marked);
  // Leaves the basis empty.
  Result<std::vector<CanonicalPolynomial>> release();

 private:
  struct Entry {
    Polynomial polynomial;
    Coefficients<Field> coefficients;
    std::optional<CanonicalPolynomial> given;
  };

  const Field& field_;
  RingId ring_;
  Work& work_;
  std::deque<Entry> entries_;
  Footprint footprint_;
};

// Names the monomials by their numbers in another table.
Result<void> move_monomials(std::span<MonomialId> monomials, const MonomialTable& from, MonomialTable& to, Work& work);

// What a basis may be given: the canonical form, without terms that are multiples of the characteristic.
Result<CanonicalPolynomial> normalize_element(CanonicalPolynomial polynomial, const RingTable& rings, StepMeter meter);
// The same for what claims to be an element of a basis already.
Result<CanonicalPolynomial> check_element(CanonicalPolynomial polynomial, const RingTable& rings, StepMeter meter);

bool all_in_ring(std::span<const CanonicalPolynomial> polynomials, RingId ring);
// Never null. The integers are refused with this word.
Result<const CoefficientRing*> require_field(RingId ring, const RingTable& rings, std::string_view operation);

}  // namespace morvex_engine::polynomial::groebner
