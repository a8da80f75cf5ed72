/*
 * Stores distinct monomials and finds them again by their exponents. intern, add_product, quotient
 * and lcm write the wanted exponents into scratch_, and intern_scratch then finds or appends them.
 * Through scratch_ the operands may be views of this same table, whose exponent array can move as
 * it grows. An id indexes both exponents_ and facts_ and is what slots_ holds, so the three must
 * change together.
 */
#include "morvex-engine/src/domains/polynomial/monomial_table.hpp"

#include <algorithm>
#include <cassert>
#include <functional>

#include "base/src/hash.hpp"
#include "morvex-engine/src/domains/polynomial/cost.hpp"

namespace morvex_engine::polynomial {
namespace {

constexpr unsigned first_slot_bits = 6;
constexpr size_t max_cached_monomials = 1 << 15;
constexpr uint64_t cache_miss_cost = 8;

// Each variable has a share of the bits, and sets as many of them as its exponent says. More than 64 variables take
// turns.
uint64_t divisibility_mask(Exponents exponents) {
  if (exponents.empty()) return 0;
  // The limit of 32 keeps the shift below 64 even for a single variable; three variables get 21
  // bits each.
  const size_t share = std::clamp<size_t>(64 / exponents.size(), 1, 32);
  uint64_t mask = 0;
  for (size_t i = 0; i < exponents.size(); ++i) {
    // With 21 bits each, exponents (2, 0, 5) set bits 0 to 1 and 42 to 46. A larger exponent only
    // adds bits, so a divisor's bits are among its multiple's.
    mask |= ((uint64_t{1} << std::min<size_t>(exponents[i], share)) - 1) << (i * share % 64);
  }
  return mask;
}

}  // namespace

bool coprime(const Monomial& a, const Monomial& b) {
  // A nonzero exponent sets at least one bit, so disjoint masks are proof. Common bits aren't
  // proof of the contrary once variables take turns.
  if ((a.mask & b.mask) == 0) return true;
  for (size_t i = 0; i < a.exponents.size(); ++i) {
    if (a.exponents[i] != 0 && b.exponents[i] != 0) return false;
  }
  return true;
}

MonomialTable::MonomialTable(const MonomialLayout& layout)
    : layout_(&layout),
      width_(layout.variable_count),
      slots_(size_t{1} << first_slot_bits, empty),
      shift_(64 - first_slot_bits),
      words_(width_),
      scratch_(width_) {
  // Taken from the index alone, so tables of equal width agree. An odd factor is invertible modulo
  // 2^64, so monomials that differ in just one variable have different hashes.
  for (size_t i = 0; i < width_; ++i) words_[i] = SipHash13().u64(i).finish() | 1;
}

uint64_t MonomialTable::lookup_cost() const {
  return term_cost(width_) * (size() > max_cached_monomials ? cache_miss_cost : 1);
}

Result<MonomialId> MonomialTable::intern(Exponents exponents) {
  assert(exponents.size() == width_);
  std::ranges::copy(exponents, scratch_.begin());
  return intern_scratch();
}

Result<MonomialId> MonomialTable::add_product(const Monomial& a, const Monomial& b) {
  for (size_t i = 0; i < width_; ++i) {
    // product compares in 64 bits, so a sum of 2^32 matches no stored exponent and is refused
    // here.
    if (__builtin_add_overflow(a.exponents[i], b.exponents[i], &scratch_[i])) return degree_overflow();
  }
  return intern_scratch();
}

Result<MonomialId> MonomialTable::quotient(const Monomial& multiple, const Monomial& divisor) {
  assert(divides(divisor, multiple));
  std::ranges::transform(multiple.exponents, divisor.exponents, scratch_.begin(), std::minus());
  return intern_scratch();
}

Result<MonomialId> MonomialTable::lcm(const Monomial& a, const Monomial& b) {
  std::ranges::transform(a.exponents, b.exponents, scratch_.begin(), std::ranges::max);
  return intern_scratch();
}

Result<MonomialId> MonomialTable::intern_scratch() {
  uint64_t hash = 0, degree = 0;
  for (size_t i = 0; i < width_; ++i) {
    hash += scratch_[i] * words_[i];
    degree += scratch_[i];
  }
  const size_t slot = slot_of(hash, [&](size_t i) { return scratch_[i]; });
  if (slots_[slot] != empty) return MonomialId(slots_[slot]);

  constexpr size_t most_slots_each = 4;
  // Comes before the first change, so a refusal leaves the monomials as they were. Just after
  // doubling there are almost 4 slots for each: the 33rd monomial turns 64 slots into 128.
  TRY(check_size(size() + 1, sizeof(Facts) + (width_ + most_slots_each) * sizeof(uint32_t)));
  const MonomialId id(static_cast<uint32_t>(size()));
  exponents_.insert(exponents_.end(), scratch_.begin(), scratch_.end());
  facts_.push_back({hash, degree, divisibility_mask(scratch_)});
  slots_[slot] = id.value;
  if (2 * size() > slots_.size()) double_slots();
  return id;
}

void MonomialTable::double_slots() {
  slots_.assign(2 * slots_.size(), empty);
  // first_slot keeps the top bits of a product, so 128 slots need 7 of them and a shift of 57.
  --shift_;
  for (uint32_t id = 0; id < size(); ++id) {
    size_t slot = first_slot(facts_[id].hash);
    while (slots_[slot] != empty) slot = (slot + 1) & (slots_.size() - 1);
    slots_[slot] = id;
  }
}

std::vector<MonomialId> MonomialTable::descending() const {
  std::vector<MonomialId> ids(size());
  for (uint32_t id = 0; id < size(); ++id) ids[id] = MonomialId(id);
  std::ranges::sort(ids, [&](MonomialId a, MonomialId b) { return compare(a, b) > 0; });
  return ids;
}

void MonomialTable::clear() {
  exponents_.clear();
  facts_.clear();
  slots_.assign(size_t{1} << first_slot_bits, empty);
  shift_ = 64 - first_slot_bits;
}

}  // namespace morvex_engine::polynomial
