// Nearly all the time of F4 and of the verifier is spent in the `subtract` loops of this file. None of them divides,
// and those for words and for the rationals neither allocate nor branch on a sum.
#include "morvex-engine/src/domains/polynomial/groebner/dense_row.hpp"

#include <algorithm>
#include <bit>
#include <utility>

#include "morvex-numeric/src/kernel/limb_ops.hpp"
#include "morvex-numeric/src/policy/context.hpp"

namespace morvex_engine::polynomial::groebner {
namespace {

using morvex_numeric::Natural;
using morvex_numeric::value_or_exhausted;
using morvex_numeric::limb_ops::DoubleLimb;
using morvex_numeric::limb_ops::Limb;

// The two leave out the first entry of the row, whose cell the caller has cleared.
void subtract(const FpWordKernel& field, uint64_t* cells, uint64_t factor, RowView<FpWordKernel> row) {
  const uint64_t* values = row.coefficients->values.data();
  // Factor and value are below p, so their product is below p^2 < 2^62, and the difference lies
  // strictly between -p^2 and p^2, which a signed word holds.
  if (field.prime() >> 31 == 0) {  // cells stay in [0, p^2)
    const uint64_t square = field.prime() * field.prime();
    for (size_t i = 1; i < row.columns.size(); ++i) {
      uint64_t& cell = cells[row.columns[i]];
      const auto difference = static_cast<int64_t>(cell - factor * values[i]);
      // The shift gives all ones for a negative difference and zero otherwise, so p^2 is added
      // back without a branch. With p = 7, cell 5, factor 6 and value 4 this is -19 + 49 = 30, and
      // both are 2 modulo 7.
      cell = difference + (square & (difference >> 63));
    }
  } else {
    const auto multiplier = field.multiplier(factor);
    for (size_t i = 1; i < row.columns.size(); ++i) {
      uint64_t& cell = cells[row.columns[i]];
      cell = field.sub(cell, field.mul(multiplier, values[i]));
    }
  }
}

void subtract(const FpBigKernel&, Integer* cells, const Integer& factor, RowView<FpBigKernel> row) {
  for (size_t i = 1; i < row.columns.size(); ++i) {
    Integer& cell = cells[row.columns[i]];
    cell = Integer::sub(cell, Integer::mul(factor, row.coefficients->values[i]));
  }
}

uint64_t residue(const FpWordKernel& field, uint64_t cell) { return cell % field.prime(); }
Integer residue(const FpBigKernel& field, const Integer& cell) { return field.reduce(cell); }

bool is_negative(const Limb* number, size_t width) { return number[width - 1] >> 63 != 0; }

// Up to and including the lowest nonzero limb nothing is borrowed; above it each limb pays one. In
// two limbs, {1, 0} becomes two limbs of all ones, which is -1.
void change_sign(Limb* number, size_t width) {
  bool borrow = false;
  for (size_t i = 0; i < width; ++i) {
    const Limb limb = number[i];
    number[i] = 0 - limb - borrow;
    borrow |= limb != 0;
  }
}

// Into limbs that are zero.
void write(Limb* number, size_t width, std::span<const Limb> magnitude, bool negative) {
  std::ranges::copy(magnitude, number);
  if (negative) change_sign(number, width);
}

// sum += number * magnitude, modulo 2^(64 width).
inline void add_product(Limb* sum, const Limb* number, size_t width, std::span<const Limb> magnitude) {
  // The magnitude may have no more limbs than the width. Each turn moves the sum up by one limb
  // and shortens the width, so what would land beyond the cell is dropped. That is why `number`
  // may be negative in two's complement.
  for (const Limb limb : magnitude) {
    Limb carry = 0;
    for (size_t i = 0; i < width; ++i) {
      const DoubleLimb product = DoubleLimb{number[i]} * limb;
      Limb low = static_cast<Limb>(product), high = static_cast<Limb>(product >> 64);
      // The two carries can't overflow `high`: (2^64 - 1)^2 + 2 (2^64 - 1) = 2^128 - 1.
      high += __builtin_add_overflow(low, sum[i], &low);
      high += __builtin_add_overflow(low, carry, &low);
      sum[i] = low;
      carry = high;
    }
    ++sum, --width;
  }
}

}  // namespace

template <class Field>
Result<void> ResidueRow<Field>::load(RowView<Field> row) {
  // Made at the first load, where a failure can be returned. Later loads write only the entries of
  // the row and rely on `take` having left the other cells zero.
  if (cells_.empty()) {
    TRY(check_size(columns_, sizeof(Element) + 2 * (length(field_.prime()) - 1) * sizeof(Limb)));
    cells_.resize(columns_);
  }
  TRY(work_.pay(row.coefficients->limbs));
  first_ = row.columns.front();
  for (size_t i = 0; i < row.columns.size(); ++i) cells_[row.columns[i]] = field_.copy(row.coefficients->values[i]);
  return {};
}

template <class Field>
ResidueRow<Field>::Element ResidueRow<Field>::take_cell(uint32_t column) {
  return residue(field_, std::exchange(cells_[column], Element()));
}

template <class Field>
Result<void> ResidueRow<Field>::reduce(std::span<const RowView<Field>> reducers) {
  TRY(work_.pay(reducers.size()));
  const uint64_t prime_length = length(field_.prime());
  for (const RowView<Field>& reducer : reducers) {
    // A cell may hold a nonzero multiple of the prime, so this cheap test finds only some of the
    // zeros. With p = 7, a cell of 14 passes here and is skipped below, once it is reduced.
    if (field_.is_zero(cells_[reducer.columns.front()])) continue;
    TRY(work_.pay((reducer.coefficients->limbs + 2 * prime_length) * prime_length +
                  reducer.columns.size() * heap_cost(prime_length, 1)));
    const Element entry = take_cell(reducer.columns.front());
    if (field_.is_zero(entry)) continue;
    // The factor times the first entry of the reducer gives the entry just taken. With p = 7,
    // entry 3 and first entry 5, whose inverse is 3, the factor is 2, and 2 * 5 is 3 modulo 7.
    subtract(field_, cells_.data(), field_.mul(entry, reducer.coefficients->lead_inverse), reducer);
  }
  return {};
}

template <class Field>
Result<SparseRow<Field>> ResidueRow<Field>::take() {
  TRY(work_.pay(columns_ - first_));
  SparseRow<Field> row;
  Element inverse{};
  const uint64_t prime_length = length(field_.prime());
  for (uint32_t column = first_; column < columns_; ++column) {
    if (field_.is_zero(cells_[column])) continue;
    TRY(work_.pay(2 * prime_length * prime_length + heap_cost(prime_length, 1)));
    // This also clears the cell, on which the next `load` depends.
    const Element entry = take_cell(column);
    if (field_.is_zero(entry)) continue;
    if (row.columns.empty()) inverse = TRY(field_.inverse(entry));
    row.columns.push_back(column);
    row.values.push_back(field_.mul(entry, inverse));
  }
  return row;
}

template class ResidueRow<FpWordKernel>;
template class ResidueRow<FpBigKernel>;

// For summands of so many bits.
Result<void> IntegerRow::make_room(uint64_t bits) {
  bits_ = std::max(bits_, bits);
  // The sum of n numbers below 2^b is below 2^(b + bit_width(n)). For 4 summands of 60 bits that
  // is 2^63, so one limb is enough; with 61 bits it takes two.
  const size_t width = (bits_ + std::bit_width(summands_)) / 64 + 1;  // leaves a bit for the sign
  if (width <= width_) return {};
  if (width > stride_) {
    TRY(check_size(columns_, width * sizeof(Limb)));
    const size_t stride = std::min<size_t>(width + width / 2, max_object_bytes / sizeof(Limb) / columns_);
    TRY(work_.pay(columns_ * stride));
    std::vector<Limb> wider(columns_ * stride);
    for (uint32_t column = first_; column < columns_; ++column) {
      std::copy_n(cell(column), width_, wider.data() + column * stride);
    }
    limbs_ = std::move(wider);
    stride_ = stride;
  }
  // When cells grow, a negative number needs ones above it, while the others already have zeros
  // there. At the start of `load` the width is zero and there is no sign to extend.
  if (width_ > 0) {
    TRY(work_.pay((columns_ - first_) * (width - width_)));
    for (uint32_t column = first_; column < columns_; ++column) {
      Limb* number = cell(column);
      if (in_use_[column] && is_negative(number, width_)) std::fill(number + width_, number + width, ~Limb{0});
    }
  }
  width_ = width;
  return {};
}

Result<void> IntegerRow::load(RowView<Field> row) {
  first_ = row.columns.front();
  // With width zero a row starts with short cells again, however long those of the row before it
  // had become. The stride stays.
  width_ = 0, bits_ = 0, summands_ = 1;
  TRY(make_room(row.coefficients->bits));
  TRY(work_.pay(row.columns.size() * width_));
  for (size_t i = 0; i < row.columns.size(); ++i) {
    const Integer& value = row.coefficients->values[i];
    write(cell(row.columns[i]), width_, value.limbs(), value.is_negative());
    in_use_[row.columns[i]] = true;
  }
  return {};
}

Integer IntegerRow::take_cell(uint32_t column) {
  Limb* number = cell(column);
  in_use_[column] = false;
  const bool negative = is_negative(number, width_);
  // Once the magnitude stands in the cell, the limbs above the significant ones are zero, so
  // clearing just the significant ones leaves the whole cell zero.
  if (negative) change_sign(number, width_);
  const size_t limbs = morvex_numeric::limb_ops::significant(number, width_);
  if (limbs == 0) return {};
  const Limb second = limbs > 1 ? number[1] : 0;
  Integer value =
      limbs <= 2 ? Integer::from_u128(DoubleLimb{second} << 64 | number[0], negative)
                 : Integer::from_mag_sign(value_or_exhausted(Natural::from_limbs({number, number + limbs})), negative);
  std::fill_n(number, limbs, 0);
  return value;
}

// The factor is positive.
Result<void> IntegerRow::scale(const Integer& factor) {
  // A product has at most the bits of both factors together, and the number of summands stays the
  // same.
  TRY(make_room(bits_ + factor.bits()));
  const uint64_t cells = std::count(in_use_.begin() + first_, in_use_.end(), true);
  TRY(work_.pay((columns_ - first_) / 8 + cells * width_ * length(factor)));
  scratch_.resize(width_);
  for (uint32_t column = first_; column < columns_; ++column) {
    if (!in_use_[column]) continue;
    Limb* number = cell(column);
    // `add_product` adds to its target, so the number moves out and leaves zeros behind.
    for (size_t i = 0; i < width_; ++i) scratch_[i] = std::exchange(number[i], 0);
    add_product(number, scratch_.data(), width_, factor.limbs());
  }
  return {};
}

// Leaves out the first entry of the row.
Result<void> IntegerRow::subtract(const Integer& factor, RowView<Field> row) {
  ++summands_;
  TRY(make_room(factor.bits() + row.coefficients->bits));
  // Read only now, since `make_room` may have widened the cells and moved the array.
  const size_t width = width_, stride = stride_;
  TRY(work_.pay(row.coefficients->limbs * width));
  // The factor with both signs, so that the sign of an entry only picks one.
  scratch_.assign(2 * width, 0);
  // The negated factor comes first, for entries of sign 0, and the factor itself second, for those
  // of sign 1. With factor 3 and entry -5 the second is picked and 3 * 5 = 15 is added, which is
  // -(3 * -5).
  write(scratch_.data(), width, factor.limbs(), !factor.is_negative());
  write(scratch_.data() + width, width, factor.limbs(), factor.is_negative());

  Limb* const limbs = limbs_.data();
  uint8_t* const in_use = in_use_.data();
  const Limb* const factors = scratch_.data();
  const Integer* const values = row.coefficients->values.data();
  for (size_t i = 1; i < row.columns.size(); ++i) {
    const uint32_t column = row.columns[i];
    add_product(limbs + column * stride, factors + values[i].pair().sign() * width, width, values[i].limbs());
    in_use[column] = true;
  }
  return {};
}

Result<void> IntegerRow::reduce(std::span<const RowView<Field>> reducers) {
  TRY(work_.pay(reducers.size()));
  for (const RowView<Field>& reducer : reducers) {
    if (!in_use_[reducer.columns.front()]) continue;
    const Integer& lead = reducer.coefficients->values.front();
    TRY(work_.pay(width_ * length(lead)));
    const Integer entry = take_cell(reducer.columns.front());
    if (entry.is_zero()) continue;
    auto [factor, rest] = TRY(Integer::div_rem_trunc(entry, lead));
    if (!rest.is_zero()) {
      TRY(work_.pay_product(lead, rest));
      // This is also the gcd of lead and entry. With the sign of the lead it makes the scale
      // positive, as `scale` requires. Entry 10 and lead -4 leave rest 2 and divisor -2, so the
      // row is scaled by 2 and the factor is -5: 2 * 10 - (-5) * (-4) = 0.
      Integer divisor = Integer::gcd(lead, rest);
      if (lead.is_negative()) divisor = Integer::neg(divisor);
      TRY(scale(TRY(exact_quotient(lead, divisor, work_))));
      factor = TRY(exact_quotient(entry, divisor, work_));
    }
    TRY(subtract(factor, reducer));
  }
  return {};
}

Result<SparseRow<RationalKernel>> IntegerRow::take() {
  TRY(work_.pay(columns_ - first_));
  SparseRow<Field> row;
  bool turn = false;
  for (uint32_t column = first_; column < columns_; ++column) {
    if (!in_use_[column]) continue;
    TRY(work_.pay(width_));
    // Decided anew until a nonzero entry is found, because a cell in use may have cancelled to
    // zero. After that the sign of the first entry holds for the whole row.
    if (row.columns.empty()) turn = is_negative(cell(column), width_);
    if (turn) change_sign(cell(column), width_);
    Integer entry = take_cell(column);
    if (entry.is_zero()) continue;
    row.columns.push_back(column);
    row.values.push_back(std::move(entry));
  }
  TRY(remove_content(row.values, work_));
  return row;
}

}  // namespace morvex_engine::polynomial::groebner
