// Integer: the signed integer of any length that the whole engine counts with, one MagnitudePair. Zero has no sign.
//
// Operands of one limb are computed here, without a heap, a context or a thread-local; longer ones go on to the
// `…_long` bodies. The `try_` forms take a context, test its cancellation flag first and return its refusals.
// The plain forms run under the thread's default context and throw HeapExhausted when its heap is full.
#pragma once

#include <compare>
#include <concepts>
#include <optional>
#include <string>
#include <string_view>
#include <utility>

#include "morvex-numeric/src/value/natural.hpp"

namespace morvex_numeric {

enum class Sign : uint8_t { Negative, Zero, Positive };

// Limbs and sign of an operand, borrowed. High zero limbs are allowed; `negative` only for a value that isn't zero.
struct IntegerView {
  Limbs limbs;
  bool negative = false;
};

class Integer {
 public:
  Integer() = default;
  template <std::integral T>
  requires(!std::same_as<T, bool> && sizeof(T) <= 8) Integer(T value)
      : pair_(value < T{0} ? 0 - static_cast<uint64_t>(value) : static_cast<uint64_t>(value), value < T{0}) {}
  Integer(Natural magnitude) : pair_(std::move(magnitude).pair()) {}
  static Integer from_i64(int64_t value) { return value; }
  static Integer from_u64(uint64_t value) { return value; }
  static Integer from_u128(unsigned __int128 magnitude, bool negative = false) {
    return Integer(static_cast<uint64_t>(magnitude), static_cast<uint64_t>(magnitude >> 64), negative);
  }
  static Integer one() { return 1; }
  static Integer from_mag_sign(Natural magnitude, bool negative) {
    Integer result(std::move(magnitude));
    result.pair_.set_sign(negative && !result.is_zero());
    return result;
  }
  static Integer from_positive_natural(Natural magnitude) { return Integer(std::move(magnitude)); }
  // Optional sign, then digits; white space around them is trimmed.
  static std::optional<Integer> parse(std::string_view text);

  Integer clone() const { return Integer(pair_.clone()); }
  Result<Integer> try_clone_in(NumericContext& context) const;

  bool is_zero() const { return pair_.is_zero(); }
  bool is_negative() const { return pair_.sign() && !is_zero(); }
  bool is_positive() const { return !pair_.sign() && !is_zero(); }
  bool is_non_negative() const { return !is_negative(); }
  bool is_one() const { return pair_.one_limb() && pair_.low() == 1 && !pair_.sign(); }
  bool is_odd() const { return (pair_.as_limbs()[0] & 1) != 0; }
  Sign sign() const { return is_zero() ? Sign::Zero : pair_.sign() ? Sign::Negative : Sign::Positive; }
  uint64_t bits() const { return bit_length(limbs()); }  // of the magnitude; 0 for zero
  Limbs limbs() const { return pair_.as_limbs(); }
  IntegerView view() const { return {limbs(), is_negative()}; }
  const MagnitudePair& pair() const& { return pair_; }
  MagnitudePair pair() && { return std::move(pair_); }
  Natural magnitude() const { return Natural(pair_.clone()); }
  // Magnitude below 2^64: nothing about the value needs a heap.
  bool one_limb() const { return pair_.one_limb(); }

  static Integer add(const Integer& a, const Integer& b) {
    return both_short(a, b) ? add_short(a, b.pair_.low(), b.pair_.sign()) : add_long(a, b);
  }
  static Integer sub(const Integer& a, const Integer& b) {
    return both_short(a, b) ? add_short(a, b.pair_.low(), !b.pair_.sign()) : sub_long(a, b);
  }
  static Integer mul(const Integer& a, const Integer& b) {
    if (!both_short(a, b)) return mul_long(a, b);
    const auto product = static_cast<unsigned __int128>(a.pair_.low()) * b.pair_.low();
    return from_u128(product, a.pair_.sign() != b.pair_.sign() && product != 0);
  }
  static Integer neg(const Integer& a) {
    Integer result = a.clone();
    result.pair_.set_sign(!a.pair_.sign() && !a.is_zero());
    return result;
  }
  static Integer abs(const Integer& a) {
    Integer result = a.clone();
    result.pair_.set_sign(false);
    return result;
  }
  // Never negative; gcd(0, b) is |b|.
  static Integer gcd(const Integer& a, const Integer& b) {
    return both_short(a, b) ? Integer(gcd_u64(a.pair_.low(), b.pair_.low())) : gcd_long(a, b);
  }

  // Quotient toward zero; the remainder has the sign of the dividend.
  static Result<std::pair<Integer, Integer>> div_rem_trunc(const Integer& a, const Integer& b) {
    if (!both_short(a, b) || b.is_zero()) return div_rem_trunc_long(a, b);
    return std::pair(short_quotient(a, b), short_remainder(a, b));
  }
  static Result<Integer> div(const Integer& a, const Integer& b) {
    if (!both_short(a, b) || b.is_zero()) return div_long(a, b);
    return short_quotient(a, b);
  }
  static Result<Integer> rem(const Integer& a, const Integer& b) {
    if (!both_short(a, b) || b.is_zero()) return rem_long(a, b);
    return short_remainder(a, b);
  }
  // The remainder in [0, |b|).
  static Result<Integer> rem_euclid(const Integer& a, const Integer& b);

  static Result<Integer> try_add(const Integer& a, const Integer& b, NumericContext& context);
  static Result<Integer> try_sub(const Integer& a, const Integer& b, NumericContext& context);
  static Result<Integer> try_mul(const Integer& a, const Integer& b, NumericContext& context);
  static Result<Integer> try_neg(const Integer& a, NumericContext& context);
  static Result<Integer> try_abs(const Integer& a, NumericContext& context);
  static Result<Integer> try_gcd(const Integer& a, const Integer& b, NumericContext& context);
  static Result<std::pair<Integer, Integer>> try_div_rem_trunc(const Integer& a, const Integer& b,
                                                               NumericContext& context);
  static Result<std::pair<Integer, Integer>> try_div_rem_euclid(const Integer& a, const Integer& b,
                                                                NumericContext& context);
  static Result<Integer> try_add_view(IntegerView a, IntegerView b, NumericContext& context);
  static Result<Integer> try_mul_view(IntegerView a, IntegerView b, NumericContext& context);
  static Result<Integer> try_gcd_view(IntegerView a, IntegerView b, NumericContext& context);
  static Result<std::pair<Integer, Integer>> try_div_rem_trunc_view(IntegerView a, IntegerView b,
                                                                    NumericContext& context);

  // Powers: none for an exponent above 10000 or a negative one. The `try_` form tells a full heap from that.
  static constexpr uint32_t max_exponent = 10000;
  static std::optional<Integer> pow(const Integer& base, const Integer& exponent);
  static std::optional<Integer> pow_u32(const Integer& base, uint32_t exponent);
  static Result<std::optional<Integer>> try_pow_u32(const Integer& base, uint32_t exponent, NumericContext& context);
  static Result<Integer> try_mod_pow(const Integer& base, const Integer& exponent, const Integer& modulus,
                                     NumericContext& context);
  static Result<Integer> mod_pow(const Integer& base, const Integer& exponent, const Integer& modulus);
  static Result<Integer> int_sqrt(const Integer& n);
  // The root rounded down, and whether it is exact.
  static Result<std::pair<Integer, bool>> int_nth_root(const Integer& value, uint32_t index);

  std::optional<int64_t> to_i64() const {
    const uint64_t low = pair_.low();
    if (!pair_.one_limb() || low > uint64_t{1} << 63 || (low == uint64_t{1} << 63 && !pair_.sign())) return {};
    return static_cast<int64_t>(pair_.sign() ? 0 - low : low);
  }
  std::optional<uint64_t> to_u64() const {
    if (!pair_.one_limb() || is_negative()) return {};
    return pair_.low();
  }
  std::optional<unsigned __int128> to_u128() const;
  std::optional<double> try_to_f64_exact() const;    // up to 2^53 only
  std::optional<double> to_f64_approximate() const;  // the nearest double; none when that is infinite
  std::string to_decimal_string() const;
  // "Integer { inner: MagnitudePair { mode: Limb1, limbs: [5] } }"; the sign isn't shown.
  std::string structural_text() const;

  friend bool operator==(const Integer& a, const Integer& b) { return a.pair_ == b.pair_; }
  friend std::strong_ordering operator<=>(const Integer& a, const Integer& b) {
    if (a.sign() != b.sign()) return a.sign() <=> b.sign();
    const auto order = both_short(a, b) ? a.pair_.low() <=> b.pair_.low() : compare_magnitudes(a.limbs(), b.limbs());
    return a.pair_.sign() ? 0 <=> order : order;
  }

  static uint64_t gcd_u64(uint64_t a, uint64_t b);

 private:
  explicit Integer(MagnitudePair pair) : pair_(std::move(pair)) {}
  Integer(uint64_t low, uint64_t high, bool negative) : pair_(low, high, negative) {}

  static bool both_short(const Integer& a, const Integer& b) { return a.pair_.one_limb() && b.pair_.one_limb(); }
  static Integer add_short(const Integer& a, uint64_t b, bool b_negative) {
    const uint64_t x = a.pair_.low();
    const bool negative = a.pair_.sign();
    if (negative == b_negative) {
      uint64_t sum;
      const bool carry = __builtin_add_overflow(x, b, &sum);
      return Integer(sum, carry, negative && (sum != 0 || carry));
    }
    return x >= b ? Integer(x - b, 0, negative && x != b) : Integer(b - x, 0, b_negative);
  }
  static Integer short_quotient(const Integer& a, const Integer& b) {
    const uint64_t quotient = a.pair_.low() / b.pair_.low();
    return Integer(quotient, 0, quotient != 0 && a.pair_.sign() != b.pair_.sign());
  }
  static Integer short_remainder(const Integer& a, const Integer& b) {
    const uint64_t remainder = a.pair_.low() % b.pair_.low();
    return Integer(remainder, 0, remainder != 0 && a.pair_.sign());
  }
  static Integer add_long(const Integer& a, const Integer& b);
  static Integer sub_long(const Integer& a, const Integer& b);
  static Integer mul_long(const Integer& a, const Integer& b);
  static Integer gcd_long(const Integer& a, const Integer& b);
  static Result<std::pair<Integer, Integer>> div_rem_trunc_long(const Integer& a, const Integer& b);
  static Result<Integer> div_long(const Integer& a, const Integer& b);
  static Result<Integer> rem_long(const Integer& a, const Integer& b);

  MagnitudePair pair_;
};

static_assert(sizeof(Integer) == 24);

}  // namespace morvex_numeric
