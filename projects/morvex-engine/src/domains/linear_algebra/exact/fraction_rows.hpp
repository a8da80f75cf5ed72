// Elimination on fractions, passing over zeros: quick where few entries change, as in a diagonal matrix or one of low
// rank, and far slower than FractionFreeRows elsewhere. So it gives up once its new entries have taken a few limbs for
// each entry of the matrix. The members are those of FractionFreeRows.
#pragma once

#include <vector>

#include "morvex-engine/src/domains/linear_algebra/exact/fraction_free.hpp"

namespace morvex_engine::linear_algebra {

class FractionRows {
 public:
  using Scope = FractionFreeRows::Scope;
  static constexpr uint64_t limbs_per_entry = 4;

  FractionRows(const StridedView<Rational>& rows, uint64_t allowed_limbs_per_entry, StepMeter meter);

  bool eliminate(uint64_t col, Scope scope);  // also false once it has given up
  bool gave_up() const { return gave_up_; }   // then nothing else means anything

  const std::vector<uint64_t>& pivot_cols() const { return pivot_cols_; }
  uint64_t rank() const { return pivot_cols_.size(); }
  bool is_zero(uint64_t row, uint64_t col) const { return entries_[row * shape_.cols + col].is_zero(); }
  std::vector<Rational> reduced(uint64_t first_col) const;
  Rational determinant() const;

 private:
  Rational* at(uint64_t row, uint64_t col) { return entries_.data() + row * shape_.cols + col; }
  bool allow(uint64_t bits);  // a new entry of at most this length

  StepMeter meter_;
  MatrixShape shape_;
  std::vector<Rational> entries_;  // row by row; a row with a pivot is divided by it
  std::vector<Rational> pivots_;
  std::vector<uint64_t> pivot_cols_;
  uint64_t limbs_left_;
  bool odd_ = false;  // whether the rows were exchanged an odd number of times
  bool gave_up_ = false;
};

}  // namespace morvex_engine::linear_algebra
