/*
 * Finds a gcd together with the factor of b, in machine words when both numbers fit one limb and
 * through RemainderSequence otherwise. Both ways carry two neighbouring remainders and their
 * factors forward until the later remainder is 0; the earlier one is then the gcd.
 */
#include "morvex-engine/src/domains/number_theory/euclid.hpp"

#include <cassert>
#include <utility>

#include "morvex-engine/src/domains/number_theory/integers.hpp"

namespace morvex_engine::number_theory {
namespace {

// The factors alternate in sign and never exceed a or 1, so their magnitudes fit a word.
Remainder gcd_of_words(uint64_t a, uint64_t b) {
  uint64_t factor = 0, next_factor = 1;
  // This is the sign of `factor`, which lags one step behind `next_factor`. For 7 and 3 two steps
  // give gcd 1 and factor −2, and −2·3 ≡ 1 modulo 7.
  bool negative = true;
  for (; b != 0; negative = !negative) {
    // The quotient needs the old a and b, so the factors move before the remainders do.
    factor = std::exchange(next_factor, factor + a / b * next_factor);
    a = std::exchange(b, a % b);
  }
  return {a, Integer::from_u128(factor, negative && factor != 0)};
}

}  // namespace

void RemainderSequence::advance() {
  assert(!ended());
  auto [times, rest] = value_or_exhausted(Integer::div_rem_trunc(previous_.rest, current_.rest));
  Remainder next{std::move(rest), Integer::sub(previous_.factor, Integer::mul(times, current_.factor))};
  previous_ = std::exchange(current_, std::move(next));
}

Remainder RemainderSequence::gcd() && {
  while (!ended()) advance();
  return std::move(previous_);
}

Remainder gcd_with_cofactor(const Integer& a, const Integer& b) {
  assert(!a.is_negative() && !b.is_negative());
  if (a.one_limb() && b.one_limb()) return gcd_of_words(*a.to_u64(), *b.to_u64());
  return RemainderSequence(a.clone(), b.clone()).gcd();
}

}  // namespace morvex_engine::number_theory
