/*
 * Plays a session of group requests against a single table and compares each answer, turned into a
 * line of text, with the line expected. The rows lean on one another: numbers for groups,
 * subgroups and maps are handed out in the order of registration, and later rows name what earlier
 * ones made. A request goes first to the entry point that may not change the table, then to the
 * mutating one with a step budget that grows until it finishes, so an attempt cut short must leave
 * nothing behind that changes the next. A second test brackets the step price of deciding whether
 * a group with many generators is abelian.
 */
#include "morvex-engine/src/domains/group/result.hpp"

#include <gtest/gtest.h>

#include "morvex-engine/tests/domains/algebra/permutations.hpp"

namespace morvex_engine::group {
namespace {

using algebra::given;
using algebra::refusal;
using algebra::said;
using algebra::symmetric;
using Request = GroupRequest;

// Tries the alternatives of the answer one by one and ends with Integer, where std::get throws if
// the answer holds something else. An alternative added to GroupResult therefore needs its own
// branch here.
std::string text(const GroupResult& result) {
  if (!result) return refusal(result);
  if (const auto* record = std::get_if<GroupRecord>(&*result)) {
    return "group " + said(record->group.value) + " of order " + said(record->order.value()) + " on " +
           said(record->descriptor.degree);
  }
  if (const auto* element = std::get_if<GroupElement>(&*result)) {
    // The text shows just the group's number, so a presentation that disagrees with it is caught
    // here and not by the comparison of strings.
    EXPECT_EQ(element->presentation.value, element->group.value);
    return said(std::get<Permutation>(element->repr).images) + " in " + said(element->group.value) + ", kind " +
           said(element->presentation_kind);
  }
  if (const auto* record = std::get_if<SubgroupRecord>(&*result)) {
    return "subgroup " + said(record->id.value) + " of " + said(record->parent.value);
  }
  if (const auto* map = std::get_if<AlgebraMapId>(&*result)) return "map " + said(map->value);
  if (const auto* flag = std::get_if<bool>(&*result)) return *flag ? "yes" : "no";
  return said(std::get<Integer>(*result));
}

// The 9 is a mark to be followed through an operation: Inverse must hand it on ("kind 9"), while
// Multiply and the maps must answer with kind 0. The presentation takes the group's number, so
// rows that need the two to differ spell the element out in full.
GroupElement in(GroupId group, GroupElementRepr repr) {
  return {std::move(repr), 9, group, GroupPresentationId(group.value)};
}
GroupElement in(GroupId group, std::vector<uint32_t> images) { return in(group, Permutation{std::move(images)}); }

// The numbers below are predictions. The two registrations take groups 0 and 1, the two subgroups
// also become groups 2 and 3, and the quotient becomes group 4. The first homomorphism is map 3,
// because three map numbers are gone by then, as many as there were subgroups and quotients. A row
// that registers something, put in or taken out, shifts the numbers after it.
TEST(GroupRequests, OneSessionOfAnswersAndRefusals) {
  const GroupId s4(0), s3(1), four(2), nobody(50);
  const SubgroupId normal(0), skew(1);
  const AlgebraMapId inclusion(0), onto(3);
  const Handle handle{1};
  const std::string invalid = "! GROUP_ELEMENT_INVALID group ", mismatch = "! GROUP_MISMATCH group";
  const std::string immutable = "! UNSUPPORTED_OPERATION group register_requires_mutable_table";
  const std::string abstract = "! UNSUPPORTED_OPERATION group 50 abstract_descriptor_not_computable";
  // Order matters within the table: the same projection is refused before the Quotient row and
  // answered after it. Products apply the right factor first: [1 2 0] times [1 0 2] sends 0 to 1
  // and then to 2, which gives [2 1 0]. The first subgroup has 4 members, so its quotient has 24 /
  // 4 = 6 elements and acts on 6 points. Rows with several faults fix which is reported: for a
  // projection the unknown subgroup comes first, then the wrong group, then the handle.
  const struct {
    Request request;
    std::string want;
  } cases[] = {
      {{Request::RegisterAbstract{6}}, immutable},
      {{Request::RegisterPermutationGroup{given(symmetric(4)), 4}}, "group 0 of order 24 on 4"},
      {{Request::RegisterPermutationGroup{given(symmetric(3)), 3}}, "group 1 of order 6 on 3"},
      {{Request::Order{s4}}, "24"},
      {{Request::Order{nobody}}, "! UNSUPPORTED_OPERATION group 50 unknown_group"},

      {{Request::Multiply{in(s3, {1, 2, 0}), in(s3, {1, 0, 2})}}, "[2 1 0] in 1, kind 0"},
      {{Request::Multiply{in(nobody, {0}), in(s3, {0})}}, abstract},
      {{Request::Multiply{in(s3, {0}), {handle, 0, s4, GroupPresentationId(1)}}}, mismatch},
      {{Request::Multiply{in(s3, {0}), {handle, 0, s3, GroupPresentationId(0)}}}, mismatch},
      {{Request::Multiply{in(s3, {0}), in(s3, handle)}}, invalid + "multiply_repr_mismatch"},
      {{Request::Multiply{in(s3, {0, 1, 2}), in(s3, {0, 1, 3})}}, "! PERMUTATION_INVALID group image_out_of_range"},
      {{Request::Inverse{in(s3, {1, 2, 0})}}, "[2 0 1] in 1, kind 9"},
      {{Request::Inverse{in(nobody, handle)}}, abstract},
      {{Request::Inverse{in(s3, handle)}}, invalid + "inverse_unsupported_repr"},
      {{Request::Inverse{in(s3, {1, 1, 0})}}, "! PERMUTATION_INVALID group not_bijective"},

      {{Request::Subgroup{{{{1, 0, 3, 2}}, {{2, 3, 0, 1}}}, s4}}, "subgroup 0 of 0"},
      {{Request::Subgroup{{{{1, 0, 2, 3}}, {{1, 0, 2, 3}}, {{0, 1, 3, 2}}, {{2, 3, 0, 1}}}, s4}}, "subgroup 1 of 0"},
      {{Request::Inverse{in(four, {1, 2, 0, 3})}}, "[2 0 1 3] in 2, kind 9"},  // though it is no member
      {{Request::IsAbelian{four}}, "yes"},
      {{Request::IsAbelian{GroupId(3)}}, "no"},
      {{Request::IsAbelian{nobody}}, "! UNSUPPORTED_OPERATION group is_abelian"},
      {{Request::IsNormal{normal}}, "yes"},
      {{Request::IsNormal{skew}}, "no"},

      {{Request::ProjectQuotient{in(s4, {2, 1, 3, 0}), normal}}, invalid + "quotient_not_registered"},
      {{Request::Quotient{skew}}, "! GROUP_NOT_NORMAL group quotient"},
      {{Request::Quotient{normal}}, "group 4 of order 6 on 6"},
      {{Request::ProjectQuotient{in(s4, {2, 1, 3, 0}), normal}}, "[4 5 1 0 3 2] in 4, kind 0"},
      {{Request::ProjectQuotient{in(s4, handle), SubgroupId(7)}}, "! UNSUPPORTED_OPERATION group unknown_subgroup 7"},
      {{Request::ProjectQuotient{in(four, handle), normal}}, mismatch},
      {{Request::ProjectQuotient{in(s4, handle), normal}}, invalid + "quotient_not_permutation"},

      {{Request::Homomorphism{{{{2, 1, 0}}, {{0, 2, 1}}}, s4, s3}}, "map 3"},
      {{Request::ApplyHomomorphism{in(s4, {2, 0, 1, 3}), onto}}, "[1 2 0] in 1, kind 0"},
      {{Request::ApplyHomomorphism{in(four, {0, 1, 2, 3}), inclusion}}, invalid + "unknown_homomorphism"},
      {{Request::ApplyHomomorphism{in(s3, handle), onto}}, mismatch},
      {{Request::ApplyHomomorphism{in(s4, handle), onto}}, invalid + "homomorphism_not_permutation"},
      {{Request::ApplyHomomorphism{in(s4, {0, 1, 2}), onto}}, "! PERMUTATION_INVALID group image_length"},
      {{Request::Homomorphism{{{{1, 0, 2}}, {{0, 1, 2}}}, four, s3}}, "map 4"},
      {{Request::ApplyHomomorphism{in(four, {1, 0, 2, 3}), AlgebraMapId(4)}}, invalid + "unknown_preimage"},
  };
  GroupTable table;
  for (size_t row = 0; const auto& [request, want] : cases) {
    SCOPED_TRACE(row++);
    // These are positions in the request variant, of the kinds that add to the table. They must be
    // adjusted if its alternatives are reordered. The read-only entry point has to refuse such a
    // request even where the mutating one would refuse it for another reason, as with the quotient
    // by a subgroup that isn't normal.
    const bool registers = std::ranges::count(std::array<size_t, 4>{1, 6, 8, 9}, request.value.index()) > 0;
    EXPECT_EQ(text(execute_group_with_table(request, table)), registers ? immutable : want);
    // Wherever the steps end, there is the right answer or none.
    std::string answer = "! out of steps";
    // Each attempt gets one step more than the last, so the request is interrupted at each point
    // where its budget can run out. Had a broken-off attempt used up a number, the final answer
    // would carry a higher one than expected. The bound ends the loop for a request that doesn't
    // finish, and the comparison below then fails.
    for (uint64_t budget = 0; answer == "! out of steps" && budget < 10'000; ++budget) {
      std::optional<uint64_t> steps = budget;
      answer = text(execute_group_with_table_mut(request, table, StepMeter(steps)));
    }
    EXPECT_EQ(answer, want);
  }
}

// The generators are powers of one rotation, so they commute and no early counterexample can end
// the search. A hundred generators make 100 * 99 / 2 = 4950 pairs. The two budgets enclose the
// price: 30,000 steps must fall short and 50,000 must suffice, so work left uncharged and work
// charged far too high both show up.
TEST(GroupRequests, EveryPairOfGeneratorsIsPaidFor) {
  algebra::Perms turns{algebra::rotation(100)};
  while (turns.size() < 100) turns.push_back(algebra::RawPerm::compose(turns.back(), turns.front()).value());
  GroupTable table;
  // The group is registered directly and without a meter, so the budgets below are spent on the
  // question alone.
  const Request request{Request::IsAbelian{table.permutation_group(100, given(turns)).value()}};
  std::optional<uint64_t> steps = 30'000;
  EXPECT_EQ(text(execute_group_with_table(request, table, StepMeter(steps))), "! out of steps");
  // The budget is set anew, so that the second call doesn't depend on what the first left of it.
  steps = 50'000;
  EXPECT_EQ(text(execute_group_with_table(request, table, StepMeter(steps))), "yes");
}

}  // namespace
}  // namespace morvex_engine::group
