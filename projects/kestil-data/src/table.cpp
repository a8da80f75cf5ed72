/*
 * Keeps named columns that share one length, and finds them by name and kind. insert checks a
 * column against those already there, validate checks the lengths of the finished table again, and
 * the typed lookups share one template for their errors. select_rows builds a new table through
 * insert, so its result passes the same checks.
 */
#include "kestil-data/src/table.hpp"

#include <algorithm>

namespace kestil_data {

using kestil_types::Diagnostic;
using kestil_types::ErrorCode;
using kestil_types::Result;

namespace {

// The lambda's return type is spelled out, since it would otherwise return a copy and the
// reference would dangle.
const std::string& name_of(const Column& column) {
  return std::visit([](const auto& kind) -> const std::string& { return kind.name; }, column);
}

std::size_t length_of(const Column& column) {
  return std::visit([](const auto& kind) { return kind.values.size(); }, column);
}

// Tells a missing name from a column of the wrong kind; the two fail with different codes. The
// pointer leads into the table's own columns, so it is valid only until they change or the table
// goes.
template <class Kind>
Result<const Kind*> find(const ColumnTable& table, std::string_view name, const char* kind) {
  const auto found = std::ranges::find(table.columns, name, name_of);
  const std::string quoted = "`" + std::string(name) + "`";
  if (found == table.columns.end()) {
    return std::unexpected(
        Diagnostic(ErrorCode::UnknownColumn, "未知列 " + quoted).with_param("column", std::string(name)));
  }
  if (const auto* column = std::get_if<Kind>(&*found)) return column;
  return std::unexpected(
      Diagnostic(ErrorCode::ValidationFailed, "列 " + quoted + " 不是" + kind).with_param("column", std::string(name)));
}

}  // namespace

// All checks come before push_back, so a refused column leaves the table as it was. The first
// column sets the length for later ones.
Result<void> ColumnTable::insert(Column column) {
  const std::string& name = name_of(column);
  const std::size_t length = length_of(column);
  if (length == 0) {
    return std::unexpected(Diagnostic(ErrorCode::EmptyData, "列 `" + name + "` 为空").with_param("column", name));
  }
  if (std::ranges::find(columns, name, name_of) != columns.end()) {
    return std::unexpected(
        Diagnostic(ErrorCode::ValidationFailed, "列名重复：`" + name + "`").with_param("column", name));
  }
  if (!columns.empty() && length != row_count()) {
    const std::string got = std::to_string(length), expected = std::to_string(row_count());
    return std::unexpected(Diagnostic(ErrorCode::ColumnLengthMismatch,
                                      "列 `" + name + "` 长度 " + got + " 与既有列长度 " + expected + " 不一致")
                               .with_param("column", name)
                               .with_param("len", got)
                               .with_param("expected_len", expected));
  }
  columns.push_back(std::move(column));
  return {};
}

// Repeats the length check because columns can also be filled directly, without insert.
Result<void> ColumnTable::validate() const {
  if (columns.empty()) return std::unexpected(Diagnostic(ErrorCode::EmptyData, "表没有任何列"));
  if (row_count() == 0) return std::unexpected(Diagnostic(ErrorCode::EmptyData, "表行数为 0"));
  for (const Column& column : columns) {
    if (length_of(column) == row_count()) continue;
    const std::string& name = name_of(column);
    return std::unexpected(
        Diagnostic(ErrorCode::ColumnLengthMismatch, "列 `" + name + "` 长度不一致").with_param("column", name));
  }
  return {};
}

std::size_t ColumnTable::row_count() const { return columns.empty() ? 0 : length_of(columns.front()); }

Result<const FloatColumn*> ColumnTable::float_column(std::string_view name) const {
  return find<FloatColumn>(*this, name, "浮点列");
}

Result<const StringColumn*> ColumnTable::string_column(std::string_view name) const {
  return find<StringColumn>(*this, name, "字符串列");
}

// Rows may repeat and come in any order: rows 2, 0, 2 of the values 5, 6, 7 give 7, 5, 7. Asking
// for no rows fails, as insert would refuse the empty columns.
Result<ColumnTable> ColumnTable::select_rows(std::span<const std::size_t> rows) const {
  if (rows.empty()) return std::unexpected(Diagnostic(ErrorCode::EmptyData, "行子集为空"));
  ColumnTable selected;
  for (const Column& column : columns) {
    // Comes before the copying, which indexes without a check of its own. Each column is measured
    // by its own length, as lengths may differ in a table that wasn't validated.
    const auto beyond = std::ranges::find_if(rows, [&](std::size_t row) { return row >= length_of(column); });
    if (beyond != rows.end()) {
      const std::string row = std::to_string(*beyond);
      return std::unexpected(
          Diagnostic(ErrorCode::ValidationFailed, "行索引 " + row + " 越界（行数 " + std::to_string(row_count()) + "）")
              .with_param("row", row));
    }
    TRY(selected.insert(std::visit(
        [&](const auto& source) -> Column {
          auto picked = std::decay_t<decltype(source)>{source.name, {}};
          picked.values.reserve(rows.size());
          for (const std::size_t row : rows) picked.values.push_back(source.values[row]);
          return picked;
        },
        column)));
  }
  return selected;
}

}  // namespace kestil_data
