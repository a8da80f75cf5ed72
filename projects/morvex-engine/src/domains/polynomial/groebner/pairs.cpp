/*
 * Builds critical pairs and tracks those still to be treated. The list keeps them in order of
 * arrival, while a triangular bit table tells whether a given pair is among them. Both must change
 * together: a pair taken out of the list but not settled would still block the chain criterion.
 */
#include "morvex-engine/src/domains/polynomial/groebner/pairs.hpp"

#include <algorithm>

namespace morvex_engine::polynomial::groebner {

Result<Pair> Pair::make(BasisMonomials& basis, uint32_t i, uint32_t j) {
  if (basis.is_zero(i) || basis.is_zero(j)) return Pair{i, j, Kind::WithZero};
  if (coprime(basis.lead(i), basis.lead(j))) return Pair{i, j, Kind::Coprime};
  const MonomialId lcm = TRY(basis.table().lcm(basis.lead(i), basis.lead(j)));
  // The degree of the lcm plus what the sugar has beyond the leading degree: sugar 5, leading
  // degree 3 and an lcm of degree 6 give 8. The min keeps the unsigned difference from wrapping.
  const auto half = [&](uint32_t k, uint32_t sugar) {
    const uint32_t excess = sugar - std::min(sugar, saturated(basis.lead(k).degree));
    return saturated(basis.table()[lcm].degree + excess);
  };
  return Pair{i,
              j,
              Kind::Overlapping,
              lcm,
              std::max(half(i, basis.sugar(i)), half(j, basis.sugar(j))),
              std::max(half(i, basis.total_degree(i)), half(j, basis.total_degree(j)))};
}

Result<void> PendingPairs::add(uint32_t a, uint32_t b) {
  TRY(work_.pay(term_cost(basis_.layout().variable_count)));
  if (is_pending(a, b)) return {};
  TRY(check_size(list.size() + 1, sizeof(Pair)));
  if (place(a, b) >= pending_.size()) {
    // One place for each pair of present elements: 6 for 4 elements, where (2, 3) has the last, 3
    // * 2 / 2 + 2 = 5.
    const uint64_t places = place(0, basis_.size());
    TRY(check_size(places / 8, 1));
    TRY(work_.pay((places - pending_.size()) / 64));
    pending_.resize(places);
  }
  list.push_back(TRY(Pair::make(basis_, std::min(a, b), std::max(a, b))));
  pending_[place(a, b)] = true;
  return {};
}

Result<void> PendingPairs::add_for_newest() {
  for (uint32_t k = 0; k + 1 < basis_.size(); ++k) TRY(add(k, basis_.size() - 1));
  return {};
}

Result<bool> PendingPairs::chain_criterion_applies(const Pair& pair) const {
  if (pair.kind != Pair::Kind::Overlapping) return false;
  const Monomial lcm = basis_.table()[pair.lcm];
  TRY(basis_.layout().check_packable(lcm.exponents));
  uint32_t k = basis_.next_divisor(lcm);
  // An element with a pending pair can't vouch for this one yet, so the search goes on. Reaching
  // the basis size means that none is left.
  while (k < basis_.size() && (k == pair.i || k == pair.j || is_pending(pair.i, k) || is_pending(pair.j, k))) {
    k = basis_.next_divisor(lcm, k + 1);
  }
  TRY(basis_.check_packable(k));
  return k < basis_.size();
}

std::vector<std::pair<uint64_t, uint64_t>> PendingPairs::sorted() const {
  std::vector<std::pair<uint64_t, uint64_t>> pairs;
  pairs.reserve(list.size());
  for (const Pair& pair : list) pairs.emplace_back(pair.i, pair.j);
  std::ranges::sort(pairs);
  return pairs;
}

}  // namespace morvex_engine::polynomial::groebner
