// Montgomery form replaces the division behind every product by a sum: multiples of m are added until the lower half of
// the product is zero and can be dropped. That takes time like a schoolbook product, so from some length on a division
// in halves is faster.
//
// Powers read the exponent from the top in windows of up to six bits that begin and end with a one; only odd powers
// of the base are kept for them.
#include <algorithm>
#include <bit>
#include <cassert>

#include "morvex-numeric/src/kernel/column_sum.hpp"
#include "morvex-numeric/src/kernel/division.hpp"
#include "morvex-numeric/src/kernel/kernels.hpp"
#include "morvex-numeric/src/kernel/limb_ops.hpp"
#include "morvex-numeric/src/kernel/power.hpp"
#include "morvex-numeric/src/kernel/precondition.hpp"
#include "morvex-numeric/src/kernel/product.hpp"
#include "morvex-numeric/src/kernel/thread_scratch.hpp"

namespace morvex_numeric::kernel {

namespace {

using limb_ops::DoubleLimb;

constexpr std::size_t montgomery_limit = 250;  // limbs of the modulus

// -1/m mod 2^64.
Limb negated_inverse(Limb m) {
  Limb inverse = m;  // right in its lowest 3 bits; each step doubles them
  for (int step = 0; step < 5; ++step) inverse *= 2 - m * inverse;
  return 0 - inverse;
}

// out = t / 2^(64 k) mod m for t < m * 2^(64 k) in 2k limbs. `multiples` has k limbs; out may be t.
void reduce(Limb* out, const Limb* t, const Limb* m, std::size_t k, Limb m_prime, Limb* multiples) {
  limb_ops::ColumnSum sum;
  for (std::size_t i = 0; i < k; ++i) {
    sum.add(limb_ops::column(multiples, m + i, static_cast<std::ptrdiff_t>(i)));
    sum.add(t[i]);
    multiples[i] = static_cast<Limb>(sum.low) * m_prime;
    sum.add(static_cast<DoubleLimb>(multiples[i]) * m[0]);
    [[maybe_unused]] const Limb zero = sum.take_limb();
    assert(zero == 0);
  }
  for (std::size_t i = 0; i < k; ++i) {
    sum.add(limb_ops::column(multiples + i + 1, m + k - 1, static_cast<std::ptrdiff_t>(k - 1 - i)));
    sum.add(t[k + i]);
    out[i] = sum.take_limb();
  }
  if (sum.low != 0 || limb_ops::compare(out, m, k) >= 0) limb_ops::sub(out, out, m, k);
}

// Products modulo m, of residues of k limbs.
class MontgomeryProducts {
 public:
  MontgomeryProducts(const Limb* m, std::size_t k, Limb m_prime, Limb* scratch)
      : m_(m), k_(k), m_prime_(m_prime), product_(scratch), multiples_(product_ + 2 * k), scratch_(multiples_ + k) {}
  static std::size_t scratch_limbs(std::size_t k) {
    return 3 * k + limb_ops::product_scratch(k, ProductAlgorithm::Toom3);
  }

  void multiply(Limb* out, const Limb* a, const Limb* b) const {
    limb_ops::multiply(product_, a, k_, b, k_, scratch_);
    reduce(out, product_, m_, k_, m_prime_, multiples_);
  }
  void square(Limb* out, const Limb* a) const {
    limb_ops::square(product_, a, k_, scratch_);
    reduce(out, product_, m_, k_, m_prime_, multiples_);
  }

 private:
  const Limb* m_;
  std::size_t k_;
  Limb m_prime_;
  Limb *product_, *multiples_, *scratch_;
};

// The same by division. The modulus has its top bit set: whoever computes modulo m takes a multiple m * 2^s.
class DividedProducts {
 public:
  DividedProducts(const limb_ops::LongDivisor& m, Limb* scratch)
      : m_(m), k_(m.length()), product_(scratch), quotient_(product_ + 2 * k_), scratch_(quotient_ + k_) {}
  static std::size_t scratch_limbs(std::size_t k) {
    return 3 * k +
           std::max(limb_ops::product_scratch(k, ProductAlgorithm::Toom3), limb_ops::LongDivisor::scratch_limbs(k));
  }

  void multiply(Limb* out, const Limb* a, const Limb* b) const {
    limb_ops::multiply(product_, a, k_, b, k_, scratch_);
    divide(out);
  }
  void square(Limb* out, const Limb* a) const {
    limb_ops::square(product_, a, k_, scratch_);
    divide(out);
  }

 private:
  void divide(Limb* out) const {
    m_.divide_shifted(quotient_, product_, k_, scratch_);
    std::copy_n(product_, k_, out);
  }

  const limb_ops::LongDivisor& m_;
  std::size_t k_;
  Limb *product_, *quotient_, *scratch_;
};

std::size_t window_bits(std::size_t exponent_bits) {  // fewest products in all
  std::size_t window = 1;
  while (window < 6 && exponent_bits > (window + 1) * (window + 2) << (window - 1)) ++window;
  return window;
}

// power = base^exponent for an exponent that isn't zero. `table` has k limbs for each odd power in a window.
template <class Products>
void raise(Limb* power, const Limb* base, std::size_t k, Limbs exponent, const Products& products, Limb* table) {
  const auto bit = [exponent](std::size_t i) { return exponent[i / 64] >> i % 64 & 1; };
  std::size_t left = bit_length(exponent);
  const std::size_t window = window_bits(left);
  std::copy_n(base, k, table);
  if (window > 1) {
    products.square(power, base);
    for (std::size_t i = 1; i < std::size_t{1} << (window - 1); ++i)
      products.multiply(table + i * k, table + (i - 1) * k, power);
  }
  for (bool started = false; left > 0;) {
    if (!bit(left - 1)) {
      products.square(power, power);
      --left;
      continue;
    }
    std::size_t end = left > window ? left - window : 0;
    while (!bit(end)) ++end;
    std::size_t value = 0;
    for (; left > end; --left) {
      value = 2 * value + bit(left - 1);
      if (started) products.square(power, power);
    }
    const Limb* factor = table + value / 2 * k;
    if (started)
      products.multiply(power, power, factor);
    else
      std::copy_n(factor, k, power);
    started = true;
  }
}

std::size_t table_limbs(Limbs exponent, std::size_t k) { return k << (window_bits(bit_length(exponent)) - 1); }

LimbVector trimmed(const Limb* x, std::size_t n) {
  return {x, x + std::max<std::size_t>(limb_ops::significant(x, n), 1)};
}

// base mod m in k limbs.
void residue(Limb* out, Limbs base, Limbs m) {
  const LimbVector rest = div_rem(base, m).second;
  std::fill(std::copy(rest.begin(), rest.end(), out), out + m.size(), 0);
}

LimbVector mod_pow_divided(Limbs base, Limbs exponent, Limbs m) {
  const std::size_t k = m.size();
  LimbVector storage(3 * k);
  Limb *shifted = storage.data(), *x = shifted + k, *power = x + k;
  limb_ops::shift_left(shifted, m.data(), k, static_cast<unsigned>(std::countl_zero(m[k - 1])));
  residue(x, base, m);
  {
    ThreadScratch scratch;
    Limb* table = scratch.take(table_limbs(exponent, k) + DividedProducts::scratch_limbs(k));
    const limb_ops::LongDivisor divisor(shifted, k, shifted);
    raise(power, x, k, exponent, DividedProducts(divisor, table + table_limbs(exponent, k)), table);
  }
  return div_rem(Limbs(power, k), m).second;
}

LimbVector mod_pow_limb(Limbs base, Limbs exponent, Limb m) {
  const limb_ops::LimbDivisor divisor(m);
  const auto power = [exponent](Limb result, Limb x, auto multiply) {
    for (std::size_t bit = bit_length(exponent); bit-- > 0;) {
      result = multiply(result, result);
      if (exponent[bit / 64] >> bit % 64 & 1) result = multiply(result, x);
    }
    return result;
  };
  const Limb x = divisor.remainder(base.data(), base.size());
  if (m % 2 == 0) {
    return {power(1, x, [&divisor](Limb a, Limb b) {
      const DoubleLimb product = static_cast<DoubleLimb>(a) * b;
      const Limb limbs[] = {static_cast<Limb>(product), static_cast<Limb>(product >> 64)};
      return divisor.remainder(limbs, 2);
    })};
  }
  const Limb m_prime = negated_inverse(m);
  const auto reduce_limbs = [m, m_prime](DoubleLimb t) {
    const Limb multiple = static_cast<Limb>(t) * m_prime;
    const Limb carry = static_cast<Limb>(t) != 0;  // of the lower limbs, whose sum is 0 or 2^64
    DoubleLimb sum = (t >> 64) + (static_cast<DoubleLimb>(multiple) * m >> 64) + carry;
    return static_cast<Limb>(sum >= m ? sum - m : sum);
  };
  const auto to_form = [&divisor](Limb value) {
    const Limb limbs[] = {0, value};
    return divisor.remainder(limbs, 2);
  };
  return {reduce_limbs(power(to_form(1), to_form(x), [&reduce_limbs](Limb a, Limb b) {
    return reduce_limbs(static_cast<DoubleLimb>(a) * b);
  }))};
}

}  // namespace

MontgomeryData montgomery_precompute(Limbs m) {
  m = LimbBuffer::as_canonical(m);
  LimbVector power(2 * m.size() + 1);
  power.back() = 1;
  return {negated_inverse(m[0]), div_rem(power, m).second};
}

LimbVector mul_mod_mont_with(Limbs a, Limbs b, Limbs m, Limb m_prime) {
  m = LimbBuffer::as_canonical(m);
  const std::size_t k = m.size();
  LimbVector product = mul(a, b), multiples(k);
  product.resize(2 * k);
  reduce(product.data(), product.data(), m.data(), k, m_prime, multiples.data());
  return trimmed(product.data(), k);
}

LimbVector mod_pow_montgomery_precomputed(Limbs base, Limbs exponent, Limbs m, Limb m_prime, Limbs r_squared) {
  require(!m.empty() && !is_zero(m), "assertion failed: !is_zero(modulus)");
  m = LimbBuffer::as_canonical(m);
  const std::size_t k = m.size();
  if (k == 1 && m[0] == 1) return {0};
  if (bit_length(exponent) == 0) return {1};
  if (k >= montgomery_limit) return mod_pow_divided(base, exponent, m);

  LimbVector storage(3 * k);
  Limb *x = storage.data(), *power = x + k, *factor = power + k;
  residue(x, base, m);
  r_squared = LimbBuffer::as_canonical(r_squared);
  std::copy(r_squared.begin(), r_squared.end(), factor);
  ThreadScratch scratch;
  Limb* table = scratch.take(table_limbs(exponent, k) + MontgomeryProducts::scratch_limbs(k));
  const MontgomeryProducts products(m.data(), k, m_prime, table + table_limbs(exponent, k));
  products.multiply(x, x, factor);
  raise(power, x, k, exponent, products, table);
  std::fill_n(factor, k, 0);
  factor[0] = 1;
  products.multiply(power, power, factor);
  return trimmed(power, k);
}

LimbVector mod_pow(Limbs base, Limbs exponent, Limbs m) {
  require(!m.empty() && !is_zero(m), "assertion failed: !is_zero(modulus)");
  m = LimbBuffer::as_canonical(m);
  if (m.size() == 1 && m[0] == 1) return {0};
  if (bit_length(exponent) == 0) return {1};
  if (m.size() == 1) return mod_pow_limb(base, exponent, m[0]);
  if (m[0] % 2 == 0 || m.size() >= montgomery_limit) return mod_pow_divided(base, exponent, m);
  const MontgomeryData data = montgomery_precompute(m);
  return mod_pow_montgomery_precomputed(base, exponent, m, data.m_prime, data.r_squared);
}

}  // namespace morvex_numeric::kernel
