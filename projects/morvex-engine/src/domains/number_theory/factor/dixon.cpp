// A relation is an x whose square, modulo n, has only prime factors of the base. The parities of its exponents are
// reduced at once against the relations before it. When they vanish, some relations multiply to X² ≡ Y², and X − Y
// shares a factor with n about every second time.
#include "morvex-engine/src/domains/number_theory/factor/dixon.hpp"

#include <array>
#include <bitset>

#include "morvex-engine/src/domains/number_theory/factor/divisors.hpp"
#include "morvex-engine/src/domains/number_theory/jacobi.hpp"
#include "morvex-engine/src/domains/number_theory/residues.hpp"
#include "morvex-engine/src/domains/number_theory/roots.hpp"
#include "morvex-engine/src/domains/number_theory/sieve.hpp"

namespace morvex_engine::number_theory {
namespace {

constexpr uint64_t max_base_bound = 400;
constexpr size_t max_columns = 78;  // the primes up to it
constexpr size_t small_base = 11;   // a base of up to so many also takes primes of which n is no square

constexpr size_t relation_limit(size_t columns) { return 4 * columns + 32; }

class Relations {
 public:
  Relations(const Integer& n, std::vector<uint32_t> base, StepMeter meter)
      : n_(n), base_(std::move(base)), divisors_(base_.begin(), base_.end()), meter_(meter) {}

  bool full() const { return relations_.size() >= relation_limit(base_.size()); }

  // Keeps x if it is a relation, and answers the factor to which that leads.
  std::optional<Integer> offer(Integer x) {
    LimbVector rest = to_limbs(residue_of(Integer::mul(x, x), n_));
    if (rest.back() == 0) return std::nullopt;
    Exponents exponents{};
    for (size_t j = 0; j < base_.size() && !is_one(rest); ++j) exponents[j] = divide_out(rest, divisors_[j], meter_);
    if (!is_one(rest)) return std::nullopt;

    Row row;
    row.combination.set(relations_.size());
    for (size_t j = 0; j < base_.size(); ++j) row.parity[j] = exponents[j] % 2 == 1;
    relations_.push_back({exponents, std::move(x)});
    for (size_t j = 0; j < base_.size(); ++j) {
      if (!row.parity[j]) continue;
      if (!pivots_[j]) {
        pivots_[j] = row;
        return std::nullopt;
      }
      row.parity ^= pivots_[j]->parity;
      row.combination ^= pivots_[j]->combination;
    }
    return split_by(row);
  }

 private:
  using Exponents = std::array<uint32_t, max_columns>;
  struct Relation {
    Exponents exponents;
    Integer x;
  };
  struct Row {
    std::bitset<max_columns> parity;
    std::bitset<relation_limit(max_columns)> combination;  // the relations whose product it is
  };

  std::optional<Integer> split_by(const Row& dependency) const {
    const double limbs = length(n_);
    const double products = dependency.combination.count() + 8 * base_.size();
    if (!pay(meter_, products * price::modular_product(limbs) + price::gcd(limbs, limbs))) return std::nullopt;
    const LongResidues residues(n_);
    Integer x = 1, y = 1;
    std::array<uint64_t, max_columns> sums{};
    for (size_t i = 0; i < relations_.size(); ++i) {
      if (!dependency.combination[i]) continue;
      x = residues.mul(x, relations_[i].x);
      for (size_t j = 0; j < base_.size(); ++j) sums[j] += relations_[i].exponents[j];
    }
    for (size_t j = 0; j < base_.size(); ++j) y = residues.mul(y, residues.power(base_[j], sums[j] / 2));
    // X + Y can't do better: n divides the product of the two, and no prime of the odd n divides both, since Y is a
    // unit.
    return proper(residues.gcd_with_modulus(residues.sub(x, y)), n_);
  }

  const Integer& n_;
  std::vector<uint32_t> base_;
  std::vector<LimbDivisor> divisors_;
  StepMeter meter_;
  std::vector<Relation> relations_;
  std::array<std::optional<Row>, max_columns> pivots_;
};

// Every second candidate walks up from √n; the others are drawn.
Integer candidate(const Integer& n, const Integer& root, uint64_t ordinal, uint64_t random) {
  if (ordinal % 2 == 1) return Integer::add(root, ordinal / 2 + 2);
  if (n.one_limb()) return random % (*n.to_u64() - 2) + 2;
  return Integer::add(Integer::add(root, ordinal), random % 10'000 + 2);
}

}  // namespace

std::optional<Integer> dixon_split(const Integer& n, uint64_t seed, uint64_t budget, StepMeter meter) {
  if (n.is_one()) return std::nullopt;
  if (!n.is_odd()) return proper(2, n);
  const double limbs = length(n);
  if (budget == 0 || !pay(meter, max_columns * (8 + price::pass(limbs)) + price::root(limbs))) return std::nullopt;

  std::vector<uint32_t> base;
  for (const uint32_t prime : sieve_primes(std::clamp<uint64_t>(6 * n.bits(), 60, max_base_bound))) {
    const int32_t symbol = prime == 2 ? 1 : *jacobi_symbol(n, prime);
    if (symbol == 0) return proper(prime, n);
    if (symbol == 1 || base.size() <= small_base) base.push_back(prime);
  }

  Relations relations(n, std::move(base), meter);
  const Integer root = isqrt(n);
  const double candidate_price = price::gcd(limbs, length(root)) + 2 * price::modular_product(limbs);
  uint64_t random = seed | 1;
  for (uint64_t ordinal = 0; ordinal < budget && !relations.full() && pay(meter, candidate_price); ++ordinal) {
    random = random * 0x9E3779B97F4A7C15 + 0x517CC1B7;
    Integer x = candidate(n, root, ordinal, random);
    if (auto factor = proper(Integer::gcd(x, n), n)) return factor;
    if (auto factor = relations.offer(std::move(x))) return factor;
  }
  return std::nullopt;
}

}  // namespace morvex_engine::number_theory
