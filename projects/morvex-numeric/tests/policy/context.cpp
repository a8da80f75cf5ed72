/*
 * Checks what contexts share and what they own, which kernels a policy selects, and that buffers
 * are handed on between contexts once their owner is gone.
 */
#include "morvex-numeric/src/policy/context.hpp"

#include <gtest/gtest.h>

namespace morvex_numeric {
namespace {

TEST(NumericContext, SharesItsHeapAndNothingElse) {
  NumericContext a = NumericContext::portable_default(), b = NumericContext::portable_default();
  EXPECT_EQ(a.heap, b.heap);
  EXPECT_NE(&a.output_buffer(), &b.output_buffer());
  EXPECT_NE(&a.scratch(), &b.scratch());
  EXPECT_EQ(a.kernel_name(), "portable");
  NumericPolicy policy;
  policy.x86_64_bmi2 = true;
  EXPECT_EQ(NumericContext::assemble(policy, {}, a.heap).kernel_name(), "x86_64_adx");
}

TEST(NumericContext, BuffersComeBackAsZeros) {
  const LimbBuffer* buffer;
  {
    NumericContext context = NumericContext::portable_default();
    buffer = &context.output_buffer();
    ASSERT_TRUE(context.output_buffer().storage_mut(100, {}));
    // Moving must keep the buffer's address, and the buffer is released when moved goes out of
    // scope. The next context gets that same buffer, back to a single zero limb after having held
    // 100.
    NumericContext moved = std::move(context);
    EXPECT_EQ(&moved.output_buffer(), buffer);
  }
  NumericContext next = NumericContext::portable_default();
  EXPECT_EQ(&next.output_buffer(), buffer);
  EXPECT_EQ(next.output_buffer().limbs().size(), 1u);
  EXPECT_EQ(next.output_buffer().limbs()[0], 0u);
}

}  // namespace
}  // namespace morvex_numeric
