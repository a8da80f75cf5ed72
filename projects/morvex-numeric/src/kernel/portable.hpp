// The slice operations of the kernel table; kernels.hpp says what each does. They make their limb requests as if the
// textbook algorithms ran in one workspace, whatever the algorithms here really need: a budget is a promise about
// numbers, not about memory.
#pragma once

#include "morvex-numeric/src/kernel/kernels.hpp"

namespace morvex_numeric::portable {

morvex_types::Result<void> add_into(Limbs lhs, Limbs rhs, LimbBuffer& out, ScratchWorkspace&, LimbBudget);
morvex_types::Result<void> sub_into(Limbs lhs, Limbs rhs, LimbBuffer& out, ScratchWorkspace&, LimbBudget);
morvex_types::Result<void> mul_into(Limbs lhs, Limbs rhs, ProductAlgorithm, LimbBuffer& out, ScratchWorkspace&,
                                    LimbBudget);
morvex_types::Result<void> mul_1_into(Limbs x, Limb scalar, LimbBuffer& out, ScratchWorkspace&, LimbBudget);
morvex_types::Result<void> sqr_into(Limbs x, ProductAlgorithm, LimbBuffer& out, ScratchWorkspace&, LimbBudget);
morvex_types::Result<void> div_rem_into(Limbs dividend, Limbs divisor, DivisionAlgorithm, LimbBuffer& quotient,
                                        LimbBuffer& remainder, ScratchWorkspace&, LimbBudget);

inline LimbSum add_1(Limb a, Limb b) { return {a + b, a + b < a ? Limb{1} : Limb{0}}; }
inline LimbProduct mul_1x1(Limb a, Limb b) {
  unsigned __int128 product = static_cast<unsigned __int128>(a) * b;
  return {static_cast<Limb>(product), static_cast<Limb>(product >> 64)};
}

}  // namespace morvex_numeric::portable
