/*
 * Does exact arithmetic on fractions that stay in lowest terms. The plain sum, product and
 * quotient take a machine-word route when both operands are short; otherwise they open a default
 * context and hand over to the form that takes one, which checks for cancellation first. Division
 * multiplies by the reciprocal, so it shares the helpers of the product, whose last factor may
 * then be negative. Results are built with a constructor that does not reduce, so each route has
 * to deliver reduced parts itself.
 */
#include "morvex-numeric/src/value/rational.hpp"

#include <bit>

#include "morvex-numeric/src/kernel/precondition.hpp"
#include "morvex-numeric/src/policy/context.hpp"
#include "morvex-numeric/src/policy/limits.hpp"

namespace morvex_numeric {

using morvex_types::DiagnosticCode;

namespace {

using Wide = unsigned __int128;

Diagnostic divide_by_zero(const char* operation) {
  return Diagnostic(DiagnosticCode::DivideByZero).detail("domain", "numeric").detail("operation", operation);
}

// The lowest 64 bits of the magnitude, without the sign: the whole magnitude only when there is
// one limb.
uint64_t word(const Integer& value) { return value.pair().low(); }

bool one_limb(const Integer& a, const Integer& b) { return a.one_limb() && b.one_limb(); }

// a / b for a divisor b of a.
Result<Integer> exact_quotient(Integer a, const Integer& b, NumericContext& context) {
  if (b.is_one()) return a;
  return TRY(Integer::try_div_rem_trunc(a, b, context)).first;
}

}  // namespace

Result<Rational> Rational::normalize_pair(Integer numerator, Integer denominator) {
  if (denominator.is_zero()) return divide_by_zero("rational_normalize");
  const bool negative = numerator.is_negative() != denominator.is_negative();
  if (one_limb(numerator, denominator)) {
    // For 6/-4 the divisor is 2 and the result -3/2. For 0 over d the divisor is d itself, which
    // gives 0/1, and `n != 0` keeps that zero from getting a sign.
    const uint64_t n = word(numerator), d = word(denominator), divisor = Integer::gcd_u64(n, d);
    return Rational(Integer::from_u128(n / divisor, negative && n != 0), d / divisor);
  }
  if (numerator.is_zero()) return Rational();
  NumericContext context = NumericContext::portable_default();
  const Integer divisor = TRY(Integer::try_gcd(numerator, denominator, context));
  numerator = TRY(exact_quotient(std::move(numerator), divisor, context));
  denominator = TRY(exact_quotient(std::move(denominator), divisor, context));
  // Only magnitudes go in here, so that a negative denominator comes out positive.
  return Rational(Integer::from_mag_sign(Natural(std::move(numerator).pair()), negative),
                  Natural(std::move(denominator).pair()));
}

Rational Rational::make(Integer numerator, Integer denominator) {
  require(!denominator.is_zero(), "rational denominator must be non-zero");
  return value_or_exhausted(normalize_pair(std::move(numerator), std::move(denominator)));
}

Result<Rational> Rational::try_clone_in(NumericContext& context) const {
  TRY(check_cancelled(context.cancel));
  Integer numerator = TRY(numer_.try_clone_in(context));
  return Rational(std::move(numerator), TRY(denom_.try_clone_in(context)));
}

// a/b + c/d with g = gcd(b, d) is (a·(d/g) + c·(b/g)) / (b·(d/g)); both fractions being reduced, only a divisor of g
// can be left to cancel.
Rational Rational::add_short(const Rational& x, const Rational& y) {
  // Short parts are below 2^63, so each product stays below 2^126 and the sum fits a signed
  // 128-bit number. Example: 1/6 + 1/10 has g = 2, left = 5 and right = 3; the sum 8 shares the
  // factor 2 with g, which leaves 4 over 3·5.
  const uint64_t b = word(x.denom_), d = word(y.denom_), g = b == 1 || d == 1 ? 1 : Integer::gcd_u64(b, d);
  const __int128 left = static_cast<__int128>(word(x.numer_)) * (d / g);
  const __int128 right = static_cast<__int128>(word(y.numer_)) * (b / g);
  const __int128 sum = (x.is_negative() ? -left : left) + (y.is_negative() ? -right : right);
  if (sum == 0) return Rational();
  Wide magnitude = sum < 0 ? -sum : sum;
  uint64_t rest = 1;
  if (g != 1) {
    const bool one_word = magnitude >> 64 == 0;  // where a division is several times faster
    // Taking the sum modulo g does not change its common divisor with g, and brings it down to one
    // word for the gcd.
    rest = Integer::gcd_u64(one_word ? static_cast<uint64_t>(magnitude) % g : static_cast<uint64_t>(magnitude % g), g);
    magnitude = one_word ? static_cast<uint64_t>(magnitude) / rest : magnitude / rest;
  }
  return Rational(Integer::from_u128(magnitude, sum < 0), Integer::from_u128(static_cast<Wide>(b / rest) * (d / g)));
}

Result<Rational> Rational::try_add(const Rational& x, const Rational& y, NumericContext& context) {
  TRY(check_cancelled(context.cancel));
  const Integer &a = x.numer_, &b = x.denom_, &c = y.numer_, &d = y.denom_;
  const Integer g = TRY(Integer::try_gcd(b, d, context));
  // With coprime denominators nothing can cancel, so the sum needs no second gcd.
  if (g.is_one()) {
    const Integer left = TRY(Integer::try_mul(a, d, context)), right = TRY(Integer::try_mul(c, b, context));
    Integer sum = TRY(Integer::try_add(left, right, context));
    if (sum.is_zero()) return Rational();
    return Rational(std::move(sum), TRY(Integer::try_mul(b, d, context)));
  }
  const Integer b_rest = TRY(Integer::try_div_rem_trunc(b, g, context)).first;
  const Integer d_rest = TRY(Integer::try_div_rem_trunc(d, g, context)).first;
  const Integer left = TRY(Integer::try_mul(a, d_rest, context)), right = TRY(Integer::try_mul(c, b_rest, context));
  Integer sum = TRY(Integer::try_add(left, right, context));
  if (sum.is_zero()) return Rational();
  // What can still cancel divides g, so the gcd is taken with g and not with the whole
  // denominator.
  const Integer common = TRY(Integer::try_gcd(sum, g, context));
  if (common.is_one()) return Rational(std::move(sum), TRY(Integer::try_mul(b, d_rest, context)));
  const Integer b_reduced = TRY(Integer::try_div_rem_trunc(b, common, context)).first;
  sum = TRY(exact_quotient(std::move(sum), common, context));
  return Rational(std::move(sum), TRY(Integer::try_mul(b_reduced, d_rest, context)));
}

Rational Rational::add(const Rational& a, const Rational& b) {
  if (a.is_short() && b.is_short()) return add_short(a, b);
  NumericContext context = NumericContext::portable_default();
  return value_or_exhausted(try_add(a, b, context));
}

Rational Rational::sub(const Rational& a, const Rational& b) { return add(a, neg(b)); }

// With a/b and c/d reduced, a factor can be shared only by a and d or by c and b. Cancelling there
// first keeps the products short: 2/3 · 9/4 becomes 1/1 · 3/2. A negative d leaves its sign in the
// denominator returned; d must not be zero.
Result<std::pair<Integer, Integer>> cross_cancel_mul_ctx(Integer a, Integer b, Integer c, Integer d,
                                                         NumericContext& context) {
  const auto cancel = [&context](Integer& x, Integer& y) -> Result<void> {
    if (x.is_one() || y.is_one()) return {};
    const Integer divisor = TRY(Integer::try_gcd(x, y, context));
    x = TRY(exact_quotient(std::move(x), divisor, context));
    y = TRY(exact_quotient(std::move(y), divisor, context));
    return {};
  };
  TRY(cancel(a, d));
  TRY(cancel(c, b));
  Integer numerator = TRY(Integer::try_mul(a, c, context));
  return std::pair(std::move(numerator), TRY(Integer::try_mul(b, d, context)));
}

// The product of a/b and c/d, which are in lowest terms, with d possibly negative.
Rational Rational::mul_short(const Integer& a, const Integer& b, const Integer& c, const Integer& d) {
  // Neither gcd is zero, since b and d are not. For -2/3 divided by -4/9 the arguments are a = -2,
  // b = 3, c = 9, d = -4: g = 2 and h = 3 leave 3 over 2, and the signs of a and d cancel.
  const uint64_t g = Integer::gcd_u64(word(a), word(d)), h = Integer::gcd_u64(word(c), word(b));
  const Wide numerator = static_cast<Wide>(word(a) / g) * (word(c) / h);
  return Rational(
      Integer::from_u128(numerator, numerator != 0 && (a.is_negative() != c.is_negative()) != d.is_negative()),
      Integer::from_u128(static_cast<Wide>(word(b) / h) * (word(d) / g)));
}

Result<Rational> Rational::mul_long(const Integer& a, const Integer& b, const Integer& c, const Integer& d,
                                    NumericContext& context) {
  // The cancelling consumes its arguments, so it gets copies and the operands stay intact.
  Integer parts[4];
  for (int i = 0; const Integer* part : {&a, &b, &c, &d}) parts[i++] = TRY(part->try_clone_in(context));
  auto [numerator, denominator] = TRY(cross_cancel_mul_ctx(std::move(parts[0]), std::move(parts[1]),
                                                           std::move(parts[2]), std::move(parts[3]), context));
  if (!denominator.is_negative()) return Rational(std::move(numerator), std::move(denominator));
  // Only a negative divisor leads here. Its sign turns that of the numerator, which is read before
  // the numerator is moved from.
  const bool negative = !numerator.is_negative();
  return Rational(Integer::from_mag_sign(Natural(std::move(numerator).pair()), negative),
                  Natural(std::move(denominator).pair()));
}

Result<Rational> Rational::try_mul(const Rational& x, const Rational& y, NumericContext& context) {
  TRY(check_cancelled(context.cancel));
  return mul_long(x.numer_, x.denom_, y.numer_, y.denom_, context);
}

Rational Rational::mul(const Rational& a, const Rational& b) {
  if (a.is_short() && b.is_short()) return mul_short(a.numer_, a.denom_, b.numer_, b.denom_);
  NumericContext context = NumericContext::portable_default();
  return value_or_exhausted(try_mul(a, b, context));
}

Result<Rational> Rational::try_div_ctx(const Rational& x, const Rational& y, NumericContext& context) {
  TRY(check_cancelled(context.cancel));
  // Has to come before the swap below, which makes y's numerator a factor of the denominator.
  if (y.is_zero()) return divide_by_zero("rational_div");
  return mul_long(x.numer_, x.denom_, y.denom_, y.numer_, context);
}

Result<Rational> Rational::try_div(const Rational& a, const Rational& b) {
  // A zero divisor goes on to `try_div_ctx`, which holds the refusal.
  if (a.is_short() && b.is_short() && !b.is_zero()) return mul_short(a.numer_, a.denom_, b.denom_, b.numer_);
  NumericContext context = NumericContext::portable_default();
  return try_div_ctx(a, b, context);
}

// Powers of coprime numbers are coprime.
Result<Rational> Rational::pow_u32(const Rational& base, uint32_t exponent) {
  // This covers a zero base too: 0^0 is 1 here.
  if (exponent == 0) return one();
  NumericContext context = NumericContext::portable_default();
  auto numerator = TRY(Integer::try_pow_u32(base.numer_, exponent, context));
  auto denominator = TRY(Integer::try_pow_u32(base.denom_, exponent, context));
  // `TRY` has handed on the refusals; an empty power is a separate answer and becomes
  // ExponentOutOfRange.
  if (!numerator || !denominator) return Diagnostic(DiagnosticCode::ExponentOutOfRange);
  return Rational(std::move(*numerator), std::move(*denominator));
}

std::strong_ordering Rational::cmp_numeric(const Rational& x, const Rational& y) {
  const Integer &a = x.numer_, &b = x.denom_, &c = y.numer_, &d = y.denom_;
  // Denominators are positive, so the numerators carry the signs of the fractions. From here on
  // both signs are equal.
  if (a.sign() != c.sign()) return a.sign() <=> c.sign();
  if (x.is_short() && y.is_short()) {
    // Magnitudes are compared, so the order turns round for negative numbers: for -1/2 and -1/3,
    // 1·3 is greater than 1·2, and -1/2 is the lesser.
    const auto order = static_cast<Wide>(word(a)) * word(d) <=> static_cast<Wide>(word(c)) * word(b);
    return a.is_negative() ? 0 <=> order : order;
  }
  // A product has as many bits as its factors together, or one less: often that decides.
  const uint64_t left = a.bits() + d.bits(), right = c.bits() + b.bits();
  // With left = 10 and right = 8, a·d has at least 9 bits and c·b at most 8, which settles the
  // magnitudes without multiplying. A gap of one proves nothing.
  if (left > right + 1 || right > left + 1) return (left > right) != a.is_negative() ? 1 <=> 0 : 0 <=> 1;
  return Integer::mul(a, d) <=> Integer::mul(c, b);
}

// A fraction is a double when its denominator is a power of two; parts up to 2^53 lose nothing on the way.
std::optional<double> Rational::try_to_f64_exact() const {
  const auto numerator = numer_.try_to_f64_exact();
  if (!numerator || is_integer()) return numerator;
  const auto denominator = denom_.try_to_f64_exact();
  if (!denominator || !std::has_single_bit(word(denom_))) return {};
  // Dividing by a power of two only moves the exponent: 3/4 gives 0.75, while 1/3 is refused above
  // because 3 has two bits set.
  return *numerator / *denominator;
}

std::optional<double> Rational::to_f64_approximate() const {
  // Each part is rounded on its own, so there is no answer when one part has no double, even if
  // the quotient would have one.
  const auto numerator = numer_.to_f64_approximate(), denominator = denom_.to_f64_approximate();
  if (!numerator || !denominator) return {};
  return *numerator / *denominator;
}

std::string Rational::to_wire_string() const {
  return is_integer() ? numer_.to_decimal_string() : numer_.to_decimal_string() + "/" + denom_.to_decimal_string();
}

std::string Rational::structural_text() const {
  return "Rational { numer: " + numer_.structural_text() + ", denom: " + denom_.structural_text() + " }";
}

}  // namespace morvex_numeric
