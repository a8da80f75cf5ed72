/*
 * Tests the chain that is built from the generators of a permutation group. Orders are compared
 * with known values, and small random groups with a full listing of their elements by closure().
 * The last test takes large inputs with a limit on steps and expects an answer or a named refusal.
 */
#include "morvex-engine/src/domains/algebra/bsgs.hpp"

#include <gtest/gtest.h>

#include "morvex-engine/tests/domains/algebra/permutations.hpp"

namespace morvex_engine::algebra {
namespace {

const std::string too_large = "! NUMERIC_RESOURCE_LIMIT group chain_too_large";

std::string order(const Perms& generators, uint32_t degree, std::optional<uint64_t> steps = {}) {
  const auto chain = BsgsChain::from_generators(generators, degree, StepMeter(steps));
  return chain ? said(chain->order()) : said(chain.error());
}

TEST(Chain, KnownOrders) {
  // The Mathieu group M11, of order 11 * 10 * 9 * 8. The next two are the full symmetric groups,
  // with 18! and 25! elements.
  EXPECT_EQ(order({rotation(11), cycles(11, {{2, 6, 10, 7}, {3, 9, 4, 5}})}, 11), "7920");
  EXPECT_EQ(order({rotation(18), cycles(18, {{0, 2, 7}, {3, 11, 5, 16}})}, 18), "6402373705728000");
  EXPECT_EQ(order(symmetric(25), 25), "15511210043330985984000000");
  // Given from the last point to the first, every generator puts a level before all others.
  Perms swaps;
  // 70 swaps of separate pairs are independent of one another, so the order is 2^70.
  for (uint32_t i = 0; i < 70; ++i) swaps.push_back(cycles(140, {{2 * i, 2 * i + 1}}));
  EXPECT_EQ(order(swaps, 140), "1180591620717411303424");
  EXPECT_EQ(order(Perms(swaps.rbegin(), swaps.rend()), 140), "1180591620717411303424");
}

TEST(Chain, AgreesWithTheClosureOfItsGenerators) {
  Random random;
  for (uint32_t round = 0; round < 160; ++round) {
    // Degrees 0 to 7, 20 rounds each, so the group without points is covered too.
    const uint32_t degree = round % 8;
    const Perms generators = random_generators(random, degree);
    SCOPED_TRACE(said(generators));
    const std::set<RawPerm> group = closure(generators, degree);
    const BsgsChain chain = BsgsChain::from_generators(generators, degree).value();
    ASSERT_EQ(said(chain.order()), std::to_string(group.size()));

    Perms elements = chain.all_elements().value();
    std::ranges::sort(elements);
    // Sorting is needed because the set is ordered. Equality then also shows that no element is
    // listed twice.
    ASSERT_TRUE(std::ranges::equal(elements, group));
    EXPECT_FALSE(chain.contains(RawPerm::identity(degree + 1)).value());
    for (int i = 0; i < 20; ++i) {
      const RawPerm x = i % 2 ? shuffled(random, degree) : elements[random.below(elements.size())];
      EXPECT_EQ(chain.contains(x).value(), group.contains(x)) << said(x);
    }

    const RawPerm x = shuffled(random, degree);
    RawPerm least = x;
    // The least product of x with an element, found by trying the whole group.
    for (const RawPerm& element : group) least = std::min(least, x * element);
    EXPECT_EQ(said(chain.least_in_coset(x)), said(least));

    // Each base point is the least that still moves.
    std::vector<uint32_t> base;
    // `elements` shrinks to those that fix every point passed so far. With the swap of 1 and 2 on
    // three points, 0 stays put and is skipped, 1 has the orbit {1, 2} and joins the base, and
    // then just the identity is left.
    for (uint32_t point = 0; point < degree; ++point) {
      std::set<uint32_t> orbit;
      for (const RawPerm& element : elements) orbit.insert(element.images[point]);
      if (orbit.size() == 1) continue;
      ASSERT_LT(base.size(), chain.base().size());
      EXPECT_TRUE(std::ranges::is_permutation(chain.orbit(base.size()), orbit));
      base.push_back(point);
      std::erase_if(elements, [&](const RawPerm& element) { return element.images[point] != point; });
    }
    EXPECT_EQ(chain.base(), base);
  }
}

TEST(Chain, LargeGroupsAreAnsweredOrRefused) {
  Random random(7);
  // Both 50! and its half have 65 digits, so the length fits either group.
  EXPECT_EQ(order({shuffled(random, 50), shuffled(random, 50)}, 50, 5'000'000).size(), 65u);  // 50! or its half
  EXPECT_EQ(order({shuffled(random, 1000), shuffled(random, 1000)}, 1000, 1'000'000), "! out of steps");
  EXPECT_EQ(order({rotation(100'000)}, 100'000, 1'000'000), too_large);
  // With 0 steps allowed, the refusal for size shows that the degree is checked before steps are
  // spent.
  EXPECT_EQ(order({}, UINT32_MAX, 0), too_large);
  EXPECT_EQ(order({}, 1 << 26, 0), "1");
  // The chain itself is built here; it is the listing of 11! = 39,916,800 elements that is
  // refused.
  EXPECT_EQ(refusal(BsgsChain::from_generators(symmetric(11), 11)->all_elements()), too_large);
}

}  // namespace
}  // namespace morvex_engine::algebra
