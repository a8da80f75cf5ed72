// A row is an element of the basis and the columns of its terms; the coefficients stay in the basis. The reducers, one
// for each column that some leading monomial divides, are in echelon form already, and no row of the reduced matrix
// that begins in such a column is wanted. So a large matrix leaves them as they are and only reduces the other rows.
#include "morvex-engine/src/domains/polynomial/groebner/matrix.hpp"

#include <algorithm>
#include <deque>
#include <unordered_map>

#include "morvex-engine/src/domains/polynomial/groebner/dense_row.hpp"
#include "morvex-engine/src/domains/polynomial/groebner/reduction.hpp"

namespace morvex_engine::polynomial::groebner {
namespace {

// Up to this many rows, `f4_matrix_reduce_pairs` works on whole polynomials and doesn't sort the
// columns.
constexpr size_t max_rows_of_small_matrix = 32;

// Columns are numbered as their monomials are first met, until `sort_columns`.
class MacaulayMatrix {
 public:
  struct Row {
    uint32_t element;
    uint32_t start, size;  // in the list of all entries
    bool is_reducer = false;
  };

  MacaulayMatrix(const BasisMonomials& basis, Work& work)
      : basis_(basis), work_(work), table_(basis.layout()), multiplier_(basis.layout()) {}

  Result<void> build(std::span<const Pair> pairs) {
    std::unordered_map<uint64_t, uint32_t> halves;  // their rows, by element and first column
    // The element takes the upper 32 bits and the monomial the lower, so different halves have
    // different keys.
    const auto key = [](uint64_t element, MonomialId lead) { return element << 32 | lead.value; };
    for (const Pair& pair : pairs) {
      TRY(work_.pay(operations_per_step * term_cost(variable_count())));
      const MonomialId lcm = TRY(table_.intern(basis_.table().exponents(pair.lcm)));
      for (const uint32_t element : {pair.i, pair.j}) {
        // The number of rows is the index that `add_row` is about to fill. Pairs that share an
        // element and an lcm share its row: (1, 2) and (1, 3) with the same lcm give three rows,
        // not four.
        if (halves.try_emplace(key(element, lcm), rows_.size()).second) TRY(add_row(element, lcm));
      }
    }
    const size_t columns_of_halves = table_.size();
    // The table grows while the loop runs, since a new reducer may bring monomials not met before,
    // and these need reducers too. It ends because the monomials a reducer adds are smaller than
    // its first one.
    for (uint32_t column = 0; column < table_.size(); ++column) {
      const MonomialId monomial(column);
      TRY(work_.pay(basis_.search_cost()));
      const uint32_t element = basis_.next_divisor(table_[monomial]);
      // Columns are visited in the order of their numbers, so the place in this list is the number
      // of the monomial.
      reducible_.push_back(element < basis_.size());
      if (!reducible_.back()) continue;
      // A half that already is the wanted multiple becomes the reducer, as a second copy would
      // only reduce to zero. Other halves with the same first column stay ordinary rows. Columns
      // met later can't begin a half, so they need no search.
      const auto half = column < columns_of_halves ? halves.find(key(element, monomial)) : halves.end();
      if (half == halves.end()) TRY(add_row(element, monomial));
      (half == halves.end() ? rows_.back() : rows_[half->second]).is_reducer = true;
    }
    return {};
  }

  // Numbers the columns from the greatest monomial down, and returns their monomials.
  Result<std::vector<MonomialId>> sort_columns() {
    TRY(work_.pay(table_.sort_cost() + entries_.size()));
    std::vector<MonomialId> monomials = table_.descending();
    std::vector<uint32_t> places(monomials.size());
    // If x, x^2 and 1 were met in this order, the monomials are listed as 1, 0, 2 and the places
    // are 1, 0, 2 as well: x^2 comes first, x second. The entries of a row then rise, as `RowView`
    // demands.
    for (uint32_t place = 0; place < monomials.size(); ++place) places[monomials[place].value] = place;
    for (uint32_t& entry : entries_) entry = places[entry];
    return monomials;
  }

  const MonomialTable& table() const { return table_; }
  std::span<const Row> rows() const { return rows_; }
  std::span<const uint32_t> columns(const Row& row) const { return std::span(entries_).subspan(row.start, row.size); }
  // Takes the number from the table, not the place after sorting.
  bool is_reducible(MonomialId monomial) const { return reducible_[monomial.value]; }

 private:
  size_t variable_count() const { return table_.layout().variable_count; }

  Result<void> add_row(uint32_t element, MonomialId lead) {
    const std::span<const MonomialId> monomials = basis_.monomials(element);
    TRY(footprint_.add(1, sizeof(Row) + sizeof(RowView<RationalKernel>) + monomials.size() * sizeof(uint32_t)));
    TRY(work_.pay((monomials.size() + operations_per_step) * table_.lookup_cost()));
    rows_.push_back({element, static_cast<uint32_t>(entries_.size()), static_cast<uint32_t>(monomials.size())});
    multiplier_.clear();
    // The element's leading monomial has to divide `lead`. The table of multipliers holds just the
    // one in use, so it is cleared for each row.
    const Monomial multiplier = multiplier_[TRY(multiplier_.quotient(table_[lead], basis_.lead(element)))];
    const size_t columns_before = table_.size();
    for (MonomialId monomial : monomials) {
      // Multiplying by a monomial keeps the order of the terms, so the first entry of the row is
      // `lead`.
      entries_.push_back(TRY(table_.product(multiplier, basis_.table()[monomial])).value);
    }
    // A column takes its monomial, its place in the table, and a cell of the dense row.
    return footprint_.add(table_.size() - columns_before, (variable_count() + 16) * sizeof(uint32_t));
  }

  const BasisMonomials& basis_;
  Work& work_;
  MonomialTable table_, multiplier_;
  std::vector<Row> rows_;
  std::vector<uint32_t> entries_;
  std::vector<bool> reducible_;  // by monomial
  Footprint footprint_;
};

template <class Field>
uint64_t bytes_of(const std::vector<typename Field::Element>& values) {
  return values.size() * (sizeof(uint32_t) + sizeof(typename Field::Element)) +
         (total_length(values) - values.size()) * sizeof(uint64_t);
}

template <class Field>
Result<std::vector<WorkingPolynomial<Field>>> spell_out(const MacaulayMatrix& matrix, const Basis<Field>& basis) {
  Footprint footprint;
  std::vector<WorkingPolynomial<Field>> rows;
  for (const MacaulayMatrix::Row& row : matrix.rows()) {
    const WorkingPolynomial<Field>& element = basis[row.element];
    TRY(footprint.add(1, bytes_of<Field>(element.coefficients)));
    TRY(basis.work().pay(basis.coefficients(row.element).limbs));
    WorkingPolynomial<Field>& copy = rows.emplace_back();
    // The entries still are numbers of the matrix's table here, so this must not follow
    // `sort_columns`.
    for (uint32_t column : matrix.columns(row)) copy.monomials.emplace_back(column);
    for (const auto& value : element.coefficients) copy.coefficients.push_back(Field::copy(value));
    if constexpr (Field::fraction_free) copy.scale = element.scale.clone();
  }
  return rows;
}

// Returns the new rows. One that has been a pivot row and isn't new is of no further use.
template <class Field>
Result<std::vector<WorkingPolynomial<Field>>> gauss_jordan(const MacaulayMatrix& matrix, const Basis<Field>& basis) {
  using Polynomial = WorkingPolynomial<Field>;
  Work& work = basis.work();
  const auto greater = [&](MonomialId a, MonomialId b) { return matrix.table().compare(a, b) > 0; };
  // Zero rows come last, so a zero minimum means that only zero rows are left.
  const auto begins_earlier = [&](const Polynomial& a, const Polynomial& b) {
    return !a.is_zero() && (b.is_zero() || greater(a.monomials.front(), b.monomials.front()));
  };

  std::vector<Polynomial> rows = TRY(spell_out(matrix, basis));
  Cancellation<Field> cancellation(basis.field(), work);
  for (auto pivot = rows.begin(); pivot != rows.end(); ++pivot) {
    TRY(work.pay(2 * rows.size() * term_cost(basis.layout().variable_count)));
    std::iter_swap(pivot, std::min_element(pivot, rows.end(), begins_earlier));
    if (pivot->is_zero()) break;
    const MonomialId lead = pivot->monomials.front();
    const auto coefficients = TRY(Coefficients<Field>::of(basis.field(), pivot->coefficients, work));
    Footprint footprint;
    // Earlier pivot rows are included, which makes the form reduced and not just echelon.
    for (Polynomial& row : rows) {
      const auto term = std::ranges::lower_bound(row.monomials, lead, greater);
      if (&row != &*pivot && term != row.monomials.end() && *term == lead) {
        TRY(cancellation.cancel(row, term - row.monomials.begin(), pivot->monomials, coefficients, matrix.table()));
        // Cancelling over the integers multiplies the row, and the common factors would pile up
        // from pivot to pivot.
        if constexpr (Field::fraction_free) TRY(make_primitive(row, work));
      }
      TRY(work.pay(row.size() / operations_per_step));
      TRY(footprint.add(1, bytes_of<Field>(row.coefficients)));
    }
    // Its column is now cleared from the other rows, so nothing needs it any more. The rows that
    // remain have falling leading monomials, on which the insertion in `run_rounds` relies.
    if (matrix.is_reducible(lead)) *pivot = {};
  }
  std::erase_if(rows, [](const Polynomial& row) { return row.is_zero(); });
  return rows;
}

// Reduces the rows of a matrix with sorted columns one by one.
template <class Field>
class RowByRow {
 public:
  RowByRow(const MacaulayMatrix& matrix, const Basis<Field>& basis)
      : basis_(basis), dense_(basis.field(), static_cast<uint32_t>(matrix.table().size()), basis.work()) {
    // The views point into the matrix and the basis, so both must outlive this object, and the
    // columns must be sorted beforehand.
    for (const MacaulayMatrix::Row& row : matrix.rows()) {
      (row.is_reducer ? reducers_ : others_).push_back({matrix.columns(row), &basis.coefficients(row.element)});
    }
    std::ranges::sort(reducers_, {}, first_column);
  }

  Result<bool> has_new_row() {
    for (const RowView<Field>& row : others_) {
      // The remainders aren't stored, so each row is reduced by the reducers alone, and the first
      // that isn't empty settles the answer.
      if (!TRY(remainder(row)).columns.empty()) return true;
    }
    return false;
  }

  Result<std::vector<SparseRow<Field>>> new_rows() && {
    for (const RowView<Field>& row : others_) {
      SparseRow<Field> rest = TRY(remainder(row));
      if (!rest.columns.empty()) TRY(add_new_row(std::move(rest)));
    }
    // The first column rises, so the leading monomials fall, as they do after `gauss_jordan`.
    std::ranges::sort(new_rows_, {}, [](const SparseRow<Field>& row) { return row.columns.front(); });
    return std::move(new_rows_);
  }

 private:
  static uint32_t first_column(const RowView<Field>& row) { return row.columns.front(); }

  Result<SparseRow<Field>> remainder(RowView<Field> row) {
    TRY(dense_.load(row));
    // Reducers that begin before the row can't meet it. The others go from left to right, since
    // each may fill columns further right but none that has been cleared.
    TRY(dense_.reduce({std::ranges::lower_bound(reducers_, first_column(row), {}, first_column), reducers_.end()}));
    // These aren't sorted, and needn't be: a new row has no entry in the first column of another
    // new row or of a reducer, so a cleared column isn't filled again.
    TRY(dense_.reduce(new_views_));
    return dense_.take();
  }

  // Clearing its column from the earlier ones at once keeps their numbers as short as those of a reduced form.
  Result<void> add_new_row(SparseRow<Field> row) {
    const size_t newest = new_rows_.size();
    new_rows_.emplace_back(), new_coefficients_.emplace_back(), new_views_.emplace_back();
    TRY(set_new_row(newest, std::move(row)));
    TRY(basis_.work().pay(newest));
    for (size_t k = 0; k < newest; ++k) {
      // The newest row has no entry in the first columns of the earlier ones, so an earlier row
      // keeps its first entry when the newest is subtracted from it.
      if (!std::ranges::binary_search(new_rows_[k].columns, first_column(new_views_[newest]))) continue;
      TRY(dense_.load(new_views_[k]));
      TRY(dense_.reduce({&new_views_[newest], 1}));
      TRY(set_new_row(k, TRY(dense_.take())));
    }
    return {};
  }

  Result<void> set_new_row(size_t k, SparseRow<Field> row) {
    // The difference may wrap when the row gets shorter, but the sum comes out right: from 100
    // bytes, replacing 40 by 24 gives 84.
    new_bytes_ += bytes_of<Field>(row.values) - bytes_of<Field>(new_rows_[k].values);
    TRY(check_size(new_bytes_, 1));
    new_rows_[k] = std::move(row);
    new_coefficients_[k] = TRY(Coefficients<Field>::of(basis_.field(), new_rows_[k].values, basis_.work()));
    // The view is remade with each replacement, because its span points to the columns of the row
    // that was stored before.
    new_views_[k] = {new_rows_[k].columns, &new_coefficients_[k]};
    return {};
  }

  const Basis<Field>& basis_;
  DenseRow<Field> dense_;
  std::vector<RowView<Field>> reducers_, others_, new_views_;
  std::vector<SparseRow<Field>> new_rows_;
  // A deque, because `new_views_` points to its elements and appending to it doesn't move them.
  // The rows may sit in a vector, as moving one leaves the buffer of its columns in place.
  std::deque<Coefficients<Field>> new_coefficients_;
  uint64_t new_bytes_ = 0;
};

template <class Field>
Result<std::vector<WorkingPolynomial<Field>>> row_by_row(MacaulayMatrix& matrix, const Basis<Field>& basis) {
  // Sorting comes before `RowByRow` reads the columns, and the list returned turns places back
  // into monomials.
  const std::vector<MonomialId> monomials = TRY(matrix.sort_columns());
  std::vector<SparseRow<Field>> rows = TRY(RowByRow(matrix, basis).new_rows());
  std::vector<WorkingPolynomial<Field>> polynomials(rows.size());
  for (size_t k = 0; k < rows.size(); ++k) {
    for (uint32_t column : rows[k].columns) polynomials[k].monomials.push_back(monomials[column]);
    polynomials[k].coefficients = std::move(rows[k].values);
  }
  return polynomials;
}

}  // namespace

template <class Field>
Result<std::vector<WorkingPolynomial<Field>>> f4_matrix_reduce_pairs(Basis<Field>& basis, std::span<const Pair> pairs) {
  MacaulayMatrix matrix(basis, basis.work());
  TRY(matrix.build(pairs));
  auto rows =
      TRY(matrix.rows().size() <= max_rows_of_small_matrix ? gauss_jordan(matrix, basis) : row_by_row(matrix, basis));
  // The matrix and its table end with this call, so the monomials have to move to the basis's
  // table.
  for (auto& row : rows) TRY(move_monomials(row.monomials, matrix.table(), basis.table(), basis.work()));
  return rows;
}

template <class Field>
Result<bool> has_new_row(const Basis<Field>& basis, std::span<const Pair> pairs) {
  MacaulayMatrix matrix(basis, basis.work());
  TRY(matrix.build(pairs));
  // Only the renumbering is needed. No row leaves this function, so the monomials aren't mapped
  // back and the basis stays as it is.
  TRY(matrix.sort_columns());
  return RowByRow(matrix, basis).has_new_row();
}

#define INSTANTIATE(Field)                                                                                             \
  template Result<std::vector<WorkingPolynomial<Field>>> f4_matrix_reduce_pairs(Basis<Field>&, std::span<const Pair>); \
  template Result<bool> has_new_row(const Basis<Field>&, std::span<const Pair>)
INSTANTIATE(FpWordKernel);
INSTANTIATE(FpBigKernel);
INSTANTIATE(RationalKernel);
#undef INSTANTIATE

}  // namespace morvex_engine::polynomial::groebner
