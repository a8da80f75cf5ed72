/*
 * Tests the small value types: identifiers that don't mix, conditions whose equality depends on
 * their kind, and index forms that own what they nest.
 */
#include <gtest/gtest.h>

#include <type_traits>

#include "morvex-types/src/assumption.hpp"
#include "morvex-types/src/index_spec.hpp"
#include "morvex-types/src/pattern_ids.hpp"

namespace morvex_types {
namespace {

TEST(Ids, AreNumbersOfTheirOwnType) {
  EXPECT_EQ(to_string(TermId(4000000)), "TermId(4000000)");
  EXPECT_EQ(to_string(CompiledRuleId(0)), "CompiledRuleId(0)");
  EXPECT_LT(SymbolId(1), SymbolId(2));
  // An explicit constructor from a number alone would still let one identifier build another if
  // identifiers converted to numbers; these lines rule that out.
  static_assert(!std::is_convertible_v<TermId, SymbolId> && !std::is_constructible_v<TermId, SymbolId> &&
                !std::is_convertible_v<int, TermId>);
  static_assert(sizeof(TermId) == 4 && sizeof(MatrixRef) == 8 && std::is_trivially_copyable_v<TermRef>);
}

TEST(Condition, TheRightSideCountsForRelationsOnly) {
  for (std::uint32_t number = 0; number < 14; ++number) {
    const auto kind = static_cast<ConditionKind>(number);
    const Condition condition{kind, 1, 2, true};
    // Kinds 0 to 5 are the relations, where 2 and 3 on the right differ. From 6 on the right side
    // is ignored and the two are equal.
    EXPECT_EQ((condition == Condition{kind, 1, 3, true}), number >= 6) << as_str(kind);
    EXPECT_NE(condition, (Condition{kind, 2, 2, true}));
    EXPECT_NE(condition, (Condition{kind, 1, 2, false}));
  }
  EXPECT_NE((Condition{ConditionKind::Real, 1, 0, true}), (Condition{ConditionKind::Complex, 1, 0, true}));
}

TEST(IndexSpec, CopiesDeeply) {
  using I = IndexSpec;
  const I original{I::Nested{{I{I::Nested{{I{I::Span{9, 1, -2}}, I{I::All{}}}}}, I{I::FromEnd{0}}}}};
  I copy = original;
  EXPECT_EQ(copy, original);
  // Goes through the outer list to the inner one, whose first index is the span. Changing its step
  // from -2 to 2 must leave the original alone.
  auto& inner = std::get<I::Nested>(std::get<I::Nested>(copy.form).indices[0].form);
  std::get<I::Span>(inner.indices[0].form).step = 2;
  EXPECT_NE(copy, original);
  // Equal contents aren't enough: the alternatives of the variant must agree as well.
  EXPECT_NE(I{I::Position{1}}, I{I::Linear{1}});
  EXPECT_NE(I{I::Colon{}}, I{I::All{}});
}

}  // namespace
}  // namespace morvex_types
