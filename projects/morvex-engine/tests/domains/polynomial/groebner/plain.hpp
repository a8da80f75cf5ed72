// The algorithms as a textbook has them, on canonical polynomials and with fractions: slow, and a second opinion.
// No polynomial given to them is zero, and exponents are small.
#pragma once

#include <numeric>
#include <set>

#include "morvex-engine/tests/domains/polynomial/groebner/ideals.hpp"

namespace morvex_engine::polynomial::testing {

// Runs Buchberger's algorithm, F4, verification and interreduction on a few shared steps: multiple
// scales and shifts a polynomial, cancel subtracts such a multiple to remove a term, and reduce
// repeats this on the leading term. buchberger and f4 keep a State whose pairs index its basis,
// and build their results through stop. The coefficients must form a field, because multiple
// divides. Tests compare results exactly, so the order of pairs and the choice of reducer matter.
class Plain {
 public:
  // Keeps a reference to the caller's table, which must outlive this object. The ring must be in
  // the table, since the lookups are dereferenced unchecked.
  Plain(const RingTable& rings, RingId ring)
      : rings_(rings), ring_(ring), layout_(rings.get(ring)->layout), kernel_(**rings.coefficient_kernel(ring)) {}

  size_t small_matrices = 0, large_matrices = 0;

  Result<GroebnerVerification> verify(const List& basis) const {
    uint32_t count = 0;
    for (const Pair& pair : all_pairs(basis)) {
      ++count;
      if (!reduce(s_polynomial(basis, pair), basis).terms.empty()) return GroebnerVerification{ring_, count, false};
    }
    return GroebnerVerification{ring_, count, true};
  }

  Result<GroebnerComputation> buchberger(const List& generators, uint32_t step_limit, uint32_t basis_limit) const {
    State state{clone(generators), all_pairs(generators)};
    while (!state.pairs.empty()) {
      const Pair pair = state.pairs.back();
      // The step limit applies only to a pair that needs a reduction, so needless ones are still
      // cleared once it's reached. It is checked before the pop, which leaves the pair pending in
      // the stopped result.
      const bool reduces = !is_needless(pair, state);
      if (reduces && state.steps >= step_limit) return stop(state, GroebnerStatus::StepLimited);
      state.pairs.pop_back();
      if (!reduces) continue;
      CanonicalPolynomial remainder = reduce(s_polynomial(state.basis, pair), state.basis);
      ++state.steps;
      if (remainder.terms.empty()) continue;
      // The pair is already popped, so the remainder has to travel as the insertion or it would be
      // lost.
      if (state.basis.size() >= basis_limit) return stop(state, GroebnerStatus::BasisLimited, std::move(remainder));
      append(state, std::move(remainder));
    }
    return stop(state, GroebnerStatus::Complete);
  }

  // Without a limit on the basis.
  Result<GroebnerComputation> f4(const List& generators, uint32_t step_limit) {
    State state{clone(generators), all_pairs(generators)};
    std::vector<uint32_t> sugars = total_degrees(generators);
    for (;; ++state.steps) {
      // Walks a copy, because pairs are erased on the way. Each erasure counts in the checks that
      // follow, so the order of the pairs affects which ones remain.
      for (const Pair& pair : std::vector(state.pairs)) {
        if (is_needless(pair, state)) std::erase(state.pairs, pair);
      }
      // Comes before the step limit, so a run with no pairs left is complete even at limit 0.
      if (state.pairs.empty()) return stop(state, GroebnerStatus::Complete);
      if (state.steps >= step_limit) break;
      std::vector<Pair> taken = state.pairs;
      const uint32_t sugar = keep_least_sugar(taken, state.basis, sugars);
      // A second cut among the pairs already chosen, now with sugars made from total degrees. Only
      // the final choice leaves state.pairs; the others wait for a later round.
      keep_least_sugar(taken, state.basis, total_degrees(state.basis));
      for (const Pair& pair : taken) std::erase(state.pairs, pair);
      for (CanonicalPolynomial& row : eliminate(matrix(state.basis, taken))) {
        if (!first_divisor(lead(row), state.basis)) append(state, std::move(row));
      }
      // Fills only the new places: elements found in this round get its sugar, and older ones keep
      // theirs.
      sugars.resize(state.basis.size(), sugar);
    }
    GroebnerComputation stopped = stop(state, GroebnerStatus::StepLimited);
    stopped.sugars = sugars;
    return stopped;
  }

  // The one basis of its ideal that is monic and reduced in all terms, from a minimal one.
  List reduced(const List& basis) const {
    List result;
    for (const CanonicalPolynomial& element : basis) {
      // Each irreducible leading term moves to done, then the rest is reduced again. With the
      // basis x + y, y - 1 in lex order, x moves first, y becomes 1, and the result is x + 1. An
      // element's own lead moves untested, hence the need for a minimal basis.
      CanonicalPolynomial rest = monic(element), done{{}, ring_};
      while (!rest.terms.empty()) {
        done.terms.push_back(std::move(rest.terms.front()));
        rest.terms.erase(rest.terms.begin());
        rest = reduce(std::move(rest), basis);
      }
      result.push_back(std::move(done));
    }
    // Compares bare exponent vectors, not the ring's order; this makes the list independent of the
    // order of the input.
    std::ranges::sort(result, {}, lead);
    return result;
  }

 private:
  using Pair = std::pair<uint64_t, uint64_t>;
  using Monomial = std::vector<uint32_t>;
  struct State {
    List basis;
    std::vector<Pair> pairs;
    uint32_t steps = 0;
  };

  static const Monomial& lead(const CanonicalPolynomial& p) { return p.terms.front().exponents; }
  static uint32_t degree(const Monomial& monomial) { return std::reduce(monomial.begin(), monomial.end()); }
  Monomial lcm(const List& basis, Pair pair) const {
    return *layout_.lcm_exponents(lead(basis[pair.first]), lead(basis[pair.second]));
  }
  // The lowest index wins, so the order of the basis decides which element reduces a monomial.
  static std::optional<size_t> first_divisor(const Monomial& monomial, const List& basis) {
    for (size_t k = 0; k < basis.size(); ++k) {
      if (divides(lead(basis[k]), monomial)) return k;
    }
    return {};
  }

  // The multiple with this leading term.
  CanonicalPolynomial multiple(const CanonicalPolynomial& p, const NumericValue& coefficient,
                               const Monomial& monomial) const {
    // The lead of p must divide the monomial. For p = 2x + y, coefficient 3 and monomial xy, the
    // factor is 3/2 y and the result 3xy + 3/2 y^2.
    CanonicalPolynomial factor{{}, ring_};
    factor.terms.push_back(
        {*kernel_.div(coefficient, p.terms.front().coefficient), *layout_.exponents_delta(monomial, lead(p))});
    return *mul_polynomial(factor, p, rings_);
  }
  CanonicalPolynomial monic(const CanonicalPolynomial& p) const { return multiple(p, 1, lead(p)); }
  CanonicalPolynomial cancel(const CanonicalPolynomial& p, const MonomialTerm& term,
                             const CanonicalPolynomial& q) const {
    return *sub_polynomial(p, multiple(q, term.coefficient, term.exponents), rings_);
  }
  CanonicalPolynomial s_polynomial(const List& basis, Pair pair) const {
    // For x^2 + y and xy the lcm is x^2 y: the first becomes x^2 y + y^2, and cancelling its lead
    // leaves y^2.
    const CanonicalPolynomial half = multiple(basis[pair.first], 1, lcm(basis, pair));
    return cancel(half, half.terms.front(), basis[pair.second]);
  }
  CanonicalPolynomial reduce(CanonicalPolynomial p, const List& basis) const {
    // Only leading terms are reduced and the tail stays as it is, which is enough to tell whether
    // the remainder is zero.
    while (!p.terms.empty()) {
      const auto k = first_divisor(lead(p), basis);
      if (!k) break;
      p = cancel(p, p.terms.front(), basis[*k]);
    }
    return p;
  }

  static std::vector<Pair> all_pairs(const List& basis) {
    std::vector<Pair> pairs;
    for (size_t i = 0; i < basis.size(); ++i) {
      for (size_t j = i + 1; j < basis.size(); ++j) pairs.emplace_back(i, j);
    }
    return pairs;
  }
  static void append(State& state, CanonicalPolynomial element) {
    // Must come before the push, while the size is still the index of the new element.
    for (size_t k = 0; k < state.basis.size(); ++k) state.pairs.emplace_back(k, state.basis.size());
    state.basis.push_back(std::move(element));
  }
  bool is_needless(Pair pair, const State& state) const {
    const auto [i, j] = pair;
    const Monomial multiple = lcm(state.basis, pair);
    // The degrees add up in full only if the leads share no variable, and then the S-polynomial
    // reduces to zero.
    if (degree(multiple) == degree(lead(state.basis[i])) + degree(lead(state.basis[j]))) return true;
    const auto pending = [&](uint64_t a, uint64_t b) {
      return std::ranges::count(state.pairs, Pair(std::minmax(a, b)));
    };
    for (size_t k = 0; k < state.basis.size(); ++k) {
      // A third lead that divides the lcm makes the pair redundant, but only once i-k and j-k are
      // no longer pending. Otherwise pairs with the same lcm could vouch for each other and all be
      // dropped.
      if (k != i && k != j && divides(lead(state.basis[k]), multiple) && !pending(i, k) && !pending(j, k)) return true;
    }
    return false;
  }
  static GroebnerComputation stop(State& state, GroebnerStatus status,
                                  std::optional<CanonicalPolynomial> insertion = {}) {
    GroebnerComputation result;
    for (size_t i = 0; i < state.basis.size(); ++i) {
      bool covered = false;
      for (size_t k = 0; k < state.basis.size(); ++k) {
        const Monomial &own = lead(state.basis[i]), &other = lead(state.basis[k]);
        // Of equal leads the first survives, so leads x, x^2, x leave only the first. A stopped
        // result keeps covered elements as well, because its pending pairs refer to them by index.
        covered |= other == own ? k < i : divides(other, own);
      }
      if (!covered || status != GroebnerStatus::Complete) result.basis.push_back(state.basis[i].clone());
    }
    result.status = status;
    result.insertion = std::move(insertion);
    result.certificate.step_count = state.steps;
    std::ranges::sort(result.pending_pairs = state.pairs);
    return result;
  }

  static std::vector<uint32_t> total_degrees(const List& basis) {
    std::vector<uint32_t> degrees(basis.size());
    for (size_t k = 0; k < basis.size(); ++k) {
      for (const MonomialTerm& term : basis[k].terms) degrees[k] = std::max(degrees[k], degree(term.exponents));
    }
    return degrees;
  }
  uint32_t keep_least_sugar(std::vector<Pair>& pairs, const List& basis, const std::vector<uint32_t>& sugars) const {
    // Signed arithmetic lets a sugar below the lead's degree give 0 instead of wrapping around.
    const auto excess = [&](size_t k) { return std::max<int64_t>(0, int64_t{sugars[k]} - degree(lead(basis[k]))); };
    const auto sugar = [&](Pair pair) {
      // With lead xy at sugar 2 and lead x at sugar 3, the excesses are 0 and 2, so the lcm xy
      // gives 2 + 2 = 4.
      return degree(lcm(basis, pair)) + std::max(excess(pair.first), excess(pair.second));
    };
    const auto least = sugar(std::ranges::min(pairs, {}, sugar));
    std::erase_if(pairs, [&](Pair pair) { return sugar(pair) > least; });
    return least;
  }
  List matrix(const List& basis, const std::vector<Pair>& pairs) const {
    List rows;
    std::set<std::pair<size_t, Monomial>> seen;
    const auto add = [&](size_t k, Monomial monomial) {
      if (!seen.emplace(k, monomial).second) return;
      rows.push_back(multiple(basis[k], basis[k].terms.front().coefficient, monomial));
    };
    for (const Pair& pair : pairs) add(pair.first, lcm(basis, pair)), add(pair.second, lcm(basis, pair));
    // The list grows during the walk, so the terms of added reducers get reducers too. Indices and
    // the copied monomial stay valid when it reallocates, where references wouldn't.
    for (size_t row = 0; row < rows.size(); ++row) {
      for (size_t term = 0; term < rows[row].terms.size(); ++term) {
        const Monomial monomial = rows[row].terms[term].exponents;
        if (const auto k = first_divisor(monomial, basis)) add(*k, monomial);
      }
    }
    return rows;
  }
  List eliminate(List rows) {
    const bool large = rows.size() > 32;
    ++(large ? large_matrices : small_matrices);
    // Takes the row with the largest lead, the earliest on a tie, and removes that monomial from
    // all other rows, those above included. Zero rows sink to the end, and the loop stops when
    // only they are left.
    for (size_t pivot = 0; pivot < rows.size(); ++pivot) {
      size_t best = pivot;
      for (size_t row = pivot; row < rows.size(); ++row) {
        if (rows[row].terms.empty()) continue;
        if (rows[best].terms.empty() || layout_.order.cmp_exponents(lead(rows[row]), lead(rows[best])) > 0) best = row;
      }
      if (rows[best].terms.empty()) break;
      if (best != pivot) std::swap(rows[pivot], rows[best]);
      for (CanonicalPolynomial& row : rows) {
        const auto term = std::ranges::find(row.terms, lead(rows[pivot]), &MonomialTerm::exponents);
        if (&row != &rows[pivot] && term != row.terms.end()) row = cancel(row, *term, rows[pivot]);
      }
    }
    std::erase_if(rows, [](const CanonicalPolynomial& row) { return row.terms.empty(); });
    if (!large) return rows;
    for (CanonicalPolynomial& row : rows) {
      // From x + 1/2 y + 1/3 z, the second term gives 2x + y + 2/3 z and the third 6x + 3y + 2z.
      // Rows of small matrices have returned above, with the scale that cancelling left them.
      row = monic(row);
      for (size_t i = 0; i < row.terms.size(); ++i) {  // the least multiple without fractions
        const NumericValue denominator = as_rational(row.terms[i].coefficient).denominator().clone();
        if (denominator != NumericValue(1)) {
          row = multiple(row, *kernel_.mul(denominator, row.terms.front().coefficient), lead(row));
        }
      }
    }
    return rows;
  }

  const RingTable& rings_;
  RingId ring_;
  const MonomialLayout& layout_;
  const CoefficientRing& kernel_;
};

}  // namespace morvex_engine::polynomial::testing
