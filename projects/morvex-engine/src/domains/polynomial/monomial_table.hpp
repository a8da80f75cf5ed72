// MonomialTable: the monomials of one computation, each once, numbered from 0 as they are first met.
//
// The exponents stand in one array, found by open addressing. A hash is the sum of each exponent times a fixed word,
// so a product is looked up by the sum of two hashes, without being formed. All tables of a ring hash alike, and the
// factors may come from another table.
//
// What adds a monomial fails with polynomial_too_large() when the table is full. Nothing here pays for work.
#pragma once

#include <bit>
#include <compare>
#include <cstddef>
#include <cstdint>
#include <vector>

#include "morvex-engine/src/domains/polynomial/monomial_layout.hpp"

namespace morvex_engine::polynomial {

struct MonomialIdName {
  static constexpr const char* text = "MonomialId";
};
using MonomialId = morvex_types::Id<MonomialIdName>;

// A monomial of some table. Good until that table gets a new one; it may be handed to the call that adds it.
struct Monomial {
  Exponents exponents;
  uint64_t hash;
  uint64_t degree;
  uint64_t mask;  // a divisor has no bit that its multiple lacks
};

inline bool divides(const Monomial& divisor, const Monomial& multiple) {
  return (divisor.mask & ~multiple.mask) == 0 && divides(divisor.exponents, multiple.exponents);
}
// No variable occurs in both.
bool coprime(const Monomial& a, const Monomial& b);

class MonomialTable {
 public:
  // The layout outlives the table.
  explicit MonomialTable(const MonomialLayout& layout);

  const MonomialLayout& layout() const { return *layout_; }
  size_t size() const { return facts_.size(); }
  Exponents exponents(MonomialId id) const { return {exponents_.data() + id.value * width_, width_}; }
  Monomial operator[](MonomialId id) const {
    const Facts& facts = facts_[id.value];
    return {exponents(id), facts.hash, facts.degree, facts.mask};
  }

  // In operations, of finding or comparing one monomial. A large table is slower by far: it fits into no cache.
  uint64_t lookup_cost() const;
  uint64_t sort_cost() const { return size() * std::bit_width(size()) * lookup_cost(); }

  // The list has one exponent for each variable.
  Result<MonomialId> intern(Exponents exponents);
  // Fails with degree_overflow() when an exponent passes 2^32 - 1.
  Result<MonomialId> product(const Monomial& a, const Monomial& b) {
    const uint32_t found =
        slots_[slot_of(a.hash + b.hash, [&](size_t i) { return uint64_t{a.exponents[i]} + b.exponents[i]; })];
    if (found != empty) return MonomialId(found);
    return add_product(a, b);
  }
  // The divisor divides.
  Result<MonomialId> quotient(const Monomial& multiple, const Monomial& divisor);
  Result<MonomialId> lcm(const Monomial& a, const Monomial& b);

  // In the ring's order.
  std::strong_ordering compare(MonomialId a, MonomialId b) const {
    if (a == b) return std::strong_ordering::equal;
    const CompiledMonomialOrder& order = layout_->order;
    if (!order.is_graded()) return order.cmp_exponents(exponents(a), exponents(b));
    const auto by_degree = facts_[a.value].degree <=> facts_[b.value].degree;
    return by_degree != 0 ? by_degree : order.break_tie(exponents(a), exponents(b));
  }
  // All monomials, the greatest first.
  std::vector<MonomialId> descending() const;

  // Forgets all monomials and keeps the memory.
  void clear();

 private:
  struct Facts {
    uint64_t hash, degree, mask;
  };
  static constexpr uint32_t empty = UINT32_MAX;

  size_t first_slot(uint64_t hash) const { return (hash ^ hash >> 32) * 0x9e3779b97f4a7c15 >> shift_; }
  // The slot that holds the monomial with these exponents, or the empty one where it belongs.
  template <class ExponentAt>
  size_t slot_of(uint64_t hash, ExponentAt exponent_at) const {
    for (size_t slot = first_slot(hash);; slot = (slot + 1) & (slots_.size() - 1)) {
      const uint32_t id = slots_[slot];
      if (id == empty) return slot;
      if (facts_[id].hash != hash) continue;
      const uint32_t* stored = exponents_.data() + id * width_;
      size_t i = 0;
      while (i < width_ && stored[i] == exponent_at(i)) ++i;
      if (i == width_) return slot;
    }
  }
  Result<MonomialId> add_product(const Monomial& a, const Monomial& b);
  Result<MonomialId> intern_scratch();
  void double_slots();

  const MonomialLayout* layout_;
  size_t width_;
  std::vector<uint32_t> exponents_;
  std::vector<Facts> facts_;
  std::vector<uint32_t> slots_;  // a power of two of them, at most half in use
  unsigned shift_;               // leaves as many bits of a word as number the slots
  std::vector<uint64_t> words_;  // of the hash, by variable
  std::vector<uint32_t> scratch_;
};

}  // namespace morvex_engine::polynomial
