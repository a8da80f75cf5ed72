/*
 * Carries out the conversions and the arithmetic of signed integers beyond the one-limb paths in
 * the header. The plain `_long` forms try 128-bit arithmetic first; sums, differences and shorter
 * products that don't fit are then written straight into a heap result, and the rest goes to the
 * `try_` form under a default context. The binary `try_` operations work on borrowed views: the
 * view functions settle the signs and leave the magnitudes to NumericExecutor. On that path
 * `from_mag_sign` drops the sign of a zero result.
 */
#include "morvex-numeric/src/value/integer.hpp"

#include <algorithm>
#include <bit>
#include <charconv>
#include <cmath>
#include <functional>

#include "base/src/unicode.hpp"
#include "morvex-numeric/src/dispatch/executor.hpp"
#include "morvex-numeric/src/kernel/limb_ops.hpp"
#include "morvex-numeric/src/kernel/product.hpp"
#include "morvex-numeric/src/policy/limits.hpp"

namespace morvex_numeric {

using morvex_types::DiagnosticCode;

uint64_t Integer::gcd_u64(uint64_t a, uint64_t b) { return kernel::gcd_limb(a, b); }

std::string Integer::structural_text() const { return "Integer { inner: " + pair_.structural_text() + " }"; }

std::string Integer::to_decimal_string() const {
  if (!one_limb()) return (is_negative() ? "-" : "") + Natural::decimal_from_limbs(limbs());
  // Room for the sign and the 20 digits of 2^64 - 1. The minus is always written, and a number
  // that isn't negative starts one character later.
  char text[21] = {'-'};
  const auto end = std::to_chars(text + 1, text + sizeof text, pair_.low()).ptr;
  return std::string(is_negative() ? text : text + 1, end);
}

std::optional<double> Integer::try_to_f64_exact() const {
  // Up to 2^53 each integer has its own double; 2^53 + 1 has none. Larger values are refused even
  // when they happen to be representable, such as 2^54.
  if (!one_limb() || pair_.low() > uint64_t{1} << 53) return {};
  const double value = static_cast<double>(pair_.low());
  return is_negative() ? -value : value;
}

std::optional<unsigned __int128> Integer::to_u128() const {
  const Limbs limbs = this->limbs();
  // A negative number gives none, and so does a magnitude of more than 128 bits.
  if (is_negative() || limbs.size() > 2) return {};
  return limbs.size() == 2 ? static_cast<unsigned __int128>(limbs[1]) << 64 | limbs[0] : limbs[0];
}

std::optional<double> Integer::to_f64_approximate() const {
  const Limbs limbs = this->limbs();
  double magnitude = static_cast<double>(limbs.back());
  if (const uint64_t bits = this->bits(); bits > 64) {
    // The top 64 bits; whatever lies below them matters only as more than nothing.
    const size_t n = limbs.size();
    const int shift = std::countl_zero(limbs[n - 1]);
    // Shifts the highest set bit up to bit 63 and fills in from the next limb. A shift of 0 needs
    // its own case because shifting a 64-bit value right by 64 is undefined.
    uint64_t top = limbs[n - 1] << shift | (shift == 0 ? 0 : limbs[n - 2] >> (64 - shift));
    const bool more = limbs[n - 2] << shift != 0 || std::ranges::any_of(limbs.first(n - 2), std::identity());
    // A magnitude of 2^1024 or more has no finite double. Leaving here also keeps the exponent
    // below within the range of int.
    if (bits > 1024) return {};
    // Setting the lowest bit breaks false ties, so the value is rounded only once. For 2^64 + 2^11
    // + 1, `top` is 2^63 + 1024, exactly between two doubles; with the extra bit it rounds up,
    // giving 2^64 + 4096, the nearest double.
    magnitude = std::ldexp(static_cast<double>(top | (more ? 1 : 0)), static_cast<int>(bits - 64));
    // A 1024-bit magnitude just below 2^1024 can still round up to infinity.
    if (std::isinf(magnitude)) return {};
  }
  return is_negative() ? -magnitude : magnitude;
}

std::optional<Integer> Integer::parse(std::string_view text) {
  text = trim(text);
  const bool negative = text.starts_with('-');
  if (negative || text.starts_with('+')) text.remove_prefix(1);
  auto magnitude = Natural::parse(text);
  if (!magnitude) return {};
  // "-0" comes out as plain zero, because `from_mag_sign` ignores the sign of a zero magnitude.
  return from_mag_sign(std::move(*magnitude), negative);
}

namespace {

Diagnostic division_by_zero(const char* operation) {
  return Diagnostic(DiagnosticCode::NumericDivisionByZero).detail("domain", "numeric").detail("operation", operation);
}

// A view may be empty or have high zero limbs, so its length alone doesn't tell whether it is
// zero.
bool zero(IntegerView view) { return view.limbs.empty() || kernel::is_zero(view.limbs); }

Result<Integer> with_sign(Result<Natural> magnitude, bool negative) {
  return Integer::from_mag_sign(TRY(std::move(magnitude)), negative);
}

// The plain forms of operations on long numbers.
template <class Operation>
auto by_default(Operation operation) {
  // The context ends with this call, so the result of `operation` must not refer to it.
  NumericContext context = NumericContext::portable_default();
  return operation(context);
}

using Wide = unsigned __int128;

bool fit_in_cells(const Integer& a, const Integer& b) { return !a.pair().in_heap() && !b.pair().in_heap(); }

Wide wide(const Integer& value) {  // the magnitude of a number that fits in its cell
  const Limbs limbs = value.limbs();
  return limbs.size() == 2 ? static_cast<Wide>(limbs[1]) << 64 | limbs[0] : limbs[0];
}

// a + b, with b's sign given, when everything fits in cells.
std::optional<Integer> add_in_cells(const Integer& a, const Integer& b, bool b_negative) {
  if (!fit_in_cells(a, b)) return {};
  const Wide x = wide(a), y = wide(b);
  if (a.is_negative() != b_negative) {
    // The larger magnitude gives the sign: 5 + (-7) takes the second case and yields -2. `x != y`
    // keeps 5 + (-5) from becoming a negative zero. Subtraction may pass a zero b as negative,
    // which is harmless to the sign because y = 0 never exceeds x.
    return x >= y ? Integer::from_u128(x - y, a.is_negative() && x != y) : Integer::from_u128(y - x, b_negative);
  }
  Wide sum;
  // The sum needs a 129th bit; none sends the caller on to the heap form.
  if (__builtin_add_overflow(x, y, &sum)) return {};
  return Integer::from_u128(sum, b_negative && sum != 0);
}

// Sums and short products of longer numbers are written straight into the payload of the result: at ten limbs a kernel
// table, buffers and a copy would cost more than the arithmetic.

MagnitudePair add_in_heap(const Integer& a, const Integer& b, bool b_negative) {
  Limbs x = a.limbs(), y = b.limbs();
  // After the swap x is the larger magnitude, so the subtraction below can't borrow past its top
  // limb, and the result takes the sign of whichever operand became x.
  const bool same_sign = a.is_negative() == b_negative, swapped = compare_magnitudes(x, y) < 0;
  if (swapped) std::swap(x, y);
  const size_t n = x.size();
  // Adding n limbs can carry into one more, which is stored even when it is 0; `trim` has to
  // follow, since the high limbs may be zero.
  MagnitudePair sum = MagnitudePair::uninitialized(same_sign ? n + 1 : n, swapped ? b_negative : a.is_negative());
  if (same_sign)
    sum.payload()[n] = limb_ops::add(sum.payload(), x.data(), n, y.data(), y.size());
  else
    limb_ops::sub(sum.payload(), x.data(), n, y.data(), y.size());
  sum.trim();
  return sum;
}

MagnitudePair mul_in_heap(const Integer& a, const Integer& b) {
  const Limbs x = a.limbs(), y = b.limbs();
  // The product needs at most the limbs of both operands together, and sometimes fewer: 2^64 *
  // 2^64 gets four limbs but 2^128 fills only three.
  MagnitudePair product = MagnitudePair::uninitialized(x.size() + y.size(), a.is_negative() != b.is_negative());
  limb_ops::multiply_schoolbook(product.payload(), x.data(), x.size(), y.data(), y.size());
  product.trim();
  return product;
}

}  // namespace

Result<Integer> Integer::try_add_view(IntegerView a, IntegerView b, NumericContext& context) {
  TRY(check_cancelled(context.cancel));
  if (zero(b)) return with_sign(Natural::from_limb_slice_in(context, a.limbs), a.negative);
  if (zero(a)) return with_sign(Natural::from_limb_slice_in(context, b.limbs), b.negative);
  if (a.negative == b.negative) return with_sign(NumericExecutor::add_limbs(a.limbs, b.limbs, context), a.negative);
  // Opposite signs: the smaller magnitude is subtracted from the larger, whose sign wins. For 5 +
  // (-7) the swap gives 7 - 5 with a negative sign, so -2. The views are copies, so the caller's
  // operands stay as they were.
  if (kernel::cmp_slice(a.limbs, b.limbs) < 0) std::swap(a, b);
  return with_sign(NumericExecutor::sub_limbs(a.limbs, b.limbs, context), a.negative);
}

Result<Integer> Integer::try_mul_view(IntegerView a, IntegerView b, NumericContext& context) {
  return with_sign(NumericExecutor::mul_limbs(a.limbs, b.limbs, context), a.negative != b.negative);
}

Result<Integer> Integer::try_gcd_view(IntegerView a, IntegerView b, NumericContext& context) {
  return with_sign(NumericExecutor::gcd_limbs(a.limbs, b.limbs, context), false);
}

Result<std::pair<Integer, Integer>> Integer::try_div_rem_trunc_view(IntegerView a, IntegerView b,
                                                                    NumericContext& context) {
  TRY(check_cancelled(context.cancel));
  if (zero(b)) return division_by_zero("div_rem_trunc");
  auto [quotient, remainder] = TRY(NumericExecutor::div_rem_limbs(a.limbs, b.limbs, context));
  // Truncation makes the quotient negative when the signs differ and gives the remainder the sign
  // of a: -7 by 2 is -3, remainder -1.
  return std::pair(from_mag_sign(std::move(quotient), a.negative != b.negative),
                   from_mag_sign(std::move(remainder), a.negative));
}

Result<Integer> Integer::try_clone_in(NumericContext& context) const { return Integer(TRY(clone_in(pair_, context))); }

Result<Integer> Integer::try_add(const Integer& a, const Integer& b, NumericContext& context) {
  return try_add_view(a.view(), b.view(), context);
}

Result<Integer> Integer::try_sub(const Integer& a, const Integer& b, NumericContext& context) {
  // Computes a + (-b) by flipping only the sign in the view, without copying b. A zero b must not
  // be marked negative.
  return try_add_view(a.view(), {b.limbs(), !b.is_zero() && !b.is_negative()}, context);
}

Result<Integer> Integer::try_mul(const Integer& a, const Integer& b, NumericContext& context) {
  return try_mul_view(a.view(), b.view(), context);
}

Result<Integer> Integer::try_gcd(const Integer& a, const Integer& b, NumericContext& context) {
  return try_gcd_view(a.view(), b.view(), context);
}

Result<Integer> Integer::try_neg(const Integer& a, NumericContext& context) {
  TRY(check_cancelled(context.cancel));
  auto copy = a.pair_.try_clone();
  if (!copy) return gc_alloc_error(copy.error());
  // `is_positive` is false for zero, so negating zero leaves it without a sign.
  copy->set_sign(a.is_positive());
  return Integer(std::move(*copy));
}

Result<Integer> Integer::try_abs(const Integer& a, NumericContext& context) {
  TRY(check_cancelled(context.cancel));
  auto copy = a.pair_.try_clone();
  if (!copy) return gc_alloc_error(copy.error());
  copy->set_sign(false);
  return Integer(std::move(*copy));
}

Result<std::pair<Integer, Integer>> Integer::try_div_rem_trunc(const Integer& a, const Integer& b,
                                                               NumericContext& context) {
  return try_div_rem_trunc_view(a.view(), b.view(), context);
}

Result<std::pair<Integer, Integer>> Integer::try_div_rem_euclid(const Integer& a, const Integer& b,
                                                                NumericContext& context) {
  TRY(check_cancelled(context.cancel));
  // Tested here as well as in the truncating division, so that the refusal carries the name of
  // this operation.
  if (b.is_zero()) return division_by_zero("div_rem_euclid");
  auto [quotient, remainder] = TRY(try_div_rem_trunc(a, b, context));
  if (remainder.is_negative()) {
    // The truncated remainder is smaller than |b| in magnitude, so adding |b| once makes it
    // positive, and the quotient moves by one to balance. -7 by 2 turns from (-3, -1) into (-4,
    // 1); -7 by -2 turns from (3, -1) into (4, 1).
    remainder = TRY(b.is_negative() ? try_sub(remainder, b, context) : try_add(remainder, b, context));
    quotient = TRY(try_add(quotient, b.is_negative() ? 1 : -1, context));
  }
  return std::pair(std::move(quotient), std::move(remainder));
}

// Two limbs are common enough to stay away from context and heap as well.

Integer Integer::add_long(const Integer& a, const Integer& b) {
  if (auto sum = add_in_cells(a, b, b.is_negative())) return *std::move(sum);
  return Integer(add_in_heap(a, b, b.is_negative()));
}

Integer Integer::sub_long(const Integer& a, const Integer& b) {
  if (auto difference = add_in_cells(a, b, !b.is_negative())) return *std::move(difference);
  return Integer(add_in_heap(a, b, !b.is_negative()));
}

Integer Integer::mul_long(const Integer& a, const Integer& b) {
  Wide product;
  if (fit_in_cells(a, b) && !__builtin_mul_overflow(wide(a), wide(b), &product))
    return from_u128(product, product != 0 && a.is_negative() != b.is_negative());
  // Both operands must be below the threshold for the schoolbook product; one long operand is
  // enough to go through the executor instead.
  if (std::max(a.limbs().size(), b.limbs().size()) < karatsuba_threshold) return Integer(mul_in_heap(a, b));
  return value_or_exhausted(by_default([&](NumericContext& context) { return try_mul(a, b, context); }));
}

Integer Integer::gcd_long(const Integer& a, const Integer& b) {
  if (fit_in_cells(a, b)) return from_u128(kernel::gcd_two_limbs(wide(a), wide(b)));
  return value_or_exhausted(by_default([&](NumericContext& context) { return try_gcd(a, b, context); }));
}

Result<std::pair<Integer, Integer>> Integer::div_rem_trunc_long(const Integer& a, const Integer& b) {
  // A zero divisor skips the 128-bit division, which would be undefined, and gets its refusal from
  // `try_div_rem_trunc`.
  if (fit_in_cells(a, b) && !b.is_zero()) {
    // The remainder comes from the quotient by a multiplication, without a second 128-bit
    // division.
    const Wide quotient = wide(a) / wide(b), remainder = wide(a) - quotient * wide(b);
    return std::pair(from_u128(quotient, quotient != 0 && a.is_negative() != b.is_negative()),
                     from_u128(remainder, remainder != 0 && a.is_negative()));
  }
  return by_default([&](NumericContext& context) { return try_div_rem_trunc(a, b, context); });
}

Result<Integer> Integer::div_long(const Integer& a, const Integer& b) { return TRY(div_rem_trunc_long(a, b)).first; }

Result<Integer> Integer::rem_long(const Integer& a, const Integer& b) { return TRY(div_rem_trunc_long(a, b)).second; }

Result<Integer> Integer::rem_euclid(const Integer& a, const Integer& b) {
  if (b.is_zero()) return division_by_zero("div_rem_euclid");
  Integer remainder = TRY(rem(a, b));
  // The remainder has the sign of a and a magnitude below |b|, so one addition suffices: -7 by 3
  // leaves -1, which becomes 2.
  return remainder.is_negative() ? add(remainder, abs(b)) : std::move(remainder);
}

}  // namespace morvex_numeric
