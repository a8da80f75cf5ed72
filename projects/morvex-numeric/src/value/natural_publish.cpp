// How a natural number is made from limbs: in the cell when one or two count, else in a payload of exactly its length.
#include "morvex-numeric/src/policy/context.hpp"
#include "morvex-numeric/src/policy/limits.hpp"
#include "morvex-numeric/src/value/natural.hpp"

namespace morvex_numeric {

Result<Natural> Natural::from_limb_slice_in(NumericContext& context, Limbs limbs) {
  TRY(check_cancelled(context.cancel));
  limbs = LimbBuffer::as_canonical(limbs);
  if (limbs.size() <= 2) return Natural(MagnitudePair::from_inline_limbs(limbs));
  auto pair = MagnitudePair::copy_in(*context.heap, limbs, limbs.size(), false);
  if (!pair) return gc_alloc_error(pair.error());
  return Natural(*std::move(pair));
}

Result<Natural> Natural::from_limbs(std::vector<uint64_t> limbs) {
  NumericContext context = NumericContext::portable_default();
  return from_limb_slice_in(context, limbs);
}

Result<Natural> Natural::publish_from_out_buf(NumericContext& context) {
  LimbBuffer& result = context.output_buffer();
  auto natural = from_limb_slice_in(context, result.limbs());
  result.reset_to_zero();
  return natural;
}

}  // namespace morvex_numeric
