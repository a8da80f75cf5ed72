/*
 * Checks three rules of the stores: a record without a symbolic term is named in the refusal, a
 * derived result gets its parent's conditions put before its own, and a full store goes on by
 * overwriting its newest entry. The first two go through ResultStore; the last calls append on a
 * bare StableVector, where the limit can be as low as 2.
 */
#include "morvex-engine/src/runtime/results/store.hpp"

#include <gtest/gtest.h>

#include "morvex-engine/src/runtime/append.hpp"

namespace morvex_engine {
namespace {

using morvex_types::Condition;

ResultRecord with_conditions(std::vector<Condition> conditions) {
  ResultRecord record(ResultLabel::DomainGoal);
  if (!conditions.empty()) record.edit_details().conditions = std::move(conditions);
  return record;
}

TEST(ResultStore, AResultWithoutATermSaysWhichOneItIs) {
  ResultStore store;
  ResultRecord record(ResultLabel::Machine);
  record.set_symbolic(TermId(0));
  EXPECT_EQ(store.insert(std::move(record)), ResultId(0));
  EXPECT_EQ(store.insert(ResultRecord(ResultLabel::DomainGoal)), ResultId(1));
  EXPECT_EQ(store.require_symbolic_term(ResultId(0)).value(), TermId(0));
  // 1 exists but has no term and 7 was not handed out; both get the same reason and differ only in
  // result_id.
  for (const uint32_t id : {1, 7}) {
    EXPECT_EQ(store.require_symbolic_term(ResultId(id)).error().to_string(),
              "MORVEX_UNSUPPORTED_OPERATION args={result_id=" + std::to_string(id) +
                  "} details={component=ResultStore, reason=result_has_no_symbolic_term}");
  }
}

TEST(ResultStore, ADerivedResultTakesItsParentsConditionsFirst) {
  const auto condition = [](uint32_t subject) {
    return Condition{morvex_types::ConditionKind::Positive, subject, subject + 100, false};
  };
  const Condition a = condition(1), b = condition(2), c = condition(3);
  ResultStore store;
  const ResultId parent = store.insert(with_conditions({a, b, b}));
  const ResultId result = store.insert(with_conditions({b, c, c}));
  // An unknown parent or an unknown child makes the link fail and leaves the child's derived_from
  // empty.
  EXPECT_FALSE(store.link_derived_from(result, ResultId(9)));
  EXPECT_FALSE(store.link_derived_from(ResultId(9), parent));
  EXPECT_EQ(store.get(result)->details().derived_from, std::nullopt);
  EXPECT_TRUE(store.link_derived_from(result, parent));
  EXPECT_EQ(store.get(result)->details().derived_from, parent);
  // The parent's {a, b, b} is kept whole, its double b included. Of the child's {b, c, c}, b is
  // there already and the second c repeats the first, so one c is added.
  EXPECT_EQ(store.get(result)->details().conditions, (std::vector{a, b, b, c}));
  EXPECT_TRUE(store.link_derived_from(result, result));
  EXPECT_EQ(store.get(result)->details().conditions, (std::vector{a, b, b, c}));
}

TEST(Stores, AfterTheLastNumberTheNewestEntryKeepsIt) {
  StableVector<std::string> entries;
  const uint32_t last = 2;
  // With 2 as the last number, "d" and then "e" take the place of "c".
  const std::pair<std::string, uint32_t> pushed[] = {{"a", 0}, {"b", 1}, {"c", 2}, {"d", 2}, {"e", 2}};
  for (const auto& [entry, number] : pushed) EXPECT_EQ(append(entries, entry, last), number);
  EXPECT_EQ(entries.size(), 3u);
  EXPECT_EQ(entries[1] + entries[2], "be");
}

}  // namespace
}  // namespace morvex_engine
