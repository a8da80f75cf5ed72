// Arrays, which is what values are in the matrix-surface mode: rows and columns of entries, however they are kept.
//
// An array is a stored matrix, a flat list (a row), a list of equally long flat lists, the empty list or Null (0 x 0),
// or a single number or truth value (1 x 1). A name without a value is none: nobody knows its size. Rows and columns
// count from 0 here.
#pragma once

#include <cstdint>
#include <functional>
#include <optional>

#include "morvex-engine/src/domains/linear_algebra/value.hpp"
#include "morvex-engine/src/terms/outcome.hpp"

namespace morvex_engine {

class Session;

// Copies nothing, and takes no longer for a large array than for a small one. While it shows a stored matrix, a store
// into that matrix has to copy it.
class ArrayView {
 public:
  ArrayView(Session& session, linear_algebra::MatrixValue matrix);
  static std::optional<ArrayView> of(Session& session, TermId term);
  // As a part of a larger array, where whatever `is_entry` counts as 1 x 1.
  static std::optional<ArrayView> block(Session& session, TermId term);

  linear_algebra::MatrixShape shape() const { return shape_; }
  uint64_t rows() const { return shape_.rows; }
  uint64_t cols() const { return shape_.cols; }
  uint64_t count() const { return rows() * cols(); }
  bool is_vector() const { return rows() == 1 || cols() == 1; }

  TermId at(uint64_t row, uint64_t col) const;
  TermId at(uint64_t place) const { return at(place % rows(), place / rows()); }  // column by column

 private:
  ArrayView(Session& session, TermId term, linear_algebra::MatrixShape shape)
      : session_(&session), term_(term), shape_(shape) {}

  Session* session_;
  std::optional<linear_algebra::MatrixValue> matrix_;
  TermId term_;  // where there is no matrix
  linear_algebra::MatrixShape shape_;
};

// Whether the term can stand in one place of an array: 2, x + 1, but no list and nothing opaque.
bool is_entry(const Session& session, TermId term);

// The array with these entries, which are asked for row by row and cost a step each. 1 x 1 is its entry, a single row
// a flat list.
Result<TermId> new_array(Session& session, linear_algebra::MatrixShape shape,
                         const std::function<TermId(uint64_t row, uint64_t col)>& entry);
// An array without entries, which still knows its sides.
Result<TermId> empty_array(Session& session, linear_algebra::MatrixShape shape);

// Brackets: the blocks of each row side by side, and the rows below one another. Empty blocks are left out. None unless
// `rows` is a list of lists of blocks.
Maybe<TermId> join_blocks(Session& session, TermId rows);

}  // namespace morvex_engine
