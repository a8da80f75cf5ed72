#include <algorithm>

#include "morvex-numeric/src/kernel/kernels.hpp"
#include "morvex-numeric/src/kernel/limb_ops.hpp"
#include "morvex-numeric/src/kernel/precondition.hpp"

namespace morvex_numeric::kernel {

namespace {

// t / 2^(64 k) mod m for t < m * 2^(64 k).
LimbVector montgomery_redc(LimbVector t, Limbs m, Limb m_prime) {
  const std::size_t k = m.size();
  t.resize(2 * k + 1);
  for (std::size_t i = 0; i < k; ++i) {
    const Limb carry = limb_ops::add_mul_limb(&t[i], m.data(), k, t[i] * m_prime);
    limb_ops::add_limb(&t[i + k], &t[i + k], k + 1 - i, carry);
  }
  const Limbs high = Limbs(t).subspan(k);
  return cmp_slice(high, m) >= 0 ? sub_n(high, m) : add_n(high, Limbs());
}

}  // namespace

MontgomeryData montgomery_precompute(Limbs m) {
  m = LimbBuffer::as_canonical(m);
  LimbVector power(2 * m.size() + 1);
  power.back() = 1;
  Limb inverse = m[0];  // right in its lowest 3 bits; each step doubles them
  for (int step = 0; step < 5; ++step) inverse *= 2 - m[0] * inverse;
  return {0 - inverse, div_rem(power, m).second};
}

LimbVector mul_mod_mont_with(Limbs a, Limbs b, Limbs m, Limb m_prime) {
  return montgomery_redc(mul(a, b), LimbBuffer::as_canonical(m), m_prime);
}

LimbVector mod_pow_montgomery_precomputed(Limbs base, Limbs exponent, Limbs m, Limb m_prime, Limbs r_squared) {
  require(!m.empty() && !is_zero(m), "assertion failed: !is_zero(modulus)");
  m = LimbBuffer::as_canonical(m);
  const Limb one[] = {1};
  if (m.size() == 1 && m[0] == 1) return {0};
  LimbVector power = mul_mod_mont_with(one, r_squared, m, m_prime);
  const LimbVector factor = mul_mod_mont_with(div_rem(base, m).second, r_squared, m, m_prime);
  for (std::size_t bit = 64 * exponent.size(); bit-- > 0;) {
    power = mul_mod_mont_with(power, power, m, m_prime);
    if (exponent[bit / 64] >> bit % 64 & 1) power = mul_mod_mont_with(power, factor, m, m_prime);
  }
  return montgomery_redc(std::move(power), m, m_prime);
}

}  // namespace morvex_numeric::kernel
