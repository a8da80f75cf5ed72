// NumericExecutor: the one way from numbers to the limb kernels. Each operation tests the context's cancellation flag,
// computes operands of up to two limbs in registers, chooses the algorithm for longer ones by their length and the
// context's policy, and publishes the result in the context's heap.
//
// Limb requests follow the operands' lengths, not the result's. Operands are limbs with high zero limbs allowed; they
// may lie in the context's heap, which never moves them.
#pragma once

#include <utility>

#include "morvex-numeric/src/policy/context.hpp"
#include "morvex-numeric/src/value/natural.hpp"

namespace morvex_numeric {

class NumericExecutor {
 public:
  static Result<Natural> mul_natural(const Natural& a, const Natural& b, NumericContext& context) {
    return mul_limbs(a.limbs(), b.limbs(), context);
  }
  static Result<Natural> mul_limbs(Limbs a, Limbs b, NumericContext& context);
  static Result<Natural> sqr_limbs(Limbs a, NumericContext& context);
  static Result<Natural> mul_limb(Limbs a, Limb factor, NumericContext& context);
  static Result<Natural> add_limbs(Limbs a, Limbs b, NumericContext& context);
  static Result<Natural> sub_limbs(Limbs a, Limbs b, NumericContext& context);  // a < b is refused
  // Quotient and remainder; a zero divisor is refused.
  static Result<std::pair<Natural, Natural>> div_rem_limbs(Limbs a, Limbs b, NumericContext& context);
  static Result<Natural> gcd_limbs(Limbs a, Limbs b, NumericContext& context);

  // Refuses a result that is long enough to take a while and that the context's heap has no room for: a full heap
  // must not show after minutes of work.
  static Result<void> check_room(std::size_t limbs, NumericContext& context);
};

}  // namespace morvex_numeric
