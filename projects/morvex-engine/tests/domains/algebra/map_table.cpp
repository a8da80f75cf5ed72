/*
 * Tests the store of maps by itself, with ids for groups, subgroups and fields made up on the
 * spot. Maps are numbered in one sequence from zero, and the tests settle when a registration
 * gives back an earlier number: inclusions and projections are reused per subgroup, Frobenius
 * powers per extension and exponent, and homomorphisms not at all.
 */
#include "morvex-engine/src/domains/algebra/map_table.hpp"

#include <gtest/gtest.h>

#include "morvex-engine/tests/domains/algebra/outcomes.hpp"

namespace morvex_engine::algebra {
namespace {

const GroupId small(1), large(2);
using Proven = PropertyState<std::monostate>::Proven;

TEST(MapTable, InclusionsAndProjectionsAreMadeOncePerSubgroup) {
  MapTable maps;
  const SubgroupId subgroup(4);
  // The second run must get the same numbers, and the inclusion and projection of one subgroup
  // must not be taken for each other.
  for (int run = 0; run < 2; ++run) {
    EXPECT_EQ(maps.register_subgroup_inclusion(subgroup, small, large, {}, {}), AlgebraMapId(0));
    EXPECT_EQ(maps.register_quotient_projection(subgroup, large, GroupId(3), {}, {}), AlgebraMapId(1));
  }
  EXPECT_EQ(maps.size(), 2u);
  EXPECT_EQ(maps.quotient_group(subgroup), GroupId(3));
  EXPECT_EQ(maps.quotient_group(SubgroupId(0)), std::nullopt);

  AlgebraMap inclusion{{Proven{{"degree_check"}, {}}}, MapCheck::DegreeCheck, small, large, AlgebraMapId(0),
                       MapKind::SubgroupInclusion};
  EXPECT_TRUE(*maps.map(AlgebraMapId(0)) == inclusion);
  EXPECT_EQ(std::get<Proven>(maps.map(AlgebraMapId(1))->proof.value).witness.text, "generator_relations");
  // Changes the local copy alone, to show that a map without a proof is refused.
  inclusion.proof = {};
  EXPECT_EQ(refusal(inclusion.require_proven()), "! UNSUPPORTED_OPERATION algebra 0 map_not_proven");
}

TEST(MapTable, HomomorphismsAreNewEachTimeAndComparedByContent) {
  MapTable maps;
  const std::vector<uint32_t> stay{0, 1}, swap{1, 0};
  const auto map = [&](GroupId source, GroupId target, Images image) {
    ElementTable table(2, 2, 2);
    table.add(stay, stay);
    table.add(swap, image);
    return maps.register_group_homomorphism(source, target, {}, {}, std::move(table));
  };
  const AlgebraMapId first = map(small, large, swap), second = map(small, large, swap);
  EXPECT_NE(first, second);
  EXPECT_EQ(maps.homomorphism_target(second), large);
  // A permutation of three points has no image under a map whose elements have two.
  EXPECT_FALSE(maps.homomorphism_image(first, std::vector<uint32_t>{1, 0, 2}));
  EXPECT_TRUE(maps.same_homomorphism(first, second));
  // Each differs from the first in one respect: images, source or target. The last id was never
  // registered.
  for (AlgebraMapId other :
       {map(small, large, stay), map(large, large, swap), map(small, small, swap), AlgebraMapId(9)}) {
    EXPECT_FALSE(maps.same_homomorphism(first, other)) << other;
  }
}

TEST(MapTable, AFrobeniusPowerIsMadeOncePerExtension) {
  MapTable maps;
  const FieldId field(3);
  const auto power = [&](uint32_t extension, uint32_t k) {
    return maps.register_frobenius_automorphism(ExtensionId(extension), field, FieldPresentationId(3), k).value;
  };
  // The braces fix the order of the calls. Power 1 of another extension is a new map even over the
  // same field, while repeating power 1 of extension 0 gives 1 again.
  EXPECT_EQ((std::vector{power(0, 0), power(0, 1), power(0, 2), power(1, 1), power(0, 1)}),
            (std::vector{0u, 1u, 2u, 3u, 1u}));
  EXPECT_EQ(maps.size(), 4u);
  EXPECT_EQ(maps.automorphism(AutomorphismId(2))->power, 2u);
  // All four maps were registered for this one field, and the lookup gives the latest.
  EXPECT_EQ(maps.embedding(field, field)->id, AlgebraMapId(3));
}

}  // namespace
}  // namespace morvex_engine::algebra
