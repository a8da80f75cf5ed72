/*
 * Tests the limb kernels below the executor, both the portable and the adx set. Random products
 * are computed by each algorithm, compared, and then undone by division and subtraction. Fixed
 * cases cover quotient digits that are hard to estimate, the number of limbs requested, and the
 * refusals. Operations write into buffers that the caller hands in and that are used again by the
 * next call, so a result has to be copied out before going on.
 */
#include "morvex-numeric/src/kernel/kernels.hpp"

#include <gtest/gtest.h>

#include <functional>

#include "morvex-numeric/tests/kernel/limbs.hpp"

namespace morvex_numeric {
namespace {

using kernel::LimbVector;
using enum ProductAlgorithm;
using enum DivisionAlgorithm;

// One set of targets and scratch space for many calls. result() and rest() return copies, which
// stay valid when the next operation overwrites the buffers.
struct Buffers {
  LimbBuffer out, remainder;
  ScratchWorkspace scratch;

  LimbVector result() const { return {out.limbs().begin(), out.limbs().end()}; }
  LimbVector rest() const { return {remainder.limbs().begin(), remainder.limbs().end()}; }
};

// Any length up to 400 limbs, most of them short.
std::size_t random_length(Random& random) {
  static constexpr std::size_t longest[] = {3, 12, 40, 70, 130, 400};
  return 1 + random.below(longest[random.below(6)]);
}

TEST(Kernels, AgreeWithEachOtherAndInvertTheirProducts) {
  Random random;
  Buffers buffers;
  for (int round = 0; round < 1500; ++round) {
    const LimbVector a = random_limbs(random, random_length(random)), b = random_limbs(random, random_length(random));
    // Each round picks one set of kernels for all its steps, so the two sets are checked by the
    // same identities.
    const LimbKernels& kernels = random.one_in(2) ? portable_kernels : x86_64_adx_kernels;
    // EXPECT and not ASSERT, because the lambda returns a value and ASSERT can only leave a
    // function that returns nothing.
    const auto product = [&](const LimbVector& x, const LimbVector& y, ProductAlgorithm algorithm) {
      EXPECT_TRUE(kernels.mul_into(x, y, algorithm, buffers.out, buffers.scratch, {}));
      return buffers.result();
    };
    const LimbVector expected = product(a, b, Schoolbook);
    ASSERT_EQ(product(a, b, Karatsuba), expected) << a.size() << " by " << b.size();
    ASSERT_EQ(product(a, b, Toom3), expected) << a.size() << " by " << b.size();
    // The second operand is a copy, so this product has two separate operands, as opposed to the
    // squaring kernels it is compared with.
    const LimbVector square = product(a, LimbVector(a), Schoolbook);
    for (const ProductAlgorithm algorithm : {Schoolbook, Karatsuba, Toom3}) {
      ASSERT_TRUE(kernels.sqr_into(a, algorithm, buffers.out, buffers.scratch, {}));
      ASSERT_EQ(buffers.result(), square) << a.size();
    }

    // (a * b + r) / b for r < b.
    LimbVector rest = random_limbs(random, 1 + random.below(b.size()));
    // The remainder must be below the divisor, or the division would give a larger quotient than
    // a. Zero always will do, since b's top limb is not 0.
    if (kernel::cmp_slice(rest, b) >= 0) rest = {0};
    ASSERT_TRUE(kernels.add_into(expected, rest, buffers.out, buffers.scratch, {}));
    const LimbVector dividend = buffers.result();
    for (const DivisionAlgorithm algorithm : {Knuth, Blocks}) {
      ASSERT_TRUE(kernels.div_rem_into(dividend, b, algorithm, buffers.out, buffers.remainder, buffers.scratch, {}));
      ASSERT_EQ(buffers.result(), a) << dividend.size() << " by " << b.size();
      ASSERT_EQ(buffers.rest(), rest) << dividend.size() << " by " << b.size();
    }
    // Taking the remainder away again must lead back to a * b, which closes the circle.
    ASSERT_TRUE(kernels.sub_into(dividend, rest, buffers.out, buffers.scratch, {}));
    ASSERT_EQ(buffers.result(), expected);
  }
}

TEST(Kernels, CorrectRareQuotientDigits) {
  const Limb top = Limb{1} << 63, full = ~Limb{0};
  // Each divisor has its top bit set already, and each remainder is below its divisor, so the
  // expected pair is the one right answer. In the second case the remainder is the divisor d less
  // 1 and the quotient 2^64 - 1, which makes the dividend d * 2^64 - 1.
  const struct {
    LimbVector divisor, quotient, remainder;
  } cases[] = {
      {{full, top}, {full, 1}, {full, 1}},  // the estimate's remainder leaves the limb
      {{5, 0, top}, {full}, {4, 0, top}},   // dividend and divisor begin with the same limbs
      {{5, 0, top}, {0, full}, {4, 0, top}},
      {{full, 0, top}, {full - 1}, {0}},  // one too large, found by the borrow
  };
  Buffers buffers;
  for (const auto& [divisor, quotient, remainder] : cases) {
    const LimbVector dividend = kernel::add_n(kernel::mul(divisor, quotient), remainder);
    ASSERT_TRUE(
        portable_kernels.div_rem_into(dividend, divisor, Knuth, buffers.out, buffers.remainder, buffers.scratch, {}));
    EXPECT_EQ(buffers.result(), quotient);
    EXPECT_EQ(buffers.rest(), remainder);
  }
}

// What an operation asks for, as far as it asks for more than before.
std::vector<std::uint32_t> requests(const std::function<morvex_types::Result<void>(LimbBudget)>& operation) {
  // Starts with a budget of 0 and raises it to the amount just refused until the operation
  // succeeds. With {41, 164}, budget 0 is refused at 41, budget 41 at 164, and 164 is enough. A
  // later request that fits the budget already reached leaves no trace, and an operation that
  // refused the very amount it asked for would keep the loop going for ever.
  std::vector<std::uint32_t> got;
  for (std::uint32_t budget = 0;; budget = got.back()) {
    const auto outcome = operation(budget);
    if (outcome) return got;
    const auto& details = outcome.error().details();
    EXPECT_EQ(outcome.error().code(), morvex_types::DiagnosticCode::NumericResourceLimit);
    EXPECT_EQ(details.at("kind").to_string(), "limbs");
    EXPECT_EQ(details.at("max").to_string(), std::to_string(budget));
    got.push_back(static_cast<std::uint32_t>(std::stoul(details.at("got").to_string())));
  }
}

TEST(Kernels, AskForLimbsByTheLengthOfTheirOperands) {
  const auto limbs = [](std::size_t n, Limb value = 1) { return LimbVector(n, value); };
  // Five limbs that are all 0: a long operand whose value is zero.
  const LimbVector zero(5);
  Buffers buffers;
  auto& [out, remainder, scratch] = buffers;
  const LimbKernels &portable = portable_kernels, &adx = x86_64_adx_kernels;
  const auto add = [&](LimbVector a, LimbVector b) {
    return requests([&](LimbBudget budget) { return portable.add_into(a, b, out, scratch, budget); });
  };
  const auto mul = [&](const LimbKernels& kernels, LimbVector a, LimbVector b, ProductAlgorithm algorithm) {
    return requests([&](LimbBudget budget) { return kernels.mul_into(a, b, algorithm, out, scratch, budget); });
  };
  const auto square = [&](LimbVector a, ProductAlgorithm algorithm) {
    return requests([&](LimbBudget budget) { return portable.sqr_into(a, algorithm, out, scratch, budget); });
  };
  const auto mul_1 = [&](const LimbKernels& kernels, LimbVector a, Limb factor) {
    return requests([&](LimbBudget budget) { return kernels.mul_1_into(a, factor, out, scratch, budget); });
  };
  const auto divide = [&](LimbVector a, LimbVector b, DivisionAlgorithm algorithm) {
    return requests(
        [&](LimbBudget budget) { return portable.div_rem_into(a, b, algorithm, out, remainder, scratch, budget); });
  };
  using Requests = std::vector<std::uint32_t>;
  // The longer operand plus one limb for the carry: 3 + 1.
  EXPECT_EQ(add(limbs(3), limbs(2)), Requests{4});
  EXPECT_EQ(mul(portable, limbs(3), limbs(2), Schoolbook), Requests{5});
  // The output comes first, 40 + 1 limbs; the larger second request shows that this algorithm
  // needs more room than its result.
  EXPECT_EQ(mul(portable, limbs(40), limbs(1), Karatsuba), (Requests{41, 164}));
  EXPECT_EQ(mul(portable, limbs(100), limbs(100), Toom3), (Requests{200, 36 * 29 + 148}));
  EXPECT_EQ(mul(portable, limbs(3), zero, Schoolbook), Requests{1});
  // The adx kernels do not cut a zero factor short as the portable ones do, which ask for 1 limb.
  // They count the zero as one limb and not five, hence 3 + 1. The same difference shows in mul_1
  // below.
  EXPECT_EQ(mul(adx, limbs(3), zero, Schoolbook), Requests{4});
  EXPECT_EQ(mul(portable, limbs(3), limbs(3), None), Requests{1});
  EXPECT_EQ(square(limbs(3), Schoolbook), Requests{6});
  EXPECT_EQ(square(limbs(64), Karatsuba), (Requests{128, 400}));
  EXPECT_EQ(mul_1(portable, limbs(3), 0), Requests{1});
  EXPECT_EQ(mul_1(adx, limbs(3), 0), Requests{4});
  // The first request is both lengths plus 2, here 70 + 3 + 2 = 75, and the second is larger by
  // the dividend's length, 75 + 70 = 145. A divisor of one limb gets by with the first request,
  // and a dividend shorter than its divisor still makes it.
  EXPECT_EQ(divide(limbs(70), limbs(3), Knuth), (Requests{75, 145}));
  EXPECT_EQ(divide(limbs(5), limbs(1), Knuth), Requests{8});
  EXPECT_EQ(divide(limbs(3), limbs(5), Knuth), Requests{10});
  EXPECT_EQ(divide(limbs(64), limbs(32, 3), Blocks), (Requests{98, 162}));
}

TEST(Kernels, RefuseWhatHasNoAnswer) {
  Buffers buffers;
  // The zero limbs on top are deliberate: the checks have to see 1 < 2 and a zero divisor through
  // the padding.
  const LimbVector one = {1, 0}, two = {2}, zero = {0, 0};
  EXPECT_EQ(portable_kernels.sub_into(one, two, buffers.out, buffers.scratch, {}).error().to_string(),
            "MORVEX_DOMAIN_ERROR details={domain=numeric, operation=sub_underflow}");
  EXPECT_EQ(portable_kernels.div_rem_into(one, zero, Knuth, buffers.out, buffers.remainder, buffers.scratch, {})
                .error()
                .to_string(),
            "MORVEX_DOMAIN_ERROR details={domain=numeric, operation=div_zero}");
}

// Limbs of 0 at the top don't change a value, and the results of mul and div_rem come back without
// them. An empty vector does not count as zero, so zero has to be written with at least one limb.
TEST(Kernels, LookAtTheValueAndNotAtTheLength) {
  EXPECT_EQ(kernel::cmp_slice(LimbVector{5, 0, 0}, LimbVector{5}), std::strong_ordering::equal);
  EXPECT_EQ(kernel::cmp_slice(LimbVector{0, 1}, LimbVector{5, 0, 0}), std::strong_ordering::greater);
  EXPECT_TRUE(kernel::is_zero(LimbVector{0, 0}));
  EXPECT_FALSE(kernel::is_zero(LimbVector{}));
  EXPECT_EQ(kernel::mul_2(0, 0, 0, 0).length, 0);
  EXPECT_EQ(kernel::mul_2(~Limb{0}, ~Limb{0}, ~Limb{0}, ~Limb{0}).length, 4);
  // The length counts limbs by position, not the ones that aren't 0: here the low limb is 0 and
  // the high one 1.
  EXPECT_EQ(kernel::mul_2x1(0, 1, 1).length, 2);
  EXPECT_EQ(kernel::karatsuba_scratch_limbs(31), 0u);
  EXPECT_EQ(kernel::karatsuba_scratch_limbs(100), 616u);
  // The scratch size is capped at the largest 64-bit number and doesn't wrap round to a small one.
  EXPECT_EQ(kernel::karatsuba_scratch_limbs(~std::uint64_t{0}), ~std::uint64_t{0});
  EXPECT_EQ(kernel::mul(LimbVector{3, 0}, LimbVector{5, 0, 0}), LimbVector{15});
  EXPECT_EQ(kernel::div_rem(LimbVector{7, 0, 0}, LimbVector{2, 0}), std::pair(LimbVector{3}, LimbVector{1}));
}

// These forms return plain vectors and have no way to report an error, so a broken precondition
// ends the process. The kernels that take a budget return an error in the same situations.
TEST(KernelsDeathTest, StopAtABrokenPrecondition) {
  EXPECT_DEATH(kernel::sub_n(LimbVector{1}, LimbVector{2}), "unlimited");
  EXPECT_DEATH(kernel::div_rem(LimbVector{1}, LimbVector{0}), "unlimited");
}

}  // namespace
}  // namespace morvex_numeric
