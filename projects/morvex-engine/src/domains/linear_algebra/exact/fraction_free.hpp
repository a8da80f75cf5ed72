// Elimination without fractions: the kernel for all matrices but the easy large ones.
//
// Each row of a matrix of fractions is multiplied by the common denominator of its entries, and all further numbers are
// whole. They lie in one array, where each has the same number of limbs. That array may be as large as the managed heap
// of the thread; a matrix that would need more is refused as a full heap refuses, before the work begins.
#pragma once

#include <vector>

#include "morvex-engine/src/domains/linear_algebra/value.hpp"
#include "morvex-engine/src/step_meter.hpp"
#include "morvex-numeric/src/kernel/limb_ops.hpp"

namespace morvex_engine::linear_algebra {

// The rows as whole numbers, and how long the numbers of their elimination can get.
struct WholeRows {
  static Result<WholeRows> of(const StridedView<Rational>& rows, StepMeter meter);
  bool fit() const;  // into the memory that an elimination may have

  MatrixShape shape;
  std::vector<Integer> numbers = {};  // row by row
  std::vector<double> sizes = {};     // of each row: log2 of its Euclidean norm, or a little more
  Integer denominator = 1;            // of all rows together
  uint64_t final_width = 0;           // limbs that hold every minor
};

class FractionFreeRows {
 public:
  using Limb = morvex_numeric::limb_ops::Limb;
  // Which rows a pivot clears, apart from its own: those below it are enough for ranks and determinants.
  enum class Scope : uint8_t { Below, All };

  // Each member pays for its work. Once the budget is gone they do none, and what they answer means nothing.
  FractionFreeRows(const WholeRows& rows, StepMeter meter);

  // Finds a pivot in this column, in a row that has none yet, and clears the rest of the column. False when there is
  // none. Columns are taken from left to right, always with the same scope.
  bool eliminate(uint64_t col, Scope scope);

  const std::vector<uint64_t>& pivot_cols() const { return pivot_cols_; }
  uint64_t rank() const { return pivot_cols_.size(); }
  bool is_zero(uint64_t row, uint64_t col) const;
  // The reduced row echelon form, after eliminations in all rows: the rows with a pivot, from this column on.
  std::vector<Rational> reduced(uint64_t first_col) const;
  // Of a square matrix with a pivot in each column.
  Rational determinant() const;

 private:
  Limb* at(uint64_t row, uint64_t col) { return limbs_.data() + (row * shape_.cols + col) * width_; }
  const Limb* at(uint64_t row, uint64_t col) const { return const_cast<FractionFreeRows*>(this)->at(row, col); }
  Integer integer(uint64_t row, uint64_t col) const;
  void check_size(uint64_t width) const;
  void widen(double bits);
  void clear(uint64_t row, uint64_t col, uint64_t twos, Scope scope);  // 2^twos divides the previous pivot

  StepMeter meter_;
  MatrixShape shape_;
  uint64_t width_ = 0;        // limbs of each number, which are in two's complement
  std::vector<Limb> limbs_;   // row by row
  std::vector<double> size_;  // of each row as it was given
  double pivot_size_ = 0;     // of all rows with a pivot together
  std::vector<uint64_t> pivot_cols_;
  Integer pivot_ = 1;        // the latest
  Integer denominator_ = 1;  // of all rows together
  bool odd_ = false;         // whether the rows were exchanged an odd number of times
};

}  // namespace morvex_engine::linear_algebra
