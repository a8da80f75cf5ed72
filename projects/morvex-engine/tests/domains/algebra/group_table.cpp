/*
 * Exercises the registration of permutation groups, their subgroups, quotients and homomorphisms,
 * and the maps that come with them. Small groups are compared with complete lists of their
 * elements made by closure, large ones with known orders and signs. Ids are handed out in order
 * from zero, so many tests name an entry by the number its place in the sequence gives it. Other
 * tests count the entries before and after a refused or interrupted call to show that nothing was
 * left behind.
 */
#include "morvex-engine/src/domains/algebra/group_table.hpp"

#include <gtest/gtest.h>

#include <functional>
#include <map>

#include "morvex-engine/tests/domains/algebra/permutations.hpp"
#include "morvex-engine/tests/support/scarce_memory.hpp"

namespace morvex_engine::algebra {
namespace {

// Shortcuts that unwrap results at once, for input that has to succeed. A test that expects a
// refusal calls the inherited methods itself.
struct Groups : GroupTable {
  // The degree is taken from the first generator, so an empty list throws here. Groups without
  // generators go through permutation_group with an explicit degree.
  GroupId group(const Perms& generators) {
    return permutation_group(static_cast<uint32_t>(generators.at(0).images.size()), given(generators)).value();
  }
  SubgroupId subgroup(GroupId parent, const Perms& generators) {
    return subgroup_from_generators(parent, given(generators)).value();
  }
  const Perms& generators(GroupId group) const { return permutation_spec(group)->generators; }
  // Groups, subgroups and maps, in this order.
  std::array<size_t, 3> sizes() const { return {group_count(), subgroup_count(), maps().size()}; }
};

// (0 1)(2 3) and (0 2)(1 3), whose product is the third double transposition. They generate a
// normal subgroup of order 4 in the symmetric group on four points, leaving a quotient of order 6.
const Perms four_group = {{{1, 0, 3, 2}}, {{2, 3, 0, 1}}};
// In the order that symmetric lists them: a rotation of odd length is an even permutation and goes
// to the identity, while the transposition goes to the swap.
const Perms signs = {{{0, 1}}, {{1, 0}}};  // of the generators of a symmetric group of odd degree

TEST(GroupTable, InternsByDegreeAndListOfGenerators) {
  Groups table;
  const RawPerm turn{{1, 2, 0}}, swap{{1, 0, 2}};
  // All three lists generate the same group of order 6, yet get separate ids: neither the order of
  // generators nor a repeated one is normalised. The fourth call, with the first list again, finds
  // id 0.
  EXPECT_EQ(table.group({turn, swap}), GroupId(0));
  EXPECT_EQ(table.group({swap, turn}), GroupId(1));
  EXPECT_EQ(table.group({turn, swap, swap}), GroupId(2));
  EXPECT_EQ(table.group({turn, swap}), GroupId(0));
  EXPECT_EQ(table.permutation_group(0, {}).value(), GroupId(3));
  EXPECT_EQ(table.permutation_group(1, {}).value(), GroupId(4));
  EXPECT_TRUE(table.group_record(GroupId(1)).value() == GroupRecord(6, {3}, GroupId(1), GroupPresentationId(1)));

  // Subgroups are new each time; the group behind them and a quotient are not.
  const SubgroupId first = table.subgroup(GroupId(0), {turn}), second = table.subgroup(GroupId(0), {turn});
  // The group generated by turn is registered once, as group 5, but each subgroup brings its own
  // inclusion map. The second subgroup therefore has map 1.
  EXPECT_TRUE(*table.subgroup_record(second) == SubgroupRecord(SubgroupId(1), GroupId(0), GroupId(5), AlgebraMapId(1)));
  EXPECT_EQ(table.subgroup_record(first)->group, GroupId(5));
  for (SubgroupId subgroup : {first, first, second}) EXPECT_EQ(table.quotient_group(subgroup).value(), GroupId(6));
  // Five groups asked for, one behind the two subgroups and one quotient make seven. The four maps
  // are two inclusions and two projections; asking for the quotient of first twice added nothing.
  EXPECT_EQ(table.sizes(), (std::array<size_t, 3>{7, 2, 4}));
}

TEST(GroupTable, KnownQuotients) {
  // The quotient's generators are the parent's generators acting on the cosets, which are numbered
  // by their least elements. Over the trivial subgroup of the symmetric group on three points the
  // cosets are the six elements in ascending order: the rotation is element 3 and sends element 0
  // to itself, so its first image is 3. The last row has the alternating group on 20 points as its
  // normal subgroup, far too large to list, and both parent generators are odd.
  const std::tuple<Perms, Perms, const char*> cases[] = {
      {symmetric(3), symmetric(3), "[[0] [0]]"},
      {symmetric(3), {rotation(3)}, "[[0 1] [1 0]]"},
      {symmetric(3), {}, "[[3 2 5 4 0 1] [2 3 0 1 5 4]]"},
      {symmetric(4), four_group, "[[5 4 3 2 1 0] [1 0 4 5 2 3]]"},
      {symmetric(20), {cycles(20, {{0, 1, 2}}), rotation(20, 1)}, "[[1 0] [1 0]]"},
  };
  for (const auto& [parent, normal, want] : cases) {
    Groups table;
    const SubgroupId subgroup = table.subgroup(table.group(parent), normal);
    EXPECT_EQ(said(table.generators(table.quotient_group(subgroup).value())), want);
  }
}

TEST(GroupTable, NormalityAndCosetsAgreeWithListedGroups) {
  Random random;
  for (uint32_t round = 0; round < 160; ++round) {
    // Degrees 0 to 7, each met in twenty rounds, so the empty permutation and the single point are
    // covered too.
    const uint32_t degree = round % 8;
    const Perms generators = random_generators(random, degree);
    const std::set<RawPerm> whole = closure(generators, degree);
    Perms inner(random.below(3));
    for (RawPerm& generator : inner) generator = random_member(random, whole);
    // Starting at 6 skips the loop and leaves the subgroup as drawn. Otherwise conjugates are
    // appended while the loop walks the same list, so conjugates of conjugates are taken as well.
    // The cap of six keeps it finite: two members and three generators give at most 2 + 6 * 3 = 20
    // entries.
    for (size_t i = random.one_in(2) ? 0 : 6; i < inner.size() && i < 6; ++i) {  // conjugates make it normal, mostly
      for (const RawPerm& g : generators) inner.push_back(g * inner[i] * RawPerm::inverse(g));
    }
    const std::set<RawPerm> part = closure(inner, degree);
    SCOPED_TRACE(said(generators) + " over " + said(inner));

    Groups table;
    const SubgroupId subgroup = table.subgroup(table.permutation_group(degree, given(generators)).value(), inner);
    // The definition, checked on listed elements. Conjugating by the generators is enough, because
    // in a finite group every element is a product of them.
    const bool normal = std::ranges::all_of(generators, [&](const RawPerm& g) {
      return std::ranges::all_of(part, [&](const RawPerm& h) { return part.contains(g * h * RawPerm::inverse(g)); });
    });
    ASSERT_EQ(table.is_normal_subgroup(subgroup).value(), normal);
    // Past 400 cosets the verdict on normality is all that is compared. The symmetric group on
    // seven points over the trivial subgroup would have 5040.
    if (whole.size() / part.size() > 400) continue;
    if (normal) {
      const GroupId quotient = table.quotient_group(subgroup).value();
      EXPECT_EQ(table.order(quotient)->to_u64(), whole.size() / part.size());
      // Generator i of the quotient must be the projection of the parent's generator i, even where
      // two of them project to the same permutation.
      for (size_t i = 0; i < generators.size(); ++i) {
        EXPECT_EQ(said(table.project_quotient(subgroup, generators[i])), said(table.generators(quotient)[i]));
      }
    }

    // In ascending order, the first element without a coset is the least of a new one.
    std::map<RawPerm, uint32_t> coset_of;
    // Holds one representative per coset, and its index is the number of the coset. The coset is
    // entered in the map before its representative is pushed, so the size at that moment is the
    // new number.
    Perms least;
    for (const RawPerm& element : whole) {
      if (coset_of.contains(element)) continue;
      // These are left cosets, so that multiplying by a on the left moves whole cosets onto whole
      // cosets.
      for (const RawPerm& h : part) coset_of[element * h] = static_cast<uint32_t>(least.size());
      least.push_back(element);
    }
    const RawPerm a = random_member(random, whole), b = random_member(random, whole);
    const auto project = [&](const RawPerm& x) { return table.project_quotient(subgroup, x).value(); };
    RawPerm action;
    // The expected projection of a, built by hand: position i holds the coset into which a carries
    // representative i. This is well defined for a subgroup that is not normal too, and so these
    // checks run for both kinds.
    for (const RawPerm& representative : least) action.images.push_back(coset_of.at(a * representative));
    EXPECT_EQ(said(project(a)), said(action));
    // Projecting must respect products, with the right factor acting first on both sides.
    EXPECT_EQ(said(project(a * b)), said(project(a) * project(b)));
  }
}

// Images give a homomorphism exactly when the pairs of generator and image generate a group no larger than the source.
TEST(GroupTable, HomomorphismsAreThoseWhoseGraphIsAGroup) {
  Random random;
  // Puts two permutations on disjoint points by shifting the second past the first: [1 0] and [0 2
  // 1] become [1 0 2 4 3].
  const auto side_by_side = [](RawPerm x, const RawPerm& y) {
    const auto degree = static_cast<uint32_t>(x.images.size());
    for (uint32_t image : y.images) x.images.push_back(degree + image);
    return x;
  };
  for (uint32_t round = 0; round < 300; ++round) {
    // Source degrees 0 to 5 with target degrees 2 and 3 form twelve combinations, each met 25
    // times.
    const uint32_t from = round % 6, to = 2 + round / 6 % 2;
    const Perms generators = random_generators(random, from);
    Perms images, pairs;
    for (const RawPerm& generator : generators) {
      images.push_back(shuffled(random, to));
      pairs.push_back(side_by_side(generator, images.back()));
    }
    SCOPED_TRACE(said(pairs));
    // The graph projects onto the source, so it is never smaller. An equal size means one image
    // per element. A swap paired with a 3-cycle generates six pairs over a source of two elements,
    // which is no function.
    const std::set<RawPerm> elements = closure(generators, from), graph = closure(pairs, from + to);

    Groups table;
    const GroupId source = table.permutation_group(from, given(generators)).value();
    const auto map = table.homomorphism_from_generator_images(source, table.group(symmetric(to)), given(images));
    ASSERT_EQ(refusal(map),
              graph.size() == elements.size() ? "none" : "! GROUP_ELEMENT_INVALID group homomorphism_relation_failed");
    if (!map) continue;
    // Generators alone would not show that the image of a product is worked out correctly, so each
    // element of the source is looked up.
    for (const RawPerm& x : elements) {
      EXPECT_TRUE(graph.contains(side_by_side(x, table.apply_homomorphism(*map, x.images).value())));
    }
  }
}

TEST(GroupTable, RefusalsLeaveItAsItWas) {
  Groups table;
  const GroupId s2 = table.group(symmetric(2)), s3 = table.group(symmetric(3)), turns = table.group({rotation(3)});
  // An id beyond those registered here, for the refusals of unknown groups.
  const GroupId s20 = table.group(symmetric(20)), nobody(77);
  // A single transposition is not normal in the symmetric group on three points. The trivial
  // subgroup of the one on 20 points is normal, but has 20! cosets.
  const SubgroupId skew = table.subgroup(s3, {{{1, 0, 2}}}), trivial = table.subgroup(s20, {});
  const SubgroupId of_turns = table.subgroup(turns, {}), of_s8 = table.subgroup(table.group(symmetric(8)), {});
  // Few cosets, but long representatives.
  const SubgroupId wide =
      table.subgroup(table.group({cycles(14'000, {{0, 1, 2, 3, 4, 5, 6}}), cycles(14'000, {{0, 1}})}), {});
  // A group of one element on 67,108,864 points: without any generators, its degree alone has to
  // be enough for a refusal.
  const GroupId widest = table.permutation_group(1 << 26, {}).value();
  // Taken after the setup, so that the comparison at the end covers nothing but the calls that are
  // refused.
  const auto before = table.sizes();

  std::optional<uint64_t> steps;
  // Refills the one budget before each use. With no steps granted, the quotient rows show that a
  // size is refused before any metered work begins; otherwise they would read "! out of steps".
  const auto budget = [&](uint64_t left) { return steps = left, StepMeter(steps); };
  const auto map = [&](GroupId source, GroupId target, const Perms& images) {
    return refusal(table.homomorphism_from_generator_images(source, target, given(images), budget(1'000'000)));
  };
  const std::string unknown = "! UNSUPPORTED_OPERATION group 77 unknown_group";
  const std::string invalid = "! GROUP_ELEMENT_INVALID group ", limit = "! NUMERIC_RESOURCE_LIMIT group ";
  // Several rows contain two faults and fix which is named. A malformed permutation is reported
  // before one outside the parent, and before a wrong number of images; that number in turn comes
  // before membership in the target. The row that runs out of steps has valid images, as both
  // generators of the symmetric group on 20 points are odd. Map 0 is the inclusion of skew, for
  // which no images of elements can be looked up.
  const std::pair<std::string, std::string> cases[] = {
      {refusal(table.permutation_group(3, given({{{0, 2, 1}}, {{0, 0, 1}}, {{0}}}))),
       "! PERMUTATION_INVALID group not_bijective"},
      {refusal(table.permutation_group(UINT32_MAX, {})), limit + "chain_too_large"},
      {refusal(table.order(nobody)), unknown},
      {refusal(table.ensure_computable(nobody)), "! UNSUPPORTED_OPERATION group 77 abstract_descriptor_not_computable"},
      {refusal(table.subgroup_from_generators(nobody, given({{{5}}}))), unknown},
      {refusal(table.subgroup_from_generators(turns, given({{{1, 0, 2}}}))), invalid + "generator_not_in_parent"},
      {refusal(table.subgroup_from_generators(turns, given({{{1, 0, 2}}, {{0}}}))),
       "! PERMUTATION_INVALID group image_length"},
      {refusal(table.quotient_group(SubgroupId(9))), "! UNSUPPORTED_OPERATION group unknown_subgroup 9"},
      {refusal(table.quotient_group(skew)), "! GROUP_NOT_NORMAL group quotient"},
      {refusal(table.quotient_group(trivial, budget(0))), limit + "quotient_too_large"},
      {refusal(table.quotient_group(of_s8, budget(0))), limit + "quotient_too_large"},
      {refusal(table.quotient_group(wide, budget(0))), limit + "quotient_too_large"},
      {refusal(table.project_quotient(of_turns, {{1, 0, 2}})), invalid + "element_not_in_parent"},
      {refusal(table.project_quotient(trivial, rotation(20))), limit + "quotient_too_large"},
      {map(nobody, GroupId(78), {}), unknown},
      {map(turns, s2, {{{0}}, {{0}}}), "! PERMUTATION_INVALID group image_length"},
      {map(s2, turns, {{{1, 0, 2}}}), invalid + "generator_image_count"},
      {map(turns, turns, {{{1, 0, 2}}}), invalid + "image_not_in_target"},
      {map(turns, s2, {{{1, 0}}}), invalid + "homomorphism_relation_failed"},
      {map(s20, s3, {{{1, 2, 0}}, {{0, 1, 2}}}), invalid + "homomorphism_relation_failed"},
      {map(s20, s2, {{{1, 0}}, {{1, 0}}}), "! out of steps"},
      {map(widest, s2, {}), limit + "homomorphism_too_large"},
      {refusal(table.apply_homomorphism(AlgebraMapId(0), rotation(3).images)), invalid + "unknown_preimage"},
  };
  for (size_t row = 0; const auto& [got, want] : cases) {
    SCOPED_TRACE(row++);
    EXPECT_EQ(got, want);
  }
  // Checked after the whole table, since its rows have already run when the list of cases was
  // built.
  EXPECT_EQ(table.sizes(), before);
}

// Each registration with fewer steps, and with less memory, than it needs.
TEST(GroupTable, ARegistrationHappensWholeOrNotAtAll) {
  // The 5-cycle and the 3-cycle on points 2, 3 and 4 generate the alternating group, of order 60.
  const auto s5 = given(symmetric(5)), even = given({rotation(5), rotation(5, 2)}), images = given(signs);
  // The order matters, because each step uses ids made by earlier ones: group 0 is the parent,
  // subgroup 0 lies in it, and its quotient becomes group 2, which then serves as the
  // homomorphism's target.
  const std::function<std::string(Groups&, StepMeter)> registrations[] = {
      [&](Groups& table, StepMeter meter) { return refusal(table.permutation_group(5, s5, meter)); },
      [&](Groups& table, StepMeter meter) { return refusal(table.subgroup_from_generators(GroupId(0), even, meter)); },
      [&](Groups& table, StepMeter meter) { return refusal(table.quotient_group(SubgroupId(0), meter)); },
      [&](Groups& table, StepMeter meter) {
        return refusal(table.homomorphism_from_generator_images(GroupId(0), GroupId(2), images, meter));
      },
  };
  // One table per kind of shortage, so that what completes in one does not shorten the work in the
  // other.
  Groups short_of_steps, short_of_memory;
  for (const auto& registration : registrations) {
    // Serves for both tables: each has completed the same registrations when a new one starts.
    const auto before = short_of_steps.sizes();
    for (uint64_t budget = 0;; ++budget) {
      std::optional<uint64_t> steps = budget;
      const std::string failure = registration(short_of_steps, StepMeter(steps));
      // Success with a budget of zero does not end the loop but fails the assertion below, so each
      // registration has to spend at least one step.
      if (failure == "none" && budget > 0) break;
      ASSERT_EQ(failure, "! out of steps");
      ASSERT_EQ(short_of_steps.sizes(), before);
    }
    for (size_t left = 0;; ++left) {
      try {
        // Declared inside the try block, so the shortage is over before the handler runs and the
        // assertions can allocate.
        ScarceMemory scarce(left);
        if (registration(short_of_memory, {}) == "none") break;
      } catch (const std::bad_alloc&) {
        // The group behind a subgroup or a quotient may stay, and is found again.
        ASSERT_EQ(short_of_memory.subgroup_count(), before[1]);
        ASSERT_EQ(short_of_memory.maps().size(), before[2]);
      }
      // Ends the search if the registration never succeeds, however much it is given.
      ASSERT_LT(left, 10'000u);
    }
  }
  for (const Groups* table : {&short_of_steps, &short_of_memory}) {
    // Parent, subgroup and quotient are the three groups; inclusion, projection and homomorphism
    // are the three maps. Both tables must end up alike in spite of all the failed attempts.
    EXPECT_EQ(table->sizes(), (std::array<size_t, 3>{3, 1, 3}));
    EXPECT_EQ(said(table->order(GroupId(1))), "60");
    // A cycle of four points is odd, so it swaps the two cosets, and the sign map in the next
    // check swaps as well.
    EXPECT_EQ(said(table->project_quotient(SubgroupId(0), rotation(5, 1))), "[1 0]");
    EXPECT_EQ(said(table->apply_homomorphism(AlgebraMapId(2), rotation(5, 1).images)), "[1 0]");
  }
}

TEST(GroupTable, TheLargestQuotientThatIsAllowedGetsItsChain) {
  Groups table;
  // Disjoint cycles commute, so the group has first * second elements, and over the trivial
  // subgroup as many cosets: 64 * 128 = 8192 is accepted and 3 * 2731 = 8193 is refused.
  const auto over_nothing = [&](uint32_t first, uint32_t second) {  // two cycles side by side
    std::vector<uint32_t> points(first);
    std::iota(points.begin(), points.end(), 0u);
    const GroupId parent = table.group({cycles(first + second, {points}), rotation(first + second, first)});
    std::optional<uint64_t> steps = 99'000'000;  // asked again, it is only looked up
    const Result<GroupId> quotient = table.quotient_group(table.subgroup(parent, {}), StepMeter(steps));
    return quotient ? said(table.order(*quotient)) : refusal(quotient);
  };
  EXPECT_EQ(over_nothing(64, 128), "8192");
  EXPECT_EQ(over_nothing(3, 2731), "! NUMERIC_RESOURCE_LIMIT group quotient_too_large");  // one more
}

// A request has 100 million steps, and its answer is computed twice.
TEST(GroupTable, LargeRegistrationsFitTheStepsOfARequest) {
  Groups table;
  // Twice 45 million is 90 million, which leaves a tenth of the request for everything else.
  std::optional<uint64_t> steps = 45'000'000;
  const auto quotient = table.quotient_group(table.subgroup(table.group(symmetric(7)), {}), StepMeter(steps));
  ASSERT_EQ(refusal(quotient), "none");
  EXPECT_EQ(said(table.order(*quotient)), "5040");

  // Filled again, so that the homomorphism is measured apart from the quotient.
  steps = 45'000'000;
  const GroupId s9 = table.group(symmetric(9)), s2 = table.group(signs);
  const auto sign = table.homomorphism_from_generator_images(s9, s2, given(signs), StepMeter(steps));
  ASSERT_EQ(refusal(sign), "none");
  // The points 3 to 8 form a cycle of six, an odd permutation.
  EXPECT_EQ(said(table.apply_homomorphism(*sign, rotation(9, 3).images)), "[1 0]");
}

}  // namespace
}  // namespace morvex_engine::algebra
