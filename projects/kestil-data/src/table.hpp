// Named columns of equal length: the data of every plot of points.
#pragma once

#include <cstddef>
#include <span>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

#include "kestil-types/src/diagnostic.hpp"

namespace kestil_data {

struct FloatColumn {
  std::string name;
  std::vector<double> values;
  bool operator==(const FloatColumn&) const = default;
};

struct StringColumn {
  std::string name;
  std::vector<std::string> values;
  bool operator==(const StringColumn&) const = default;
};

using Column = std::variant<FloatColumn, StringColumn>;

struct ColumnTable {
  std::vector<Column> columns;

  // Keeps the table sound: no empty column, no name twice, one length. A refused column is dropped.
  [[nodiscard]] kestil_types::Result<void> insert(Column column);
  // For a table whose columns were set directly.
  [[nodiscard]] kestil_types::Result<void> validate() const;

  std::size_t row_count() const;  // of the first column, 0 without one

  // The first column of that name; never null, and good as long as the table doesn't change.
  kestil_types::Result<const FloatColumn*> float_column(std::string_view name) const;
  kestil_types::Result<const StringColumn*> string_column(std::string_view name) const;

  // These rows in this order; a row may come twice.
  kestil_types::Result<ColumnTable> select_rows(std::span<const std::size_t> rows) const;

  bool operator==(const ColumnTable&) const = default;
};

}  // namespace kestil_data
