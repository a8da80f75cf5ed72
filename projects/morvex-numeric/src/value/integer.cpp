#include "morvex-numeric/src/value/integer.hpp"

#include <bit>
#include <cassert>
#include <charconv>

namespace morvex_numeric {

using morvex_types::DiagnosticCode;

uint64_t Integer::gcd_u64(uint64_t a, uint64_t b) {
  if (a == 0 || b == 0) return a | b;
  const int shift = std::countr_zero(a | b);
  a >>= std::countr_zero(a);
  while (b != 0) {
    b >>= std::countr_zero(b);
    if (a > b) std::swap(a, b);
    b -= a;
  }
  return a << shift;
}

std::string Integer::structural_text() const { return "Integer { inner: " + pair_.structural_text() + " }"; }

std::string Integer::to_decimal_string() const {
  if (!one_limb()) return (is_negative() ? "-" : "") + Natural::decimal_from_limbs(limbs());
  char text[21] = {'-'};
  const auto end = std::to_chars(text + 1, text + sizeof text, pair_.low()).ptr;
  return std::string(is_negative() ? text : text + 1, end);
}

std::optional<double> Integer::try_to_f64_exact() const {
  if (!one_limb() || pair_.low() > uint64_t{1} << 53) return {};
  const double value = static_cast<double>(pair_.low());
  return is_negative() ? -value : value;
}

std::optional<unsigned __int128> Integer::to_u128() const {
  const Limbs limbs = this->limbs();
  if (is_negative() || limbs.size() > 2) return {};
  return limbs.size() == 2 ? static_cast<unsigned __int128>(limbs[1]) << 64 | limbs[0] : limbs[0];
}

// What follows knows magnitudes below 2^127 only, and no budget.

namespace {
using Wide = __int128;

Wide wide(const Integer& value) {
  const Limbs limbs = value.limbs();
  assert(limbs.size() == 1 || (limbs.size() == 2 && limbs[1] >> 63 == 0));
  const Wide magnitude = limbs.size() == 2 ? static_cast<Wide>(limbs[1]) << 64 | limbs[0] : limbs[0];
  return value.is_negative() ? -magnitude : magnitude;
}
Integer integer(Wide value) {
  return Integer::from_u128(value < 0 ? 0 - static_cast<unsigned __int128>(value) : static_cast<unsigned __int128>(value),
                            value < 0);
}
Diagnostic division_by_zero(const char* operation) {
  return Diagnostic(DiagnosticCode::NumericDivisionByZero).detail("domain", "numeric").detail("operation", operation);
}
}  // namespace

Integer Integer::add_long(const Integer& a, const Integer& b) {
  Wide sum;
  [[maybe_unused]] const bool overflow = __builtin_add_overflow(wide(a), wide(b), &sum);
  assert(!overflow);
  return integer(sum);
}
Integer Integer::sub_long(const Integer& a, const Integer& b) { return add_long(a, neg(b)); }
Integer Integer::mul_long(const Integer& a, const Integer& b) {
  Wide product;
  [[maybe_unused]] const bool overflow = __builtin_mul_overflow(wide(a), wide(b), &product);
  assert(!overflow);
  return integer(product);
}
Integer Integer::gcd_long(const Integer& a, const Integer& b) {
  Wide x = wide(abs(a)), y = wide(abs(b));
  while (y != 0) x = std::exchange(y, x % y);
  return integer(x);
}
Result<std::pair<Integer, Integer>> Integer::div_rem_trunc_long(const Integer& a, const Integer& b) {
  if (b.is_zero()) return division_by_zero("div_rem_trunc");
  return std::pair(integer(wide(a) / wide(b)), integer(wide(a) % wide(b)));
}
Result<Integer> Integer::div_long(const Integer& a, const Integer& b) { return TRY(div_rem_trunc_long(a, b)).first; }
Result<Integer> Integer::rem_long(const Integer& a, const Integer& b) { return TRY(div_rem_trunc_long(a, b)).second; }

Result<Integer> Integer::rem_euclid(const Integer& a, const Integer& b) {
  if (b.is_zero()) return division_by_zero("div_rem_euclid");
  Integer remainder = TRY(rem(a, b));
  return remainder.is_negative() ? add(remainder, abs(b)) : std::move(remainder);
}

Result<Integer> Integer::try_clone_in(NumericContext& context) const { return Integer(TRY(clone_in(pair_, context))); }
Result<Integer> Integer::try_neg(const Integer& a, NumericContext&) { return neg(a); }
Result<Integer> Integer::try_abs(const Integer& a, NumericContext&) { return abs(a); }
Result<Integer> Integer::try_add(const Integer& a, const Integer& b, NumericContext&) { return add(a, b); }
Result<Integer> Integer::try_sub(const Integer& a, const Integer& b, NumericContext&) { return sub(a, b); }
Result<Integer> Integer::try_mul(const Integer& a, const Integer& b, NumericContext&) { return mul(a, b); }
Result<Integer> Integer::try_gcd(const Integer& a, const Integer& b, NumericContext&) { return gcd(a, b); }
Result<std::pair<Integer, Integer>> Integer::try_div_rem_trunc(const Integer& a, const Integer& b, NumericContext&) {
  return div_rem_trunc(a, b);
}

std::optional<Integer> Integer::pow_u32(const Integer& base, uint32_t exponent) {
  if (exponent > max_exponent) return {};
  if (exponent == 0) return 1;
  if (base.is_zero() || base.is_one()) return base.clone();
  Integer result = 1;
  for (; exponent != 0; --exponent) result = mul(result, base);
  return result;
}
std::optional<Integer> Integer::pow(const Integer& base, const Integer& exponent) {
  if (exponent.is_zero()) return 1;
  if (exponent.is_negative()) return {};
  if (base.is_zero()) return 0;
  if (exponent > max_exponent) return {};
  return pow_u32(base, static_cast<uint32_t>(*exponent.to_u64()));
}

Result<std::optional<Integer>> Integer::try_pow_u32(const Integer& base, uint32_t exponent, NumericContext&) {
  return pow_u32(base, exponent);
}

// By bisection.
Result<std::pair<Integer, bool>> Integer::int_nth_root(const Integer& value, uint32_t index) {
  const auto failure = [](DiagnosticCode code) {
    return Diagnostic(code).detail("domain", "numeric").detail("operation", "int_nth_root");
  };
  if (index == 0) return failure(DiagnosticCode::DomainError).detail("reason", "zero_index");
  if (value.is_negative()) return failure(DiagnosticCode::DomainError).detail("reason", "negative");
  if (value.is_zero() || value.is_one() || index == 1) return std::pair(value.clone(), true);
  if (index > max_exponent) return failure(DiagnosticCode::ExponentOutOfRange);
  const Wide n = wide(value);
  const auto power = [index, n](Wide root) {  // or a number above n
    Wide result = 1;
    for (uint32_t i = 0; i < index && result <= n; ++i) {
      if (__builtin_mul_overflow(result, root, &result)) return n + 1;
    }
    return result;
  };
  Wide low = 1, high = Wide{1} << 64;
  while (low + 1 < high) {
    const Wide middle = (low + high) / 2;
    (power(middle) <= n ? low : high) = middle;
  }
  return std::pair(integer(low), power(low) == n);
}
Result<Integer> Integer::int_sqrt(const Integer& n) {
  if (n.is_negative()) {
    return Diagnostic(DiagnosticCode::DomainError)
        .detail("domain", "numeric")
        .detail("operation", "int_sqrt")
        .detail("reason", "negative");
  }
  return TRY(int_nth_root(n, 2)).first;
}

std::optional<double> Integer::to_f64_approximate() const { return static_cast<double>(wide(*this)); }

std::optional<Integer> Integer::parse(std::string_view text) {
  while (!text.empty() && text.front() == ' ') text.remove_prefix(1);
  while (!text.empty() && text.back() == ' ') text.remove_suffix(1);
  const bool negative = text.starts_with('-');
  if (negative || text.starts_with('+')) text.remove_prefix(1);
  auto magnitude = Natural::parse(text);
  if (!magnitude) return {};
  return from_mag_sign(std::move(*magnitude), negative);
}

}  // namespace morvex_numeric
