// The second kernel table. Its functions are the portable ones; the wrappers here differ only in the limb requests
// they make and in what they test.
#include <algorithm>

#include "base/src/try.hpp"
#include "morvex-numeric/src/kernel/limb_ops.hpp"
#include "morvex-numeric/src/kernel/portable.hpp"

namespace morvex_numeric {

namespace {

using kernel::normalized_length;
using morvex_types::Result;

// A difference never needs more limbs than the longer operand, so that length is requested. The
// request comes first: a refusal returns through TRY before the portable subtraction is called.
Result<void> sub_into_sbb(Limbs lhs, Limbs rhs, LimbBuffer& out, ScratchWorkspace& scratch, LimbBudget budget) {
  TRY(request_limbs(std::max(normalized_length(lhs), normalized_length(rhs)), budget));
  return portable::sub_into(lhs, rhs, out, scratch, budget);
}

Result<void> mul_into_isa(Limbs lhs, Limbs rhs, ProductAlgorithm algorithm, LimbBuffer& out, ScratchWorkspace& scratch,
                          LimbBudget budget) {
  // Only the schoolbook product is charged here, with the sum of both lengths, the most a product
  // can fill: lengths 3 and 2 request 5 limbs. Other algorithms pass on with the same budget and
  // no request from this wrapper.
  if (algorithm == ProductAlgorithm::Schoolbook)
    TRY(request_limbs(normalized_length(lhs) + normalized_length(rhs), budget));
  return portable::mul_into(lhs, rhs, algorithm, out, scratch, budget);
}

Result<void> mul_1_into_isa(Limbs x, Limb scalar, LimbBuffer& out, ScratchWorkspace& scratch, LimbBudget budget) {
  // The carry out of the top limb may need one limb more, so a length of 4 requests 5, whatever
  // the scalar is.
  TRY(request_limbs(normalized_length(x) + 1, budget));
  return portable::mul_1_into(x, scalar, out, scratch, budget);
}

Result<void> sqr_into_isa(Limbs x, ProductAlgorithm algorithm, LimbBuffer& out, ScratchWorkspace& scratch,
                          LimbBudget budget) {
  // Schoolbook squaring takes the multiplication wrapper with x on both sides, so it requests
  // twice the length of x.
  if (algorithm == ProductAlgorithm::Schoolbook) return mul_into_isa(x, x, algorithm, out, scratch, budget);
  return portable::sqr_into(x, algorithm, out, scratch, budget);
}

}  // namespace

// The entries are positional and must follow the field order of LimbKernels. constinit makes the
// table ready before any dynamic initialization runs.
constinit const LimbKernels x86_64_adx_kernels = {
    "x86_64_adx", portable::add_into,     sub_into_sbb,    mul_into_isa,      mul_1_into_isa,
    sqr_into_isa, portable::div_rem_into, portable::add_1, portable::mul_1x1,
};

}  // namespace morvex_numeric
