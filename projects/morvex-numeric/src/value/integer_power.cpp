/*
 * Computes powers, modular powers and integer roots on top of the limb kernels. The plain powers
 * and `mod_pow` build a default context and pass through the `try_` forms, which test cancellation
 * before anything else. Special cases and limits are settled before the kernels run, and their
 * order decides which answer an input gets when several apply.
 */
#include "morvex-numeric/src/dispatch/executor.hpp"
#include "morvex-numeric/src/kernel/power.hpp"
#include "morvex-numeric/src/policy/limits.hpp"
#include "morvex-numeric/src/value/integer.hpp"

namespace morvex_numeric {

using morvex_types::DiagnosticCode;

namespace {

Diagnostic failure(DiagnosticCode code, const char* operation) {
  return Diagnostic(code).detail("domain", "numeric").detail("operation", operation);
}

}  // namespace

Result<std::optional<Integer>> Integer::try_pow_u32(const Integer& base, uint32_t exponent, NumericContext& context) {
  TRY(check_cancelled(context.cancel));
  if (exponent > max_exponent) return std::nullopt;
  if (exponent == 0) return Integer(1);
  // Zero has to leave before the size estimate: its bit length is 0, and `bits() - 1` would wrap
  // around.
  if (base.is_zero()) return Integer();
  if (exponent == 1) return TRY(base.try_clone_in(context));
  // A base of b bits is at least 2^(b-1), so the power has at least (b-1) * exponent + 1 bits. For
  // 5^3 that is 2 * 3 + 1 = 7, the length of 125. The room is checked before the power is
  // computed.
  const uint64_t least_bits = (base.bits() - 1) * exponent + 1;  // of the result
  TRY(NumericExecutor::check_room((least_bits + 63) / 64, context));
  auto magnitude = TRY(Natural::from_limb_slice_in(context, kernel::pow(base.limbs(), exponent)));
  return from_mag_sign(std::move(magnitude), base.is_negative() && exponent % 2 == 1);
}

std::optional<Integer> Integer::pow_u32(const Integer& base, uint32_t exponent) {
  NumericContext context = NumericContext::portable_default();
  return value_or_exhausted(try_pow_u32(base, exponent, context));
}

std::optional<Integer> Integer::pow(const Integer& base, const Integer& exponent) {
  if (exponent.is_zero()) return 1;
  if (exponent.is_negative()) return {};
  // Answered before the limit, so 0 to the power 20000 is 0 here and not none.
  if (base.is_zero()) return 0;
  if (exponent > max_exponent) return {};
  // The exponent is now between 1 and `max_exponent`, so `to_u64` has a value and the cast loses
  // nothing.
  return pow_u32(base, static_cast<uint32_t>(*exponent.to_u64()));
}

Result<Integer> Integer::try_mod_pow(const Integer& base, const Integer& exponent, const Integer& modulus,
                                     NumericContext& context) {
  TRY(check_cancelled(context.cancel));
  if (!modulus.is_positive()) {
    return failure(DiagnosticCode::ModulusInvalid, "mod_pow").detail("reason", "modulus_not_positive");
  }
  if (exponent.is_negative()) {
    return failure(DiagnosticCode::UnsupportedOperation, "mod_pow")
        .detail("reason", "negative_exponent_requires_modular_inverse");
  }
  // The Euclidean remainder brings a negative base into [0, modulus), as the limb routine receives
  // no sign: -3 modulo 5 becomes 2.
  const Integer residue = TRY(try_div_rem_euclid(base, modulus, context)).second;
  return Integer(TRY(Natural::try_mod_pow_limbs(residue.limbs(), exponent.limbs(), modulus.limbs(), context)));
}

Result<Integer> Integer::mod_pow(const Integer& base, const Integer& exponent, const Integer& modulus) {
  NumericContext context = NumericContext::portable_default();
  return try_mod_pow(base, exponent, modulus, context);
}

Result<Integer> Integer::int_sqrt(const Integer& n) {
  if (n.is_negative()) return failure(DiagnosticCode::DomainError, "int_sqrt").detail("reason", "negative");
  return Integer(TRY(Natural::from_limbs(kernel::nth_root(n.limbs(), 2))));
}

Result<std::pair<Integer, bool>> Integer::int_nth_root(const Integer& value, uint32_t index) {
  if (index == 0) return failure(DiagnosticCode::DomainError, "int_nth_root").detail("reason", "zero_index");
  if (value.is_negative()) return failure(DiagnosticCode::DomainError, "int_nth_root").detail("reason", "negative");
  // These values are their own roots. Testing them before the index limit lets 0 and 1 succeed
  // with any index but zero.
  if (index == 1 || value.is_zero() || value.is_one()) {
    NumericContext context = NumericContext::portable_default();
    return std::pair(TRY(value.try_clone_in(context)), true);
  }
  if (index > max_exponent) return failure(DiagnosticCode::ExponentOutOfRange, "int_nth_root");
  kernel::LimbVector root = kernel::nth_root(value.limbs(), index);
  // Raising the root back up shows whether anything was rounded off: the cube root of 10 is 2, and
  // 8 differs from 10. This has to happen before `root` is moved from.
  const bool exact = kernel::cmp_slice(kernel::pow(root, index), value.limbs()) == 0;
  return std::pair(Integer(TRY(Natural::from_limbs(std::move(root)))), exact);
}

}  // namespace morvex_numeric
