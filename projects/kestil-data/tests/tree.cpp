/*
 * Pins which failure a malformed tree gives, one case for each check, and that a sound one passes.
 */
#include "kestil-data/src/tree.hpp"

#include <gtest/gtest.h>

#include "kestil-types/tests/failure_text.hpp"

namespace kestil_data {
namespace {

TEST(Tree, Refuses) {
  // The sound tree lists a child ahead of its parent, so order is free. In the duplicate case the
  // second `a` also has a parent, which the root may not have, and names one that doesn't exist;
  // the duplicate is reported because it is looked for first.
  const std::pair<TreeData, std::string> cases[] = {
      {{"a", {{"b", "a"}, {"a"}, {"c", "a"}}}, "none"},
      {{"a", {}}, "kestil_empty_data 树没有节点"},
      {{"a", {{""}}}, "kestil_validation_failed 树节点 ID 为空"},
      {{"a", {{"a"}, {"a", "b"}}}, "kestil_validation_failed 树节点 ID 重复：`a` node=a"},
      {{"a", {{"b"}, {"a", "b"}}}, "kestil_validation_failed 声明的根不能有 parent root=a"},
      {{"r", {{"a"}}}, "kestil_validation_failed 根 `r` 不在节点列表中 root=r"},
      {{"a", {{"a"}, {"b"}}},
       "kestil_validation_failed 树必须恰好一个根，当前 2 个（森林请用显式 ForestData，禁止静默选根）"},
      {{"a", {{"a"}, {"b", "x"}}}, "kestil_unknown_column 父节点 `x` 不存在 node=x"},
      {{"a", {{"a"}, {"b", "c"}, {"c", "b"}}}, "kestil_validation_failed 树存在环 node=b"},
      // The node named is the first whose way up repeats, on the cycle or not.
      {{"a", {{"d", "a"}, {"a"}, {"e", "c"}, {"b", "c"}, {"c", "b"}}}, "kestil_validation_failed 树存在环 node=e"},
  };
  for (const auto& [tree, failure] : cases) EXPECT_EQ(failure_text(tree.validate()), failure);
}

}  // namespace
}  // namespace kestil_data
