/*
 * Reads a term as an affine form in given unknowns: a row with one coefficient for each unknown
 * and the constant in the last place. The walk carries a scale down the term and adds each leaf,
 * times that scale, into the row. Products and powers have walkers of their own, and a nested
 * factor goes back through row_of to be read as a constant. What doesn't fit the form is refused
 * through diag_linear.
 */
#include "morvex-engine/src/domains/solve/affine.hpp"

#include <algorithm>

#include "morvex-engine/src/domains/solve/problem.hpp"
#include "morvex-numeric/src/arithmetic/kernel_number.hpp"

namespace morvex_engine::solve {

using morvex_numeric::kernel_number::neg;

AffineReader::AffineReader(const Workspace& work, std::span<const SymbolId> unknowns)
    : Reader(work, diag_linear), unknown_count_(unknowns.size()) {
  // A repeated unknown keeps its first column, since emplace doesn't replace an entry.
  for (size_t column = 0; column < unknowns.size(); ++column) columns_.emplace(unknowns[column], column);
}

// For the unknowns x and y, 3*x - (y + 2) gives the row 3, -1, -2.
Result<AffineRow> AffineReader::row_of(TermId term) const {
  AffineRow row(unknown_count_ + 1);
  TRY(accumulate_affine(term, row, 1));
  return row;
}

Result<void> AffineReader::accumulate_affine(TermId term, AffineRow& row, const NumericValue& scale) const {
  TRY(enter());
  if (const NumericValue* number = work_.number_of(term)) return add_to(row.back(), TRY(product(*number, scale)));
  if (const auto name = work_.terms().symbol(term)) return add_to(row[TRY(column_of(*name))], scale);
  if (work_.terms().is_kind(term, morvex_ir::TermKind::Constant)) return diag_linear("non_affine_constant");
  const SemanticOperator operation = TRY(arithmetic_of(term));
  const Children operands = work_.terms().children(term);
  switch (operation) {
    case SemanticOperator::Add:
      for (TermId summand : operands) TRY(accumulate_affine(summand, row, scale));
      return {};
    case SemanticOperator::Subtract:
      TRY(accumulate_affine(operands[0], row, scale));
      return accumulate_affine(operands[1], row, neg(scale));
    case SemanticOperator::Multiply:
      return accumulate_product(operands, row, scale);
    case SemanticOperator::Divide:
      // Dividing the scale divides everything beneath: (x + 4)/2 adds 1/2 to the column of x and 2
      // to the constant.
      return accumulate_affine(operands[0], row, TRY(quotient(scale, *TRY(denominator_of(operands[1])))));
    case SemanticOperator::Power:
      return accumulate_power(operands[0], operands[1], row, scale);
    // Whatever else arithmetic_of lets through is read as the negation of its first operand, so a
    // new operator there needs its own case here.
    default:
      return accumulate_affine(operands[0], row, neg(scale));
  }
}

Result<void> AffineReader::accumulate_product(Children factors, AffineRow& row, const NumericValue& scale) const {
  TRY(work_.spend(factors.size()));
  NumericValue coefficient = scale.clone();
  std::optional<size_t> column;
  for (TermId factor : factors) {
    if (const NumericValue* number = work_.number_of(factor)) {
      coefficient = TRY(product(coefficient, *number));
    } else if (const auto name = work_.terms().symbol(factor)) {
      const size_t found = TRY(column_of(*name));
      // A second unknown is refused whether it is the same or another, so x*x and x*y both end
      // here, even beside a factor 0.
      if (column) return diag_linear("nonlinear_product");
      column = found;
    } else {
      // Any other factor must be constant: 2*(1 + 3) gives 8, while 2*(x + 1) is refused and not
      // multiplied out.
      coefficient = TRY(product(coefficient, TRY(constant_of(factor))));
    }
  }
  // Without an unknown the product goes to the last place, whose index is unknown_count_.
  return add_to(row[column.value_or(unknown_count_)], coefficient);
}

Result<void> AffineReader::accumulate_power(TermId base, TermId exponent, AffineRow& row,
                                            const NumericValue& scale) const {
  if (const NumericValue* number = work_.number_of(base)) {
    const int64_t count = TRY(exponent_of(exponent));
    if (count < 0) return diag_linear("negative_power");
    return add_to(row.back(), TRY(product(TRY(power(*number, count)), scale)));
  }
  const auto name = work_.terms().symbol(base);
  // Makes the lookup by at() below certain to succeed.
  if (!name || !columns_.contains(*name)) return diag_linear("unsupported_power");
  const int64_t count = TRY(exponent_of(exponent));
  if (count != 0 && count != 1) return diag_linear("nonlinear_power");
  // x^0 counts as one and adds the scale to the constant; x^1 adds it to the column of x.
  return add_to(count == 0 ? row.back() : row[columns_.at(*name)], scale);
}

Result<size_t> AffineReader::column_of(SymbolId name) const {
  const auto found = columns_.find(name);
  if (found == columns_.end()) return diag_linear("foreign_symbol");
  return found->second;
}

Result<NumericValue> AffineReader::constant_of(TermId factor) const {
  // By the word: the rows of nested products are all there at once.
  TRY(work_.spend(unknown_count_ * sizeof(NumericValue) / sizeof(uint64_t)));
  AffineRow row = TRY(row_of(factor));
  // Looks at the sums and not at the symbols, so x - x + 2 passes as the constant 2. An entry with
  // no exact integer value isn't equal to 0 and so is refused.
  const auto is_exact_zero = [](const NumericValue& entry) { return entry.as_exact_integer() == 0; };
  if (!std::all_of(row.begin(), row.end() - 1, is_exact_zero)) return diag_linear("nonlinear_factor");
  return std::move(row.back());
}

}  // namespace morvex_engine::solve
