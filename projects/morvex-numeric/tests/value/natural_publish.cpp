/*
 * Checks how limbs become a stored number, either from a vector or from the context's output
 * buffer. Both ways must drop high zero limbs and give equal numbers, and a cancelled context or a
 * heap with too low a limit must give a diagnostic.
 */
#include <gtest/gtest.h>

#include "morvex-numeric/src/policy/context.hpp"
#include "morvex-numeric/src/value/natural.hpp"

namespace morvex_numeric {
namespace {

TEST(Natural, IsStoredInTheFewestLimbs) {
  const struct {
    std::vector<uint64_t> limbs;
    Mode mode;
    size_t length;
  } cases[] = {
      {{}, Mode::Limb1, 1},        {{0, 0, 0}, Mode::Limb1, 1}, {{5, 0, 0}, Mode::Limb1, 1},
      {{1, 2, 0}, Mode::Limb2, 2}, {{1, 2, 3}, Mode::Heap, 3},  {{1, 2, 3, 4, 0}, Mode::Heap, 4},
  };
  // One context serves the whole table, so limbs left behind by one row would spoil the next.
  NumericContext context = NumericContext::portable_default();
  for (const auto& row : cases) {
    const Natural natural = *Natural::from_limbs(row.limbs);
    EXPECT_EQ(natural.pair().mode(), row.mode);
    EXPECT_EQ(natural.limbs().size(), row.length);
    // For a heap number this word is the capacity, which must match the trimmed length without
    // spare room.
    EXPECT_EQ(natural.pair().mode() == Mode::Heap ? natural.pair().words()[1] : row.length, row.length);

    ASSERT_TRUE(context.output_buffer().storage_mut(row.limbs.size(), {}));
    std::ranges::copy(row.limbs, context.output_buffer().storage_mut(row.limbs.size(), {})->begin());
    EXPECT_EQ(*Natural::publish_from_out_buf(context), natural);
    // Publishing resets the buffer to a single zero limb.
    EXPECT_EQ(context.output_buffer().limbs().size(), 1u);
    EXPECT_EQ(context.output_buffer().limbs()[0], 0u);
  }
}

TEST(Natural, IsNotMadeAfterACancellationOrInAFullHeap) {
  NumericContext context = NumericContext::assemble({}, {}, morvex_gc::GcHeap::new_shared({.limb_limit = 3}));
  const std::vector<uint64_t> limbs(4, 1);
  EXPECT_EQ(Natural::from_limb_slice_in(context, limbs).error().to_string(),
            "MORVEX_NUMERIC_RESOURCE_LIMIT details={domain=numeric, got=4, kind=limbs, max=3}");
  context.cancel = true;
  // Even an empty slice, which needs no heap room, is refused once cancel is set.
  EXPECT_EQ(Natural::from_limb_slice_in(context, {}).error().code(), morvex_types::DiagnosticCode::NumericCancelled);
}

}  // namespace
}  // namespace morvex_numeric
