/*
 * Does arithmetic, parsing and encoding for non-negative integers held as 64-bit limbs, the lowest
 * first. The try_ forms settle trivial cases here, hand the rest to NumericExecutor or a kernel,
 * and return refusals. The plain forms test their precondition where they have one, make the
 * default context and unwrap the result. Limbs computed here become a number through from_limbs or
 * from_limb_slice_in, which strip high zero limbs; comparison relies on that.
 */
#include "morvex-numeric/src/value/natural.hpp"

#include <algorithm>
#include <bit>

#include "base/src/unicode.hpp"
#include "morvex-numeric/src/dispatch/executor.hpp"
#include "morvex-numeric/src/kernel/decimal.hpp"
#include "morvex-numeric/src/kernel/limb_ops.hpp"
#include "morvex-numeric/src/kernel/precondition.hpp"
#include "morvex-numeric/src/policy/limits.hpp"

namespace morvex_numeric {

using morvex_types::DiagnosticCode;

// With no high zero limbs the longer magnitude is the larger. At equal length the limbs are read
// from the top, so the highest difference decides: [9, 1] is below [2, 3] because 1 < 3, whatever
// the low limbs say.
std::strong_ordering compare_magnitudes(Limbs a, Limbs b) {
  if (a.size() != b.size()) return a.size() <=> b.size();
  return std::lexicographical_compare_three_way(a.rbegin(), a.rend(), b.rbegin(), b.rend());
}

std::string limb_list_text(Limbs limbs) {
  std::string text = "[";
  // The separator is empty before the first limb only; no limbs at all give "[]".
  for (const char* separator = ""; uint64_t limb : limbs) {
    text += separator + std::to_string(limb);
    separator = ", ";
  }
  return text + "]";
}

uint64_t Natural::bits() const { return bit_length(limbs()); }

std::string Natural::structural_text() const { return "Natural { limbs: " + limb_list_text(limbs()) + " }"; }

void Natural::wire_encode_limbs(Limbs limbs, std::vector<uint8_t>& out) {
  const auto append = [&out](uint64_t value, int bytes) {
    // The lowest byte goes first on any machine: 258 in 4 bytes becomes 2, 1, 0, 0.
    for (int i = 0; i < bytes; ++i) out.push_back(static_cast<uint8_t>(value >> 8 * i));
  };
  // True for an empty span too, so zero has one encoding of 12 bytes whether it comes as no limbs
  // or as zero limbs. Other magnitudes are written as given, so callers strip high zero limbs if
  // they want one encoding per value.
  const bool zero = std::ranges::all_of(limbs, [](uint64_t limb) { return limb == 0; });
  append(zero ? 1 : limbs.size(), 4);
  if (zero)
    append(0, 8);
  else
    for (uint64_t limb : limbs) append(limb, 8);
}

std::string Natural::decimal_from_limbs(Limbs limbs) { return kernel::to_decimal(limbs); }

// The digit count picks the way: up to 19 digits fit into one limb, up to 38 into two because
// 10^38 < 2^128, and longer texts go to the kernel. Leading zeros count as digits, which changes
// the way taken but not the value.
std::optional<Natural> Natural::parse(std::string_view digits) {
  if (digits.empty() || !std::ranges::all_of(digits, is_digit)) return {};
  if (digits.size() > 38) return value_or_exhausted(from_limbs(kernel::from_decimal(digits)));
  const auto read = [](std::string_view part) {  // at most 19 digits, which fit into a limb
    uint64_t value = 0;
    for (char digit : part) value = 10 * value + static_cast<uint64_t>(digit - '0');
    return value;
  };
  if (digits.size() <= 19) return Natural(read(digits));
  // The last 19 digits form the low part and the 1 to 19 before them the high part, which is
  // scaled by 10^19. For 18446744073709551616 the parts are 1 and 8446744073709551616; their sum
  // is 2^64, stored as low limb 0 and high limb 1.
  const size_t high_digits = digits.size() - 19;
  const auto value = static_cast<unsigned __int128>(read(digits.substr(0, high_digits))) * 10'000'000'000'000'000'000u +
                     read(digits.substr(high_digits));
  return Natural(MagnitudePair(static_cast<uint64_t>(value), static_cast<uint64_t>(value >> 64), false));
}

Result<MagnitudePair> clone_in(const MagnitudePair& pair, NumericContext& context) {
  TRY(check_cancelled(context.cancel));
  // A pair held inline has no payload, so its copy needs nothing from the context's heap.
  if (!pair.in_heap()) return pair.clone();
  auto copy = MagnitudePair::copy_in(*context.heap, pair.as_limbs(), pair.words()[1], pair.sign());
  if (!copy) return gc_alloc_error(copy.error());
  return *std::move(copy);
}

Result<Natural> Natural::try_add_u64(const Natural& a, uint64_t v, NumericContext& context) {
  // Both shortcuts bypass the executor, so each must test for cancellation itself; here clone_in
  // does it.
  if (v == 0) return Natural(TRY(clone_in(a.pair_, context)));
  TRY(check_cancelled(context.cancel));
  if (a.is_zero()) {
    // The result is a single limb, but it is still put to the budget.
    TRY(request_limbs(1, context.max_limbs));
    return Natural(v);
  }
  return NumericExecutor::add_limbs(a.limbs(), Limbs(&v, 1), context);
}

Result<Natural> Natural::try_mul_u64(const Natural& a, uint64_t v, NumericContext& context) {
  if (v == 1) return Natural(TRY(clone_in(a.pair_, context)));
  return NumericExecutor::mul_limb(a.limbs(), v, context);
}

Result<Natural> Natural::try_sqr(const Natural& a, NumericContext& context) {
  return NumericExecutor::sqr_limbs(a.limbs(), context);
}

Result<std::pair<Natural, Natural>> Natural::try_div_rem(const Natural& a, const Natural& b, NumericContext& context) {
  return NumericExecutor::div_rem_limbs(a.limbs(), b.limbs(), context);
}

// Every budget request is made before kernel::mod_pow runs, since the kernel gets no context and
// can't refuse halfway.
Result<Natural> Natural::try_mod_pow_limbs(Limbs base, Limbs exponent, Limbs modulus, NumericContext& context) {
  TRY(check_cancelled(context.cancel));
  if (modulus.empty() || kernel::is_zero(modulus)) {
    return Diagnostic(DiagnosticCode::ModulusInvalid)
        .detail("domain", "numeric")
        .detail("operation", "natural_mod_pow")
        .detail("reason", "modulus_zero");
  }
  // The length without high zero limbs, so padding in the modulus costs no budget.
  const size_t n = kernel::normalized_length(modulus);
  TRY(request_limbs(n, context.max_limbs));
  // Modulo 1 the result is 0, and an exponent of zero otherwise gives 1, so no squaring needs to
  // be charged.
  const bool constant = (n == 1 && modulus[0] == 1) || exponent.empty() || kernel::is_zero(exponent);
  // An odd modulus of two or more limbs skips this charge. An even one of 3 limbs asks for 3, then
  // 6, then 17.
  if (!constant && (n == 1 || modulus[0] % 2 == 0)) {  // charged for a square of the modulus's length and its division
    TRY(request_limbs(2 * n, context.max_limbs));
    if (n > 1) TRY(request_limbs(5 * n + 2, context.max_limbs));
  }
  return from_limb_slice_in(context, kernel::mod_pow(base, exponent, modulus));
}

Natural Natural::add_u64(const Natural& a, uint64_t v) {
  NumericContext context = NumericContext::portable_default();
  return value_or_exhausted(try_add_u64(a, v, context));
}

Natural Natural::mul_u64(const Natural& a, uint64_t v) {
  NumericContext context = NumericContext::portable_default();
  return value_or_exhausted(try_mul_u64(a, v, context));
}

Natural Natural::mul(const Natural& a, const Natural& b) {
  NumericContext context = NumericContext::portable_default();
  return value_or_exhausted(NumericExecutor::mul_natural(a, b, context));
}

Natural Natural::sub(const Natural& a, const Natural& b) {
  // A Natural has no sign to hold a negative difference.
  require(compare_magnitudes(a.limbs(), b.limbs()) >= 0, "natural sub precondition or unbounded default");
  NumericContext context = NumericContext::portable_default();
  return value_or_exhausted(NumericExecutor::sub_limbs(a.limbs(), b.limbs(), context));
}

std::pair<Natural, Natural> Natural::div_rem(const Natural& a, const Natural& b) {
  require(!b.is_zero(), "div_rem divisor non-zero and unbounded default");
  NumericContext context = NumericContext::portable_default();
  return value_or_exhausted(try_div_rem(a, b, context));
}

Natural Natural::mod_pow(const Natural& base, const Natural& exponent, const Natural& modulus) {
  require(!modulus.is_zero(), "mod_pow modulus non-zero and unbounded default");
  NumericContext context = NumericContext::portable_default();
  return value_or_exhausted(try_mod_pow_limbs(base.limbs(), exponent.limbs(), modulus.limbs(), context));
}

void Natural::div2() {
  // This is a view of the number's own limbs, so the shifted ones go to a separate vector and
  // replace the number only at the end. The lowest bit is lost, 7 becoming 3, and a top limb that
  // turns zero is stripped: [0, 1] becomes [2^63].
  const Limbs limbs = this->limbs();
  kernel::LimbVector half(limbs.size());
  limb_ops::shift_right(half.data(), limbs.data(), limbs.size(), 1);
  *this = value_or_exhausted(from_limbs(std::move(half)));
}

}  // namespace morvex_numeric
