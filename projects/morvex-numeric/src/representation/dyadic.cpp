/*
 * Converts between doubles and exact values m · 2^e, and brings m to its odd form. Arbitrary parts
 * are normalized and then validated, whereas a double is taken apart straight into normal form. On
 * the way back, rounding is done only for significands longer than 53 bits; shorter ones go to the
 * exact encoder, which gives none instead of rounding.
 */
#include "morvex-numeric/src/representation/dyadic.hpp"

#include <bit>

#include "morvex-numeric/src/kernel/power.hpp"

namespace morvex_numeric {

using morvex_types::DiagnosticCode;

namespace {

constexpr int mantissa_bits = 53;
constexpr uint64_t hidden_bit = uint64_t{1} << (mantissa_bits - 1);
// With the mantissa read as an integer, the smallest positive double is 1 · 2^-1074 and the
// largest is (2^53 - 1) · 2^971.
constexpr int64_t lowest_exponent = -1074, highest_exponent = 971;  // of a whole mantissa

Diagnostic forbidden(const char* operation) {
  return Diagnostic(DiagnosticCode::NumericConversionForbidden)
      .detail("domain", "numeric")
      .detail("operation", operation);
}

// The fields are joined without masking, so the fraction must be below 2^52, with the hidden bit
// already removed.
double assemble(bool negative, uint64_t biased_exponent, uint64_t fraction) {
  return std::bit_cast<double>(static_cast<uint64_t>(negative) << 63 | biased_exponent << 52 | fraction);
}

// The scan has no end test, so some limb must be nonzero; callers rule out zero first. Limbs {0,
// 8} give 64 + 3 = 67.
uint64_t trailing_zeros(Limbs limbs) {
  size_t low = 0;
  while (limbs[low] == 0) ++low;
  return 64 * low + static_cast<uint64_t>(std::countr_zero(limbs[low]));
}

// The 64 bits from bit `shift` on.
uint64_t bits_from(Limbs limbs, uint64_t shift) {
  const size_t low = shift / 64;
  const uint64_t offset = shift % 64;
  if (low >= limbs.size()) return 0;
  uint64_t bits = limbs[low] >> offset;
  // An offset of 0 is left out because shifting a 64-bit limb by 64 is undefined. Bits above the
  // top limb read as 0.
  if (offset != 0 && low + 1 < limbs.size()) bits |= limbs[low + 1] << (64 - offset);
  return bits;
}

}  // namespace

Sign sign_class(const MagnitudePair& significand) {
  if (significand.sign()) return Sign::Negative;
  return significand.is_zero() ? Sign::Zero : Sign::Positive;
}

Result<Dyadic> Dyadic::try_new(Sign sign, Natural magnitude, int64_t exponent) {
  MagnitudePair significand = std::move(magnitude).pair();
  significand.set_sign(sign == Sign::Negative);
  Dyadic result(std::move(significand), exponent);
  TRY(result.normalize());
  TRY(result.validate());
  return result;
}

Result<void> Dyadic::normalize() {
  if (significand_.is_zero()) {
    exponent_ = 0;
    return {};
  }
  const uint64_t zeros = trailing_zeros(significand_.as_limbs());
  if (zeros == 0) return {};
  int64_t exponent;
  // The exponent grows by the zeros removed: 12 · 2^0 becomes 3 · 2^2. The sum stays in a local
  // until the new significand exists, so a failure leaves the value as it was.
  if (__builtin_add_overflow(exponent_, static_cast<int64_t>(zeros), &exponent)) {
    return Diagnostic(DiagnosticCode::ExponentOutOfRange).detail("domain", "numeric").detail("operation", "normalize");
  }
  const bool negative = significand_.sign();
  // A single nonzero limb has at most 63 trailing zeros, so this shift is defined.
  if (significand_.one_limb()) {
    significand_ = MagnitudePair(significand_.low() >> zeros, negative);
  } else {
    // The new cell is built from the magnitude alone, so the sign saved above has to be put back.
    significand_ = TRY(Natural::from_limbs(kernel::shift_right(significand_.as_limbs(), zeros))).pair();
    significand_.set_sign(negative);
  }
  exponent_ = exponent;
  return {};
}

Result<void> Dyadic::validate() const {
  if (significand_.is_zero()) return exponent_ == 0 ? Result<void>() : forbidden("zero_shape");
  return (significand_.as_limbs()[0] & 1) != 0 ? Result<void>() : forbidden("not_normalized");
}

Result<Dyadic> Dyadic::from_f64(double value) {
  const auto bits = std::bit_cast<uint64_t>(value);
  const bool negative = bits >> 63 != 0;
  const auto biased = static_cast<int64_t>(bits >> 52 & 0x7ff);
  const uint64_t fraction = bits & (hidden_bit - 1);
  if (biased == 0x7ff) return forbidden("non_finite_f64");
  // A biased exponent of 0 marks zeros and subnormals, which have no hidden bit.
  const uint64_t magnitude = biased == 0 ? fraction : fraction | hidden_bit;
  if (magnitude == 0) return Dyadic(MagnitudePair(0, negative), 0);
  const int zeros = std::countr_zero(magnitude);
  // For 1.0 the magnitude is 2^52 and the biased exponent 1023: 52 zeros are shifted out and 1023
  // - 1074 - 1 + 52 = 0, giving 1 · 2^0.
  return Dyadic(MagnitudePair(magnitude >> zeros, negative),
                (biased == 0 ? lowest_exponent : biased + lowest_exponent - 1) + zeros);
}

std::optional<double> ieee::encode_finite(Sign sign, Limbs magnitude, int64_t exponent) {
  const bool negative = sign == Sign::Negative;
  while (!magnitude.empty() && magnitude.back() == 0) magnitude = magnitude.first(magnitude.size() - 1);
  if (magnitude.empty()) return negative ? -0.0 : 0.0;
  const uint64_t zeros = trailing_zeros(magnitude), bits = bit_length(magnitude) - zeros;
  // Only the span from the highest to the lowest set bit counts, so 2^200 needs one bit, but 2^53
  // + 1 needs 54 and has no exact double.
  if (bits > mantissa_bits) return {};
  const uint64_t odd = bits_from(magnitude, zeros);  // magnitude = odd · 2^zeros
  if (__builtin_add_overflow(exponent, static_cast<int64_t>(zeros), &exponent)) return {};
  // An odd number times a power below 2^-1074 has no double. This bound also keeps the subtraction
  // below from overflowing.
  if (exponent < lowest_exponent || exponent > highest_exponent + mantissa_bits) return {};
  // For 3 · 2^0, bits is 2 and whole is -51, which gives the biased exponent 1024.
  const int64_t whole = exponent - static_cast<int64_t>(mantissa_bits - bits);  // its exponent as 53 bits
  if (whole > highest_exponent) return {};
  if (whole >= lowest_exponent) {
    return assemble(negative, static_cast<uint64_t>(whole - lowest_exponent + 1),
                    (odd << (mantissa_bits - bits)) & (hidden_bit - 1));
  }
  // Subnormal: the shift is smaller than 53 - bits here, so the fraction stays below 2^52. 1 ·
  // 2^-1073 gives the fraction 2.
  return assemble(negative, 0, odd << (exponent - lowest_exponent));
}

std::optional<double> Dyadic::to_f64_exact() const {
  return ieee::encode_finite(sign_class(significand_), significand_.as_limbs(), exponent_);
}

std::optional<double> Dyadic::to_f64_round_nearest_even() const {
  const Limbs limbs = significand_.as_limbs();
  if (significand_.is_zero()) return to_f64_exact();
  const uint64_t bits = bit_length(limbs);
  if (bits <= mantissa_bits) return to_f64_exact();
  uint64_t dropped = bits - mantissa_bits;
  uint64_t mantissa = bits_from(limbs, dropped);
  const bool guard = (bits_from(limbs, dropped - 1) & 1) != 0;
  const bool sticky = trailing_zeros(limbs) < dropped - 1;
  // Rounds up above one half, or at exactly one half when the mantissa is odd. 2^53 + 1 is a tie
  // with an even mantissa and falls to 2^53; 2^53 + 3 is a tie with an odd one and rises to 2^53 +
  // 4. A carry to 2^53 is one bit too long, so it becomes 2^52 with one more bit dropped.
  if (guard && (sticky || (mantissa & 1) != 0) && ++mantissa == hidden_bit << 1) {
    mantissa = hidden_bit;
    ++dropped;
  }
  int64_t exponent;
  if (__builtin_add_overflow(exponent_, static_cast<int64_t>(dropped), &exponent)) return {};
  if (exponent < lowest_exponent || exponent > highest_exponent) return {};
  return assemble(significand_.sign(), static_cast<uint64_t>(exponent - lowest_exponent + 1),
                  mantissa & (hidden_bit - 1));
}

}  // namespace morvex_numeric
