/*
 * Forms unions and intersections of integer rows. Each row first passes collect_integer_row, which
 * refuses other shapes and kinds and values beyond 64 bits; the work is then done on plain words,
 * and row_of builds the resulting matrix. Both operations rely on make_set for order and
 * uniqueness.
 */
#include "morvex-engine/src/domains/linear_algebra/ops/sets.hpp"

#include <algorithm>
#include <iterator>

#include "morvex-engine/src/domains/linear_algebra/element.hpp"

namespace morvex_engine::linear_algebra {
namespace {

using Values = std::vector<int64_t>;

void make_set(Values& values) {
  std::ranges::sort(values);
  // Only equal neighbours are dropped, so the values must be sorted first.
  const auto repeats = std::ranges::unique(values);
  values.erase(repeats.begin(), repeats.end());
}

Result<MatrixValue> row_of(const Values& values) {
  return generate({1, values.size()}, [&](uint64_t, uint64_t col) { return Integer(values[col]); });
}

}  // namespace

Result<Values> collect_integer_row(const MatrixValue& row) {
  if (row.rows() != 1) return refusal(DiagnosticCode::ShapeMismatch, "set_ops_require_row_vector");
  if (row.parent() != ElementParentKind::Integers) {
    return refusal(DiagnosticCode::TypeMismatch, "set_ops_require_integers");
  }
  const auto entries = row.view<Integer>();
  Values values;
  values.reserve(row.cols());
  for (uint64_t col = 0; col < row.cols(); ++col) {
    const auto value = entries(0, col).to_i64();
    if (!value) return refusal(DiagnosticCode::UnsupportedOperation, "set_ops_integer_overflow");
    values.push_back(*value);
  }
  return values;
}

Result<MatrixValue> union_integer_row_vectors(MatrixList rows) {
  Values all;
  for (const MatrixValue& row : rows) {
    const Values values = TRY(collect_integer_row(row));
    all.insert(all.end(), values.begin(), values.end());
  }
  // Once at the end is enough: (3, 1) and (1, 2) give 1, 2, 3.
  make_set(all);
  return row_of(all);
}

Result<MatrixValue> intersection_integer_row_vectors(MatrixList rows) {
  std::vector<Values> sets;
  for (const MatrixValue& row : rows) {
    sets.push_back(TRY(collect_integer_row(row)));
    // set_intersection needs sorted input and would keep a value repeated in both rows more than
    // once.
    make_set(sets.back());
  }
  // Without rows there is no first set to start from, and the answer is an empty row.
  if (sets.empty()) return row_of({});
  Values common = std::move(sets.front());
  for (const Values& set : std::span(sets).subspan(1)) {
    Values both;
    // The output may not overlap the inputs, hence the separate vector.
    std::ranges::set_intersection(common, set, std::back_inserter(both));
    common = std::move(both);
  }
  return row_of(common);
}

}  // namespace morvex_engine::linear_algebra
