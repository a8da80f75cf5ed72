// Arithmetic modulo an odd number above 1, in three kinds with the same members: in one machine word, in two, and on
// long numbers. An algorithm is written once as a template, and `with_residues` runs it in the kind that fits.
#pragma once

#include <cassert>
#include <cstdint>

#include "morvex-engine/src/domains/number_theory/integers.hpp"

namespace morvex_engine::number_theory {

using TwoWords = unsigned __int128;

// The half of a product that `*` drops.
inline uint64_t upper_half(uint64_t a, uint64_t b) { return static_cast<uint64_t>(TwoWords{a} * b >> 64); }
inline TwoWords upper_half(TwoWords a, TwoWords b) {
  const auto low = [](TwoWords x) { return TwoWords{static_cast<uint64_t>(x)}; };
  const TwoWords first = (a >> 64) * low(b) + (low(a) * low(b) >> 64), second = low(a) * (b >> 64) + low(first);
  return (a >> 64) * (b >> 64) + (first >> 64) + (second >> 64);
}

// Montgomery's form: x is held as x · R, where R is 2 to the width of a value. That spares every product a division and
// has the same gcd with n.
template <class Unsigned>
class MontgomeryResidues {
 public:
  using Value = Unsigned;

  explicit MontgomeryResidues(const Integer& n) : n_(narrow(n)), inverse_(n_), one_(-n_ % n_), r_(add(one_, one_)) {
    constexpr int width = 8 * sizeof(Value);
    for (int correct_bits = 3; correct_bits < width; correct_bits *= 2) inverse_ *= 2 - n_ * inverse_;
    for (int exponent = 1; exponent < width; exponent *= 2) r_ = mul(r_, r_);  // from 2 on
  }

  Value from(const Integer& x) const { return mul(narrow(residue_of(x, Integer::from_u128(n_))), r_); }
  Value copy(Value a) const { return a; }
  Value add(Value a, Value b) const { return sub(a, n_ - b); }
  Value sub(Value a, Value b) const { return a >= b ? a - b : a - b + n_; }
  Value mul(Value a, Value b) const {  // less the multiple of n with the same lower half
    return sub(upper_half(a, b), upper_half(a * b * inverse_, n_));
  }
  Value power(Value base, const Integer& exponent) const {  // below R
    Value result = one_;
    for (Value bits = narrow(exponent); bits != 0; bits /= 2, base = mul(base, base))
      if (bits % 2 == 1) result = mul(result, base);
    return result;
  }
  Integer gcd_with_modulus(Value a) const { return Integer::gcd(Integer::from_u128(a), Integer::from_u128(n_)); }

 private:
  static Value narrow(const Integer& x) { return static_cast<Value>(*x.to_u128()); }

  Value n_, inverse_;  // of n modulo R
  Value one_, r_;      // 1 and R as they are held
};
using WordResidues = MontgomeryResidues<uint64_t>;
using TwoWordResidues = MontgomeryResidues<TwoWords>;

// Refers to its modulus.
class LongResidues {
 public:
  using Value = Integer;

  explicit LongResidues(const Integer& n) : n_(n) {}

  Value from(const Integer& x) const { return residue_of(x, n_); }
  Value copy(const Value& a) const { return a.clone(); }
  Value add(const Value& a, const Value& b) const {
    Value sum = Integer::add(a, b);
    return sum < n_ ? std::move(sum) : Integer::sub(sum, n_);
  }
  Value sub(const Value& a, const Value& b) const {
    Value difference = Integer::sub(a, b);
    return difference.is_negative() ? Integer::add(difference, n_) : std::move(difference);
  }
  Value mul(const Value& a, const Value& b) const { return from(Integer::mul(a, b)); }
  Value power(const Value& base, const Integer& exponent) const {
    return value_or_exhausted(Integer::mod_pow(base, exponent, n_));
  }
  Integer gcd_with_modulus(const Value& a) const { return Integer::gcd(a, n_); }

 private:
  const Integer& n_;
};

template <class Algorithm>
auto with_residues(const Integer& n, Algorithm algorithm) {
  assert(n.is_odd() && n > 1);
  if (n.one_limb()) return algorithm(WordResidues(n));
  return n.limbs().size() == 2 ? algorithm(TwoWordResidues(n)) : algorithm(LongResidues(n));
}

}  // namespace morvex_engine::number_theory
