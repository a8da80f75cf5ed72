/*
 * Does arithmetic on natural numbers given as limbs. Operands are first brought to canonical form,
 * because the tests for zero and for short operands go by length. Short cases are mostly computed
 * here in 128-bit integers, while longer sums, differences, products and quotients go to the
 * kernels of the context. `compute` runs those with a single result, and division handles its own
 * two buffers.
 */
#include "morvex-numeric/src/dispatch/executor.hpp"

#include <algorithm>

#include "morvex-numeric/src/policy/limits.hpp"

namespace morvex_numeric {

using morvex_types::DiagnosticCode;

namespace {

using DoubleLimb = unsigned __int128;

// Below this length `check_room` doesn't ask the heap at all.
constexpr std::size_t long_work = 32'768;  // limbs of a result

// Holds only for canonical limbs, where zero is exactly one zero limb.
bool is_zero(Limbs x) { return x.size() == 1 && x[0] == 0; }
// For one or two limbs only; higher ones would be dropped silently.
DoubleLimb value(Limbs x) { return x.size() == 2 ? static_cast<DoubleLimb>(x[1]) << 64 | x[0] : x[0]; }
Natural natural(DoubleLimb value) {
  return Natural(MagnitudePair(static_cast<Limb>(value), static_cast<Limb>(value >> 64), false));
}

// An empty span becomes one zero limb, so that the code after it may read `x[0]`. The limb is
// static because the returned span points to it.
Limbs canonical(Limbs x) {
  static constexpr Limb zero[] = {0};
  return x.empty() ? Limbs(zero) : LimbBuffer::as_canonical(x);
}

// Runs a kernel into the context's buffer, or into a fresh one when the policy asks for that.
template <class Kernel>
Result<Natural> compute(NumericContext& context, Kernel kernel) {
  TRY(check_cancelled(context.cancel));
  if (context.policy.reuse_output_buffers) {
    TRY(kernel(context.output_buffer()));
    return Natural::publish_from_out_buf(context);
  }
  LimbBuffer out;
  TRY(kernel(out));
  return Natural::from_limb_slice_in(context, out.limbs());
}

ProductAlgorithm choose_product(std::size_t longer_limbs, const NumericPolicy& policy) {
  // The qualifier reaches the three-argument function; without it the lookup would stop at this
  // one.
  return morvex_numeric::choose_product(longer_limbs, policy.allow_karatsuba, policy.allow_toom3);
}

}  // namespace

Result<void> NumericExecutor::check_room(std::size_t limbs, NumericContext& context) {
  if (limbs < long_work) return {};
  if (const auto room = context.heap->check_room(limbs); !room) return gc_alloc_error(room.error());
  return {};
}

Result<Natural> NumericExecutor::mul_limbs(Limbs a, Limbs b, NumericContext& context) {
  TRY(check_cancelled(context.cancel));
  a = canonical(a), b = canonical(b);
  if (is_zero(a) || is_zero(b)) return Natural();
  if (a.size() <= 2 && b.size() <= 2) {
    // Asked for by the operands' lengths: two limbs times two limbs requests four, even when the
    // product needs only three.
    TRY(request_limbs(a.size() + b.size(), context.max_limbs));
    if (a.size() == 1 && b.size() == 1) return natural(static_cast<DoubleLimb>(a[0]) * b[0]);
    // The two-limb operand goes first, so the operands trade places when `a` is the short one.
    const kernel::ShortProduct product = a.size() == 1   ? kernel::mul_2x1(b[0], b[1], a[0])
                                         : b.size() == 1 ? kernel::mul_2x1(a[0], a[1], b[0])
                                                         : kernel::mul_2(a[0], a[1], b[0], b[1]);
    return Natural::from_limb_slice_in(context, Limbs(product.limbs, product.length));
  }
  // A product has a + b limbs or one fewer. The smaller count is tested, so a result that would
  // just fit isn't refused.
  TRY(check_room(a.size() + b.size() - 1, context));
  return compute(context, [&](LimbBuffer& out) {
    const ProductAlgorithm algorithm = choose_product(std::max(a.size(), b.size()), context.policy);
    return context.kernels->mul_into(a, b, algorithm, out, context.scratch(), context.max_limbs);
  });
}

Result<Natural> NumericExecutor::sqr_limbs(Limbs a, NumericContext& context) {
  a = canonical(a);
  // `mul_limbs` also takes care of zero, so the squaring kernel sees at least three limbs.
  if (a.size() <= 2) return mul_limbs(a, a, context);
  TRY(check_cancelled(context.cancel));
  TRY(check_room(2 * a.size() - 1, context));
  return compute(context, [&](LimbBuffer& out) {
    return context.kernels->sqr_into(a, choose_product(a.size(), context.policy), out, context.scratch(),
                                     context.max_limbs);
  });
}

Result<Natural> NumericExecutor::mul_limb(Limbs a, Limb factor, NumericContext& context) {
  a = canonical(a);
  // The kernel gets at least three limbs and a nonzero factor. Cancellation is tested in whichever
  // function is called next.
  if (a.size() <= 2 || factor == 0) return mul_limbs(a, Limbs(&factor, 1), context);
  return compute(context, [&](LimbBuffer& out) {
    return context.kernels->mul_1_into(a, factor, out, context.scratch(), context.max_limbs);
  });
}

Result<Natural> NumericExecutor::add_limbs(Limbs a, Limbs b, NumericContext& context) {
  TRY(check_cancelled(context.cancel));
  a = canonical(a), b = canonical(b);
  if (is_zero(a)) return Natural::from_limb_slice_in(context, b);
  if (is_zero(b)) return Natural::from_limb_slice_in(context, a);
  if (a.size() <= 2 && b.size() <= 2) {
    // Two single limbs can carry into a second limb; with a two-limb operand the sum can reach a
    // third.
    TRY(request_limbs(a.size() + b.size() == 2 ? 2 : 3, context.max_limbs));
    DoubleLimb sum;
    // A carry out of 128 bits becomes the third limb: 2^128 - 1 plus 1 gives the limbs 0, 0, 1.
    const bool carry = __builtin_add_overflow(value(a), value(b), &sum);
    if (!carry) return natural(sum);
    const Limb limbs[] = {static_cast<Limb>(sum), static_cast<Limb>(sum >> 64), 1};
    return Natural::from_limb_slice_in(context, limbs);
  }
  return compute(context, [&](LimbBuffer& out) {
    return context.kernels->add_into(a, b, out, context.scratch(), context.max_limbs);
  });
}

Result<Natural> NumericExecutor::sub_limbs(Limbs a, Limbs b, NumericContext& context) {
  TRY(check_cancelled(context.cancel));
  a = canonical(a), b = canonical(b);
  if (kernel::cmp_slice(a, b) < 0) {
    return Diagnostic(DiagnosticCode::DomainError)
        .detail("domain", "numeric")
        .detail("operation", "natural_sub")
        .detail("reason", "underflow");
  }
  if (is_zero(b)) return Natural::from_limb_slice_in(context, a);
  // `b` is not larger than `a` here, so it also has at most two limbs.
  if (a.size() <= 2) {
    TRY(request_limbs(a.size(), context.max_limbs));
    return natural(value(a) - value(b));
  }
  return compute(context, [&](LimbBuffer& out) {
    return context.kernels->sub_into(a, b, out, context.scratch(), context.max_limbs);
  });
}

Result<std::pair<Natural, Natural>> NumericExecutor::div_rem_limbs(Limbs a, Limbs b, NumericContext& context) {
  TRY(check_cancelled(context.cancel));
  a = canonical(a), b = canonical(b);
  // Tested before the zero dividend, so 0 / 0 is refused too.
  if (is_zero(b)) {
    return Diagnostic(DiagnosticCode::DivideByZero).detail("domain", "numeric").detail("operation", "natural_div_rem");
  }
  if (is_zero(a)) return std::pair<Natural, Natural>();
  if (a.size() <= 2 && b.size() <= 2) {
    TRY(request_limbs(std::max(a.size(), b.size()), context.max_limbs));
    return std::pair(natural(value(a) / value(b)), natural(value(a) % value(b)));
  }
  // The quotient has a - b limbs or one more, and again the smaller count is tested. The condition
  // keeps the unsigned difference from wrapping.
  if (a.size() > b.size()) TRY(check_room(a.size() - b.size(), context));

  LimbBuffer fresh_quotient, fresh_remainder;
  // Both results are written by one kernel call, so the remainder needs a buffer of its own next
  // to the output buffer.
  const bool reuse = context.policy.reuse_output_buffers;
  LimbBuffer& quotient = reuse ? context.output_buffer() : fresh_quotient;
  LimbBuffer& remainder = reuse ? context.remainder_buffer() : fresh_remainder;
  const DivisionAlgorithm algorithm = choose_division(a.size(), b.size(), context.policy.allow_burnikel_ziegler);
  TRY(context.kernels->div_rem_into(a, b, algorithm, quotient, remainder, context.scratch(), context.max_limbs));
  // Failures are held back until both buffers are reset; a TRY here would return early and leave
  // old limbs in the context's buffers.
  auto natural_quotient = Natural::from_limb_slice_in(context, quotient.limbs());
  auto natural_remainder = Natural::from_limb_slice_in(context, remainder.limbs());
  quotient.reset_to_zero();
  remainder.reset_to_zero();
  return std::pair(TRY(std::move(natural_quotient)), TRY(std::move(natural_remainder)));
}

Result<Natural> NumericExecutor::gcd_limbs(Limbs a, Limbs b, NumericContext& context) {
  TRY(check_cancelled(context.cancel));
  a = canonical(a), b = canonical(b);
  if (is_zero(a) && is_zero(b)) return Natural();
  // The gcd of two nonzero numbers divides the smaller one, so it is never longer than the shorter
  // operand.
  const std::size_t shorter = is_zero(a) || is_zero(b) ? 0 : std::min(a.size(), b.size());
  TRY(request_limbs(std::max<std::size_t>(shorter, 1), context.max_limbs));
  return Natural::from_limb_slice_in(context, kernel::gcd_limbs_raw(a, b));
}

}  // namespace morvex_numeric
