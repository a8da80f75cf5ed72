/*
 * Runs the five limb operations through the executor and compares their answers as text, errors
 * included. Each operation is wrapped in a function pointer of one common signature, so a table or
 * a loop can go through them alike. The first test fixes the order of refusals: cancellation, then
 * operands without an answer, then the limb budget. The second feeds the same random operands to
 * contexts with different policies, whose answers must agree, and then compares with the kernel
 * functions.
 */
#include "morvex-numeric/src/dispatch/executor.hpp"

#include <gtest/gtest.h>

#include "morvex-numeric/tests/kernel/limbs.hpp"

namespace morvex_numeric {
namespace {

using kernel::LimbVector;

// A default budget lets the long random operands through, whereas a budget of 0 is a real limit
// and refuses the first limb asked for.
NumericContext context_with(const NumericPolicy& policy, LimbBudget budget = {}) {
  return NumericContext::assemble(policy, budget, morvex_gc::GcHeap::shared_default());
}

template <class T>
std::string show(const Result<T>& outcome) {
  if (!outcome) return "! " + outcome.error().to_string();
  // The choice has to be made at compile time, since a Natural has no first and second, and the
  // quotient and remainder come as a pair.
  if constexpr (std::is_same_v<T, Natural>)
    return outcome->structural_text();
  else
    return outcome->first.structural_text() + " " + outcome->second.structural_text();
}

using Operation = std::string (*)(Limbs, Limbs, NumericContext&);
constexpr Operation mul = [](Limbs a, Limbs b, NumericContext& c) { return show(NumericExecutor::mul_limbs(a, b, c)); };
constexpr Operation add = [](Limbs a, Limbs b, NumericContext& c) { return show(NumericExecutor::add_limbs(a, b, c)); };
constexpr Operation sub = [](Limbs a, Limbs b, NumericContext& c) { return show(NumericExecutor::sub_limbs(a, b, c)); };
constexpr Operation gcd = [](Limbs a, Limbs b, NumericContext& c) { return show(NumericExecutor::gcd_limbs(a, b, c)); };
constexpr Operation div = [](Limbs a, Limbs b, NumericContext& c) {
  return show(NumericExecutor::div_rem_limbs(a, b, c));
};

TEST(NumericExecutor, RefusesBeforeItComputes) {
  const auto limit = [](int got, int max) {
    return "! MORVEX_NUMERIC_RESOURCE_LIMIT details={domain=numeric, got=" + std::to_string(got) +
           ", kind=limbs, max=" + std::to_string(max) + "}";
  };
  // The budgets sit at the edge of what is asked for. A product asks for the sum of both lengths,
  // so two limbs by one need 3 and fail with 2; a sum asks for the longer length plus one, a
  // difference for the longer length, a gcd for the shorter. Zero operands of products and sums
  // get by with a budget of 0, and underflow or a zero divisor is reported even then.
  const struct {
    Operation operation;
    LimbVector a, b;
    std::uint32_t budget;
    std::string answer;
  } cases[] = {
      {mul, {0, 0, 0}, {1, 2, 3}, 0, "Natural { limbs: [0] }"},
      {mul, {2}, {3}, 1, limit(2, 1)},
      {mul, {2}, {3}, 2, "Natural { limbs: [6] }"},
      {mul, {1, 1}, {1}, 2, limit(3, 2)},
      {mul, {1, 1}, {1, 1}, 3, limit(4, 3)},
      {mul, {1, 1, 1}, {1}, 3, limit(4, 3)},
      {add, {1}, {1}, 1, limit(2, 1)},
      {add, {1}, {1, 1}, 2, limit(3, 2)},
      {add, {0}, {7, 7, 7}, 0, "Natural { limbs: [7, 7, 7] }"},
      {add, {1, 1, 1}, {1}, 3, limit(4, 3)},
      {sub, {5}, {7}, 0, "! MORVEX_DOMAIN_ERROR details={domain=numeric, operation=natural_sub, reason=underflow}"},
      {sub, {7}, {5}, 0, limit(1, 0)},
      {sub, {0, 1}, {5}, 1, limit(2, 1)},
      {sub, {1, 1, 1}, {1, 1, 1}, 3, "Natural { limbs: [0] }"},
      {div, {0}, {0}, 0, "! MORVEX_DIVIDE_BY_ZERO details={domain=numeric, operation=natural_div_rem}"},
      {div, {0}, {5}, 0, "Natural { limbs: [0] } Natural { limbs: [0] }"},
      {div, {7}, {5}, 0, limit(1, 0)},
      {div, {7}, {5, 5}, 1, limit(2, 1)},
      {div, {7, 7, 7}, {5}, 5, limit(6, 5)},
      {gcd, {0}, {0}, 0, "Natural { limbs: [0] }"},
      {gcd, {0}, {1, 2, 3}, 0, limit(1, 0)},
      {gcd, {1, 2, 3}, {1, 2, 3, 4}, 2, limit(3, 2)},
  };
  for (const auto& row : cases) {
    NumericContext context = context_with({}, row.budget);
    EXPECT_EQ(row.operation(row.a, row.b, context), row.answer) << &row - cases;
    // The same context runs the row again, now cancelled. That hides any other outcome, even a
    // division by zero or an answer that needs no limbs.
    context.cancel = true;
    EXPECT_EQ(row.operation(row.a, row.b, context),
              "! MORVEX_NUMERIC_CANCELLED details={domain=numeric, kind=cancelled}");
  }
}

TEST(NumericExecutor, GivesTheSameUnderEveryPolicy) {
  NumericPolicy plain = {.reuse_output_buffers = false,
                         .allow_karatsuba = false,
                         .allow_toom3 = false,
                         .allow_burnikel_ziegler = false,
                         .allow_half_gcd = false},
                adx = {.x86_64_adx = true};
  Random random;
  NumericContext contexts[] = {context_with({}), context_with(plain), context_with(adx)};
  for (int round = 0; round < 300; ++round) {
    // Every tenth round draws up to 200 limbs, so that the policy's switches for long operands
    // have something to act on; the others stay within 4.
    const std::size_t longest = round % 10 == 0 ? 200 : 4;
    LimbVector a = random_limbs(random, 1 + random.below(longest)), b = random_limbs(random, 1 + random.below(longest));
    // The larger operand goes first, because the difference would otherwise underflow, and
    // kernel::sub_n stops the process on that.
    if (kernel::cmp_slice(a, b) < 0) std::swap(a, b);
    for (const Operation operation : {mul, add, sub, div, gcd}) {
      const std::string answer = operation(a, b, contexts[0]);
      ASSERT_EQ(operation(a, b, contexts[1]), answer);
      ASSERT_EQ(operation(a, b, contexts[2]), answer);
    }
    // Short operands take other ways than long ones.
    const auto whole = [](Limbs x) { return kernel::add_n(x, LimbVector{0}); };
    // So far the contexts have agreed with each other; these lines compare the first one with the
    // kernel functions. Adding a zero limb turns the executor's limbs into a vector that can be
    // compared. For division the remainder is compared here, the quotient just between policies.
    const Natural product = *NumericExecutor::mul_limbs(a, b, contexts[0]);
    ASSERT_EQ(whole(product.limbs()), kernel::mul(a, b));
    ASSERT_EQ(whole(NumericExecutor::add_limbs(a, b, contexts[0])->limbs()), kernel::add_n(a, b));
    ASSERT_EQ(whole(NumericExecutor::sub_limbs(a, b, contexts[0])->limbs()), kernel::sub_n(a, b));
    ASSERT_EQ(whole(NumericExecutor::div_rem_limbs(a, b, contexts[0])->second.limbs()), kernel::div_rem(a, b).second);
  }
}

}  // namespace
}  // namespace morvex_numeric
