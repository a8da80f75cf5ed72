// One row of a matrix, spread over all columns while sparse rows are subtracted from it. It stands for a polynomial up
// to a factor. Its life is `load`, any number of `reduce`, `take`, and again; after a failure it is of no use.
#pragma once

#include <cstdint>
#include <span>
#include <type_traits>
#include <vector>

#include "morvex-engine/src/domains/polynomial/groebner/basis.hpp"

namespace morvex_engine::polynomial::groebner {

template <class Field>
struct RowView {
  std::span<const uint32_t> columns;  // rising, at least one
  const Coefficients<Field>* coefficients;
};

template <class Field>
struct SparseRow {
  std::vector<uint32_t> columns;
  std::vector<typename Field::Element> values;
};

// Over a prime field. A cell is reduced by the prime only when it is read.
template <class Field>
class ResidueRow {
 public:
  ResidueRow(const Field& field, uint32_t columns, Work& work) : field_(field), columns_(columns), work_(work) {}

  Result<void> load(RowView<Field> row);
  // Clears the first column of each of these rows, in their order.
  Result<void> reduce(std::span<const RowView<Field>> reducers);
  // Monic, or empty.
  Result<SparseRow<Field>> take();

 private:
  using Element = Field::Element;

  Element take_cell(uint32_t column);

  const Field& field_;
  uint32_t columns_, first_ = 0;
  Work& work_;
  std::vector<Element> cells_;
};

// Over the rationals. The cells are integers in two's complement, equally long, in one array.
class IntegerRow {
 public:
  using Field = RationalKernel;

  IntegerRow(const Field&, uint32_t columns, Work& work) : columns_(columns), work_(work), in_use_(columns) {}

  Result<void> load(RowView<Field> row);
  Result<void> reduce(std::span<const RowView<Field>> reducers);
  // Without a common divisor and with a positive first entry, or empty.
  Result<SparseRow<Field>> take();

 private:
  uint64_t* cell(uint32_t column) { return limbs_.data() + column * stride_; }
  Result<void> make_room(uint64_t bits);
  Integer take_cell(uint32_t column);
  Result<void> scale(const Integer& factor);
  Result<void> subtract(const Integer& factor, RowView<Field> row);

  uint32_t columns_, first_ = 0;
  Work& work_;
  std::vector<uint64_t> limbs_;       // those beyond the width of a cell, and those of a cell not in use, are zero
  std::vector<uint8_t> in_use_;       // by column
  size_t stride_ = 0, width_ = 0;     // limbs that a cell has room for, and that it has
  uint64_t summands_ = 0, bits_ = 0;  // no cell is more than so many numbers of so many bits
  std::vector<uint64_t> scratch_;
};

template <class Field>
using DenseRow = std::conditional_t<Field::fraction_free, IntegerRow, ResidueRow<Field>>;

}  // namespace morvex_engine::polynomial::groebner
