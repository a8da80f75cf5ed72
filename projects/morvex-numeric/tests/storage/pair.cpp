/*
 * Checks the cell that holds a magnitude: one or two limbs sit inline, longer ones in a heap
 * payload that the cell owns. The tests cover the canonical form, the decoding of raw header and
 * words, equality across heaps, and the release of payloads after moves and refused clones. Heap
 * accounting is read afterwards, so a payload freed twice or not at all shows up as a wrong count.
 */
#include "morvex-numeric/src/storage/pair.hpp"

#include <gtest/gtest.h>

#include <thread>
#include <vector>

#include "morvex-numeric/src/arithmetic/kernel_number.hpp"
#include "morvex-numeric/src/policy/context.hpp"

namespace morvex_numeric {
namespace {

using morvex_gc::GcError;
using morvex_gc::GcHeap;
using morvex_gc::HeapHandle;

MagnitudePair in_heap(GcHeap& heap, const std::vector<uint64_t>& limbs, uint64_t capacity, bool negative = false) {
  return MagnitudePair::copy_in(heap, limbs, capacity, negative).value();
}

// High zero limbs are dropped before the mode is chosen, so {5, 0} becomes a single limb, while
// {0, 7} keeps its low zero because the high limb counts.
TEST(MagnitudePair, InlineCellsAreCanonical) {
  const struct {
    std::vector<uint64_t> limbs;
    Mode mode;
    std::string_view text;
  } cases[] = {
      {{}, Mode::Limb1, "MagnitudePair { mode: Limb1, limbs: [0] }"},
      {{0, 0}, Mode::Limb1, "MagnitudePair { mode: Limb1, limbs: [0] }"},
      {{5, 0}, Mode::Limb1, "MagnitudePair { mode: Limb1, limbs: [5] }"},
      {{0, 7}, Mode::Limb2, "MagnitudePair { mode: Limb2, limbs: [0, 7] }"},
  };
  for (const auto& row : cases) {
    const MagnitudePair cell = MagnitudePair::from_inline_limbs(row.limbs);
    EXPECT_EQ(cell.mode(), row.mode);
    EXPECT_EQ(cell.structural_text(), row.text);
    EXPECT_EQ(cell.clone(), cell);
  }
}

TEST(MagnitudePair, NamesWhatIsBroken) {
  uint64_t limbs[4] = {1, 2, 0, 4};
  const auto payload = reinterpret_cast<uint64_t>(limbs);
  // The low bits hold the mode, 2 for a heap payload, and the length starts at bit 3. The two
  // words are then the payload's address and its capacity.
  const auto heap_header = [](uint64_t length) { return 2 | length << 3; };
  // Each row breaks one rule: two limbs with a zero high one, a heap length that would fit inline,
  // a length of 4 over a capacity of 3, a top limb of zero (limbs[2]), and mode 3.
  const struct {
    uint64_t header, words[2];
    const char* fault;
  } cases[] = {
      {1, {5, 0}, "magnitude_limb2_high_zero"},
      {heap_header(2), {payload, 4}, "magnitude_heap_len"},
      {heap_header(4), {payload, 3}, "magnitude_heap_capacity"},
      {heap_header(3), {payload, 4}, "magnitude_heap_trailing_zero"},
      {3, {1, 1}, "magnitude_reserved_mode"},
  };
  for (const auto& row : cases) {
    const auto decoded = decode_magnitude(row.header, row.words);
    ASSERT_FALSE(decoded) << row.fault;
    EXPECT_EQ(decoded.error().to_string(),
              "MORVEX_NUMERIC_CONVERSION_FORBIDDEN details={domain=numeric, operation=" + std::string(row.fault) + "}");
  }
  // The same payload at its full length of 4 ends in a nonzero limb and is accepted, also with the
  // rooted bit set.
  const uint64_t sound[2] = {payload, 4};
  EXPECT_EQ(decode_magnitude(heap_header(4) | MagnitudePair::rooted_bit, sound)->limbs.size(), 4u);
  // Read as zero without a word; the payload belongs to no heap and is left alone.
  const MagnitudePair broken(limbs, 4, 3, false, true);
  EXPECT_EQ(broken, MagnitudePair());
}

TEST(MagnitudePair, EqualValuesAreEqualWhereverTheyLive) {
  const HeapHandle other = GcHeap::new_shared();
  const std::vector<uint64_t> limbs = {1, 2, 3};
  // The same limbs in two heaps and with different capacities, neither of which may enter equality
  // or the hash.
  const MagnitudePair a = in_heap(*GcHeap::shared_default(), limbs, 3), b = in_heap(*other, limbs, 5);
  const MagnitudePair negative = in_heap(*other, limbs, 3, true);
  EXPECT_EQ(b.words()[1], 5u);
  // Index 4 is the last limb of the spare capacity, which is expected to be zeroed.
  EXPECT_EQ(reinterpret_cast<const uint64_t*>(b.words()[0])[4], 0u);
  EXPECT_EQ(a, b);
  EXPECT_EQ(a.hash(), b.hash());
  EXPECT_FALSE(a == negative);
  EXPECT_NE(a.hash(), negative.hash());

  const MagnitudePair copy = negative.clone();
  EXPECT_EQ(copy, negative);
  // A clone gets a payload of its own, and it is placed in the heap of its source, not in the
  // default one.
  EXPECT_NE(copy.words()[0], negative.words()[0]);
  EXPECT_EQ(GcHeap::find_owner(copy.as_limbs().data()).value(), other);

  // A negative zero must equal and hash like plain zero, or equal values could land in different
  // hash buckets.
  const MagnitudePair minus_zero(0, true);
  EXPECT_EQ(minus_zero, MagnitudePair());
  EXPECT_EQ(minus_zero.hash(), MagnitudePair().hash());
}

TEST(MagnitudePair, GivesItsPayloadBackOnce) {
  const HeapHandle heap = GcHeap::new_shared();
  {
    MagnitudePair a = in_heap(*heap, {1, 2, 3}, 3), b = in_heap(*heap, {4, 5, 6}, 3);
    a = std::move(b);
    EXPECT_TRUE(b.is_zero());
    // The one payload freed is {1, 2, 3}, which a held before the move; {4, 5, 6} now belongs to
    // a, and b is left as zero.
    EXPECT_EQ(heap->collect().numeric_freed, 1u);
    MagnitudePair& same = a;
    // A self-move must not release the payload it is about to keep.
    a = std::move(same);
    EXPECT_EQ(a.as_limbs()[0], 4u);

    // While the heap is borrowed exclusively nothing can be allocated: try_clone returns the error
    // and clone throws. Locals die in reverse order, so the borrow ends before a gives back its
    // payload; the other way round the release would meet a busy heap.
    const auto borrow = morvex_gc::HeapBorrow::exclusive(*heap);
    EXPECT_EQ(a.try_clone().error(), GcError::heap_busy());
    EXPECT_THROW(a.clone(), HeapExhausted);
  }
  EXPECT_EQ(heap->accounting().busy_leaks, 0u);
  EXPECT_EQ(heap->collect().numeric_freed, 1u);
  EXPECT_EQ(heap->accounting().lifecycle_mismatches, 0u);
}

// Each factorial leaves a trail of shorter products between those that stay.
TEST(MagnitudePair, KeptNumbersPinNothingElse) {
  // Keeps 1000! to 3999! alive at once. The peak, not the final use, is bounded, so temporary
  // products that stay pinned by their kept neighbours would push it over 64 MiB.
  std::thread([] {
    std::vector<NumericValue> kept;
    for (int n = 1000; n < 4000; ++n) {
      auto factorial = kernel_number::factorial(Integer(n));
      ASSERT_TRUE(factorial) << n;
      kept.push_back(*std::move(factorial));
    }
    EXPECT_LT(GcHeap::shared_default()->accounting().peak_arena_bytes, uint64_t{64} << 20);  // 9 MiB are kept
  }).join();
}

}  // namespace
}  // namespace morvex_numeric
