// The critical pairs that a computation still has to treat, and the criteria by which it may drop one.
#pragma once

#include <cstdint>
#include <utility>
#include <vector>

#include "morvex-engine/src/domains/polynomial/groebner/basis.hpp"

namespace morvex_engine::polynomial::groebner {

struct Pair {
  // Of the leading monomials. The S-polynomial of a coprime pair always reduces to zero.
  enum class Kind : uint8_t { Overlapping, Coprime, WithZero };

  uint32_t i, j;  // i < j
  Kind kind;
  // Of an overlapping pair only:
  MonomialId lcm{};          // in the table of the basis
  uint32_t sugar = 0;        // by the sugars of the two elements
  uint32_t fresh_sugar = 0;  // by their total degrees

  static Result<Pair> make(BasisMonomials& basis, uint32_t i, uint32_t j);
};

// The pairs in the order in which they came. Who takes one out of `list` also settles it.
class PendingPairs {
 public:
  std::vector<Pair> list;

  PendingPairs(BasisMonomials& basis, Work& work) : basis_(basis), work_(work) {}

  // In either order. One that is pending already keeps its place.
  Result<void> add(uint32_t a, uint32_t b);
  // Of the last element of the basis with each earlier one.
  Result<void> add_for_newest();
  void settle(const Pair& pair) { pending_[place(pair.i, pair.j)] = false; }

  // Whether a third element divides the lcm and has both its pairs with these two behind it. Fails when a monomial
  // on the way can't be packed, and for nothing else: the caller pays for one search of the basis.
  Result<bool> chain_criterion_applies(const Pair& pair) const;

  std::vector<std::pair<uint64_t, uint64_t>> sorted() const;

 private:
  static uint64_t place(uint64_t a, uint64_t b) { return std::max(a, b) * (std::max(a, b) - 1) / 2 + std::min(a, b); }
  bool is_pending(uint32_t a, uint32_t b) const { return place(a, b) < pending_.size() && pending_[place(a, b)]; }

  BasisMonomials& basis_;
  Work& work_;
  std::vector<bool> pending_;  // a triangle
};

}  // namespace morvex_engine::polynomial::groebner
