/*
 * Does arithmetic on slices of limbs and gathers the operations in one kernel table at the end. An
 * operation takes the normalized lengths of its operands, asks the budget for limbs, lets limb_ops
 * write into the output buffer and trims that to canonical form. A refused request goes back to
 * the caller through TRY. In all operations but the division this happens before an output is
 * touched; a division can be refused with part of its quotient already written.
 */
#include "morvex-numeric/src/kernel/portable.hpp"

#include <algorithm>

#include "base/src/try.hpp"
#include "morvex-numeric/src/kernel/division.hpp"
#include "morvex-numeric/src/kernel/limb_ops.hpp"
#include "morvex-numeric/src/kernel/product.hpp"

namespace morvex_numeric::portable {

using kernel::cmp_slice;
using kernel::is_zero;
using kernel::normalized_length;
using morvex_types::Diagnostic;
using morvex_types::DiagnosticCode;
using morvex_types::Result;

namespace {

Diagnostic domain_error(const char* operation) {
  return Diagnostic(DiagnosticCode::DomainError).detail("domain", "numeric").detail("operation", operation);
}

Result<void> zero_into(LimbBuffer& out, LimbBudget budget) {
  // Zero is charged as one limb.
  TRY(request_limbs(1, budget));
  out.reset_to_zero();
  return {};
}

// What a product of this length is charged for beside its own limbs.
std::uint64_t charged_workspace(std::size_t longer, ProductAlgorithm algorithm) {
  if (algorithm == ProductAlgorithm::Schoolbook) return 0;
  if (algorithm == ProductAlgorithm::Karatsuba || longer < toom3_threshold)
    return kernel::karatsuba_scratch_limbs(longer);
  // A third of the length, rounded up, and 2 more: 300 limbs give a part of 102, so 29 * 102 =
  // 2958 limbs are added.
  const std::uint64_t part = (longer + 2) / 3 + 2;
  return kernel::karatsuba_scratch_limbs(part) + 29 * part;
}

// The same for a division of n by m >= 2 limbs: both operands shifted, quotient and remainder.
std::uint64_t division_charge(std::size_t n, std::size_t m) { return 3 * m + 2 * (n > m ? n - m + 1 : 1); }

// Length of the n limbs at `a` after a shift to the right; 0 for zero.
std::size_t shifted_length(const Limb* a, std::size_t n, unsigned shift) {
  n = limb_ops::significant(a, n);
  // A shift below 64 bits shortens the number by one limb at most. With a top limb of 9 and a
  // shift of 4, 9 >> 4 is 0 and the length is n - 1.
  return n > 0 && a[n - 1] >> shift == 0 ? n - 1 : n;
}

}  // namespace

Result<void> add_into(Limbs lhs, Limbs rhs, LimbBuffer& out, ScratchWorkspace&, LimbBudget budget) {
  std::size_t n = normalized_length(lhs), m = normalized_length(rhs);
  // With the longer operand first, the carry can run through its upper limbs and end in sum[n],
  // which the trimming drops if it is 0.
  if (n < m) std::swap(lhs, rhs), std::swap(n, m);
  TRY(request_limbs(n + 1, budget));
  std::span<Limb> sum = out.overwrite(n + 1);
  sum[n] = limb_ops::add(sum.data(), lhs.data(), n, rhs.data(), m);
  out.trim_canonical();
  return {};
}

Result<void> sub_into(Limbs lhs, Limbs rhs, LimbBuffer& out, ScratchWorkspace&, LimbBudget budget) {
  // Limbs have no sign, so a smaller lhs is refused. After this test the last borrow is 0, and the
  // result of limb_ops::sub can be ignored.
  if (cmp_slice(lhs, rhs) < 0) return domain_error("sub_underflow");
  const std::size_t n = normalized_length(lhs);
  TRY(request_limbs(n, budget));
  limb_ops::sub(out.overwrite(n).data(), lhs.data(), n, rhs.data(), normalized_length(rhs));
  out.trim_canonical();
  return {};
}

Result<void> mul_1_into(Limbs x, Limb scalar, LimbBuffer& out, ScratchWorkspace&, LimbBudget budget) {
  if (scalar == 0 || is_zero(x)) return zero_into(out, budget);
  const std::size_t n = normalized_length(x);
  TRY(request_limbs(n + 1, budget));
  std::span<Limb> product = out.overwrite(n + 1);
  product[n] = limb_ops::mul_limb(product.data(), x.data(), n, scalar);
  out.trim_canonical();
  return {};
}

Result<void> mul_into(Limbs lhs, Limbs rhs, ProductAlgorithm algorithm, LimbBuffer& out, ScratchWorkspace& scratch,
                      LimbBudget budget) {
  // With None the result is zero whatever the operands are.
  if (algorithm == ProductAlgorithm::None || is_zero(lhs) || is_zero(rhs)) return zero_into(out, budget);
  const std::size_t n = normalized_length(lhs), m = normalized_length(rhs);
  TRY(request_limbs(n + m, budget));
  // The charge follows the longer operand, the scratch taken below the shorter one.
  TRY(request_limbs(charged_workspace(std::max(n, m), algorithm), budget));
  limb_ops::multiply(out.overwrite(n + m).data(), lhs.data(), n, rhs.data(), m,
                     scratch.take(limb_ops::product_scratch(std::min(n, m), algorithm)), algorithm);
  out.trim_canonical();
  return {};
}

Result<void> sqr_into(Limbs x, ProductAlgorithm algorithm, LimbBuffer& out, ScratchWorkspace& scratch,
                      LimbBudget budget) {
  if (algorithm == ProductAlgorithm::None || is_zero(x)) return zero_into(out, budget);
  const std::size_t n = normalized_length(x);
  TRY(request_limbs(2 * n, budget));
  TRY(request_limbs(charged_workspace(n, algorithm), budget));
  limb_ops::square(out.overwrite(2 * n).data(), x.data(), n, scratch.take(limb_ops::product_scratch(n, algorithm)),
                   algorithm);
  out.trim_canonical();
  return {};
}

// There are four ways: a dividend below the divisor is itself the remainder, a divisor of one limb
// needs no shift here, and longer ones are divided in a single pass or block by block.
Result<void> div_rem_into(Limbs dividend, Limbs divisor, DivisionAlgorithm algorithm, LimbBuffer& quotient,
                          LimbBuffer& remainder, ScratchWorkspace& scratch, LimbBudget budget) {
  if (divisor.empty() || is_zero(divisor)) return domain_error("div_zero");
  const std::size_t n = normalized_length(dividend), m = normalized_length(divisor);
  TRY(request_limbs(n + m + 2, budget));
  if (cmp_slice(dividend, divisor) < 0) {
    quotient.reset_to_zero();
    return remainder.copy_canonical(dividend, budget);
  }
  if (m == 1) {
    const limb_ops::LimbDivisor prepared(divisor[0]);
    remainder.overwrite(1)[0] = prepared.divide(quotient.overwrite(n).data(), dividend.data(), n);
    quotient.trim_canonical();
    return {};
  }

  // One piece of scratch holds, in this order, the shifted dividend (n + 1 limbs), m limbs for the
  // prepared divisor, and the working memory of the division steps.
  Limb* rest = scratch.take(n + 1 + m + limb_ops::LongDivisor::scratch_limbs(m));
  const limb_ops::LongDivisor prepared(divisor.data(), m, rest + n + 1);
  Limb* free_scratch = rest + n + 1 + m;
  // Dividend and divisor are shifted alike, which leaves the quotient as it is and scales the
  // remainder; the shift to the right at the end undoes that.
  rest[n] = limb_ops::shift_left(rest, dividend.data(), n, prepared.shift());
  Limb* digits = quotient.overwrite(n - m + 1).data();
  if (algorithm == DivisionAlgorithm::Knuth || n < 2 * m) {
    TRY(request_limbs(division_charge(n, m), budget));
    prepared.divide_shifted(digits, rest, n - m + 1, free_scratch);
  } else {
    // From the top down, each block of the quotient as long as the divisor; the first one takes what is over.
    std::size_t done = n - n % m - m;  // the blocks below hold this many limbs of the dividend
    TRY(request_limbs(division_charge(n - done, m), budget));
    prepared.divide_shifted(digits + done, rest + done, n - done - m + 1, free_scratch);
    std::size_t quotient_length = limb_ops::significant(digits + done, n - done - m + 1);
    while (done > 0) {
      // The remainder of the block before lies in these m limbs and becomes the upper part of the
      // next dividend.
      const std::size_t above = shifted_length(rest + done, m, prepared.shift());
      TRY(request_limbs(std::max<std::size_t>(above, 1) + m + 1, budget));
      done -= m;
      // Without a remainder only the new block counts. It is read with m + 1 limbs because the
      // shift has moved its top bits into the limb above.
      const std::size_t length = above > 0 ? above + m : shifted_length(rest + done, m + 1, prepared.shift());
      TRY(request_limbs(division_charge(length, m), budget));
      prepared.divide_shifted(digits + done, rest + done, m, free_scratch);
      const std::size_t block_length = limb_ops::significant(digits + done, m);
      TRY(request_limbs(std::max<std::size_t>(block_length, 1) + m + std::max<std::size_t>(quotient_length, 1) + 1,
                        budget));
      // Once the quotient is not zero, every further block adds m limbs, leading zeros included.
      quotient_length = quotient_length > 0 ? quotient_length + m : block_length;
    }
  }
  limb_ops::shift_right(remainder.overwrite(m).data(), rest, m, prepared.shift());
  quotient.trim_canonical();
  remainder.trim_canonical();
  return {};
}

}  // namespace morvex_numeric::portable

namespace morvex_numeric {

// The entries are matched by position, so their order must follow the fields of LimbKernels.
// constinit has the table ready before any dynamic initialization runs.
constinit const LimbKernels portable_kernels = {
    "portable",         portable::add_into,     portable::sub_into, portable::mul_into, portable::mul_1_into,
    portable::sqr_into, portable::div_rem_into, portable::add_1,    portable::mul_1x1,
};

}  // namespace morvex_numeric
