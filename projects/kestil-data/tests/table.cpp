/*
 * Pins how a table refuses columns, looks them up by name and picks rows. Tables are built both
 * through insert and by setting the columns directly, because only the second way can give the
 * unsound ones.
 */
#include "kestil-data/src/table.hpp"

#include <gtest/gtest.h>

#include "kestil-types/tests/failure_text.hpp"

namespace kestil_data {
namespace {

TEST(Table, InsertKeepsItSound) {
  ColumnTable table;
  // The order matters, as all cases go into one table. The refused empty `x` leaves its name free
  // for the next case, and the one-row `x` after it breaks two rules, of which the name is
  // reported.
  const std::pair<Column, std::string> cases[] = {
      {FloatColumn{"x", {}}, "kestil_empty_data 列 `x` 为空 column=x"},
      {FloatColumn{"x", {1, 2, 3}}, "none"},
      {StringColumn{"x", {"a"}}, "kestil_validation_failed 列名重复：`x` column=x"},
      {FloatColumn{"y", {1, 2, 3, 4}},
       "kestil_column_length_mismatch 列 `y` 长度 4 与既有列长度 3 不一致 column=y len=4 expected_len=3"},
      {StringColumn{"name", {"a", "b", "c"}}, "none"},
  };
  for (const auto& [column, failure] : cases) EXPECT_EQ(failure_text(table.insert(column)), failure);
  EXPECT_EQ(table, (ColumnTable{{FloatColumn{"x", {1, 2, 3}}, StringColumn{"name", {"a", "b", "c"}}}}));
  EXPECT_EQ(failure_text(table.validate()), "none");

  // The second table counts as having no rows although `y` has one, since the first column sets
  // the row count.
  const std::pair<ColumnTable, std::string> unsound[] = {
      {{}, "kestil_empty_data 表没有任何列"},
      {{{FloatColumn{"x", {}}, FloatColumn{"y", {1}}}}, "kestil_empty_data 表行数为 0"},
      {{{FloatColumn{"x", {1}}, StringColumn{"y", {}}}}, "kestil_column_length_mismatch 列 `y` 长度不一致 column=y"},
  };
  for (const auto& [other, failure] : unsound) EXPECT_EQ(failure_text(other.validate()), failure);
}

TEST(Table, FindsColumnsAndRows) {
  // insert would refuse the second `name`, so the columns are set directly.
  const ColumnTable table{
      {FloatColumn{"x", {1, 2, 3}}, StringColumn{"name", {"a", "b", "c"}}, FloatColumn{"name", {4, 5, 6}}}};
  EXPECT_EQ((*table.float_column("x"))->values.size(), 3u);
  EXPECT_EQ((*table.string_column("name"))->values.back(), "c");
  EXPECT_EQ(failure_text(table.float_column("X")), "kestil_unknown_column 未知列 `X` column=X");
  // Only the first column of a name counts.
  EXPECT_EQ(failure_text(table.float_column("name")), "kestil_validation_failed 列 `name` 不是浮点列 column=name");
  EXPECT_EQ(failure_text(table.string_column("x")), "kestil_validation_failed 列 `x` 不是字符串列 column=x");

  // Without the doubled name, the table can be compared with a sound result.
  const ColumnTable sound{{table.columns[0], table.columns[1]}};
  // Row 2 is asked for twice, and 3 is the first index past the end.
  const std::size_t rows[] = {2, 0, 2}, beyond[] = {0, 3};
  EXPECT_EQ(sound.select_rows(rows),
            (ColumnTable{{FloatColumn{"x", {3, 1, 3}}, StringColumn{"name", {"c", "a", "c"}}}}));
  EXPECT_EQ(failure_text(sound.select_rows(beyond)), "kestil_validation_failed 行索引 3 越界（行数 3） row=3");
  EXPECT_EQ(failure_text(sound.select_rows({})), "kestil_empty_data 行子集为空");
}

}  // namespace
}  // namespace kestil_data
