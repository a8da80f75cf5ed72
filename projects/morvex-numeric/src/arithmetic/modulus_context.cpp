/*
 * Does modular multiplication, powers and inversion with data worked out once for each modulus.
 * `from_modulus` always prepares the Barrett data and adds the Montgomery data where the modulus
 * allows it; `mod_mul` and `mod_pow` take their path by whether the latter is there.
 * `ModulusTable` gives equal moduli the same identifier, and `batch_mod_inverse` finds its context
 * through that identifier and builds on `mod_mul`.
 */
#include "morvex-numeric/src/arithmetic/modulus_context.hpp"

#include <algorithm>
#include <cassert>
#include <limits>

#include "morvex-numeric/src/kernel/power.hpp"
#include "morvex-numeric/src/policy/context.hpp"

namespace morvex_numeric {

using morvex_types::DiagnosticCode;
using morvex_types::ModulusId;

namespace {

// The callers return a plain Integer, which has no room for a diagnostic, so a failure has to be
// dealt with here.
Integer from_limbs(std::vector<uint64_t> limbs) { return value_or_exhausted(Natural::from_limbs(std::move(limbs))); }

}  // namespace

ModulusContext ModulusContext::from_modulus(Modulus modulus) {
  const Limbs m = modulus.limbs();
  std::optional<Montgomery> montgomery;
  // Montgomery reduction needs an inverse of m modulo 2^64, which only odd numbers have. One-limb
  // moduli go without it because `mod_mul` handles them with a 128-bit remainder.
  if (m.size() >= 2 && (m[0] & 1) != 0) {
    auto data = kernel::montgomery_precompute(m);
    montgomery = Montgomery{data.m_prime, std::move(data.r_squared)};
  }
  const uint64_t bits = bit_length(m);
  // For m = 13 the bit length is 4, and mu is 256 / 13 rounded down, which is 19.
  auto quotient = kernel::div_rem(kernel::shift_left(Integer(1).limbs(), 2 * bits), m).first;
  Barrett barrett{static_cast<uint32_t>(bits), value_or_exhausted(Natural::from_limbs(std::move(quotient)))};
  return ModulusContext(std::move(modulus), std::move(montgomery), std::move(barrett));
}

Integer ModulusContext::mod_mul(const Integer& a, const Integer& b) const {
  const Limbs m = modulus_.limbs();
  // The operands may be negative or larger than the modulus. Both must be below m from here on:
  // the 128-bit product and the error bound of the Barrett estimate depend on it.
  const Integer x = modulus_.reduce(a), y = modulus_.reduce(b);
  if (m.size() == 1) {
    return Integer(static_cast<uint64_t>(static_cast<unsigned __int128>(x.limbs()[0]) * y.limbs()[0] % m[0]));
  }
  if (x.is_zero() || y.is_zero()) return 0;
  if (montgomery_) {
    // One Montgomery product leaves x · y / R mod m. The second, with R², multiplies by R² / R and
    // so cancels the stray factor.
    const auto product = kernel::mul_mod_mont_with(x.limbs(), y.limbs(), m, montgomery_->m_prime);
    return from_limbs(kernel::mul_mod_mont_with(product, montgomery_->r_squared, m, montgomery_->m_prime));
  }
  // The estimate of the quotient is at most one too small.
  const auto product = kernel::mul(x.limbs(), y.limbs());
  // With the small numbers m = 13, x = 12, y = 11: the product is 132, and 132 · 19 shifted right
  // by 8 gives 9 where the true quotient is 10. The rest is 132 - 117 = 15, and one subtraction of
  // 13 leaves 2.
  const auto estimate = kernel::shift_right(kernel::mul(product, barrett_.mu.limbs()), 2 * uint64_t{barrett_.shift});
  // The estimate never exceeds the quotient, since mu is rounded down, so this cannot go below
  // zero.
  auto rest = kernel::sub_n(product, kernel::mul(estimate, m));
  while (kernel::cmp_slice(rest, m) >= 0) rest = kernel::sub_n(rest, m);
  return from_limbs(std::move(rest));
}

Integer ModulusContext::mod_pow(const Integer& base, const Integer& exponent) const {
  if (exponent.is_negative()) return 0;
  // The kernels get bare limbs without a sign, so a base of -3 modulo 10 has to become 7 first.
  const Integer reduced = modulus_.reduce(base);
  if (montgomery_) {
    return from_limbs(kernel::mod_pow_montgomery_precomputed(reduced.limbs(), exponent.limbs(), modulus_.limbs(),
                                                             montgomery_->m_prime, montgomery_->r_squared));
  }
  NumericContext context = NumericContext::portable_default();
  return value_or_exhausted(Natural::try_mod_pow_limbs(reduced.limbs(), exponent.limbs(), modulus_.limbs(), context));
}

ModulusId ModulusTable::intern(Modulus modulus) {
  if (const auto known = ids_.find(modulus); known != ids_.end()) return known->second;
  assert(contexts_.size() < std::numeric_limits<uint32_t>::max());
  // An identifier is the position of its context in `contexts_`, so it must be read before the
  // push. The pointers keep each context in place when the vector grows.
  const ModulusId id(next_id());
  contexts_.push_back(std::make_unique<ModulusContext>(ModulusContext::from_modulus(modulus.clone())));
  ids_.emplace(std::move(modulus), id);
  return id;
}

const ModulusContext* ModulusTable::get(ModulusId id) const {
  return id.value < contexts_.size() ? contexts_[id.value].get() : nullptr;
}

namespace {

Diagnostic inverse_missing() { return Diagnostic(DiagnosticCode::ModularInverseMissing); }

// The inverse of a residue by the extended Euclidean algorithm; only the residue's own cofactor is carried along.
Result<Integer> inverse(const Integer& residue, const Modulus& modulus) {
  NumericContext context = NumericContext::portable_default();
  Integer rest = TRY(residue.try_clone_in(context)), next_rest = TRY(modulus.value().try_clone_in(context));
  Integer factor = 1, next_factor = 0;
  // In each row the rest equals its factor times the residue, modulo the modulus. For 3 modulo 7
  // the rests run 3, 7, 3, 1, 0 and the factors 1, 0, 1, -2, 7, so the loop ends with rest 1 and
  // factor -2.
  while (!next_rest.is_zero()) {
    auto [quotient, remainder] = TRY(Integer::try_div_rem_trunc(rest, next_rest, context));
    rest = std::exchange(next_rest, std::move(remainder));
    const Integer step = TRY(Integer::try_mul(quotient, next_factor, context));
    Integer following = TRY(Integer::try_sub(factor, step, context));
    factor = std::exchange(next_factor, std::move(following));
  }
  // The last nonzero rest is the gcd, and an inverse exists only when that is 1.
  if (!rest.is_one()) return inverse_missing().arg("gcd", rest.to_decimal_string());
  // The factor may be negative; the Euclidean remainder turns -2 into 5, and 3 · 5 = 15 is 1
  // modulo 7.
  return TRY(Integer::try_div_rem_euclid(factor, modulus.value(), context)).second;
}

}  // namespace

// Prefix products on the way out, one inversion of the last, and each input's own inverse on the way back.
Result<std::vector<ModularValue>> batch_mod_inverse(const ModulusTable& table, ModulusId id,
                                                    std::span<const Integer> values) {
  const ModulusContext* modulus = table.get(id);
  if (!modulus) return Diagnostic(DiagnosticCode::DomainMismatch).detail("reason", "unknown ModulusId");
  if (values.empty()) return std::vector<ModularValue>();

  std::vector<Integer> prefixes;
  prefixes.reserve(values.size());
  for (const Integer& value : values) {
    // Entry i holds the product of inputs 0 to i. It can reach zero without a zero input, as 2 · 3
    // does modulo 6, but then at least one input has no inverse.
    prefixes.push_back(prefixes.empty() ? modulus->modulus().reduce(value) : modulus->mod_mul(prefixes.back(), value));
    if (prefixes.back().is_zero()) return inverse_missing().detail("residue", "0");
  }
  Integer rest = TRY(inverse(prefixes.back(), modulus->modulus()));  // of the inputs not yet answered
  std::vector<ModularValue> inverses;
  inverses.reserve(values.size());
  // At the top of each round `rest` is the inverse of the product of inputs 0 to i. For 2 and 3
  // modulo 7 the prefixes are 2 and 6, and the inverse of 6 is 6: 6 · 2 gives 5 for the input 3,
  // and 6 · 3 leaves 4 for the input 2.
  for (size_t i = values.size(); i-- > 1;) {
    inverses.push_back(ModularValue::new_interned(modulus->mod_mul(rest, prefixes[i - 1]), id));
    rest = modulus->mod_mul(rest, values[i]);
  }
  inverses.push_back(ModularValue::new_interned(std::move(rest), id));
  // The inverses were collected from the last input to the first.
  std::ranges::reverse(inverses);
  return inverses;
}

}  // namespace morvex_numeric
