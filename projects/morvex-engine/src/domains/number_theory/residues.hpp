// Arithmetic modulo an odd number above 1, in two forms with the same members: in machine words, and on long numbers.
// An algorithm is written once as a template, and `with_residues` runs it in the form that fits.
#pragma once

#include <cassert>
#include <cstdint>

#include "morvex-engine/src/domains/number_theory/integers.hpp"

namespace morvex_engine::number_theory {

// Montgomery's form: x is held as x · 2^64, which spares every product a division and has the same gcd with n.
class WordResidues {
  using Wide = unsigned __int128;

 public:
  using Value = uint64_t;

  explicit WordResidues(const Integer& n) : n_(*n.to_u64()), inverse_(n_) {
    for (int correct_bits = 3; correct_bits < 64; correct_bits *= 2) inverse_ *= 2 - n_ * inverse_;
  }

  Value from(const Integer& x) const { return static_cast<Value>((Wide{*residue_of(x, n_).to_u64()} << 64) % n_); }
  Value copy(Value a) const { return a; }
  Value add(Value a, Value b) const { return sub(a, n_ - b); }
  Value sub(Value a, Value b) const { return a >= b ? a - b : a - b + n_; }
  Value mul(Value a, Value b) const {
    const Wide product = Wide{a} * b;
    const Wide multiple = Wide{static_cast<Value>(product) * inverse_} * n_;  // with the same lower half
    return sub(static_cast<Value>(product >> 64), static_cast<Value>(multiple >> 64));
  }
  Value power(Value base, const Integer& exponent) const {  // below 2^64
    Value result = from(1);
    for (uint64_t bits = *exponent.to_u64(); bits != 0; bits /= 2, base = mul(base, base))
      if (bits % 2 == 1) result = mul(result, base);
    return result;
  }
  Integer gcd_with_modulus(Value a) const { return Integer::gcd_u64(a, n_); }

 private:
  uint64_t n_, inverse_;  // of n modulo 2^64
};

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
  return n.one_limb() ? algorithm(WordResidues(n)) : algorithm(LongResidues(n));
}

}  // namespace morvex_engine::number_theory
