// Sums and differences along a list, and sums over a window that moves along it.
#include "morvex-engine/src/diagnostics.hpp"
#include "morvex-engine/src/domains/linear_algebra/ops/products.hpp"
#include "morvex-engine/src/domains/linear_algebra/price.hpp"
#include "morvex-engine/src/execution/execution_host/dispatch_lists.hpp"
#include "morvex-engine/src/execution/execution_host/matrix_paths.hpp"
#include "morvex-engine/src/execution/execution_host/term_paths.hpp"
#include "morvex-engine/src/runtime/limits.hpp"
#include "morvex-engine/src/terms/arithmetic.hpp"
#include "morvex-engine/src/terms/conversions.hpp"

namespace morvex_engine {

using linear_algebra::arithmetic_steps;
using linear_algebra::ExactComplex;
using linear_algebra::MatrixValue;
using morvex_numeric::Integer;

namespace {

// One pair of names for both kinds of exact numbers, so that the templates below need to be
// written only once.
Rational plus(const Rational& a, const Rational& b) { return Rational::add(a, b); }
Rational minus(const Rational& a, const Rational& b) { return Rational::sub(a, b); }
ExactComplex plus(const ExactComplex& a, const ExactComplex& b) { return complex_add(a, b); }
ExactComplex minus(const ExactComplex& a, const ExactComplex& b) { return complex_sub(a, b); }

// Both stop when the budget is gone.
template <class T>
void accumulate(std::vector<T>& values, StepMeter meter) {
  // Works in place: values[i - 1] is already the sum up to there, so {1, 2, 3} becomes {1, 3, 6},
  // and the price of each step follows the sum as it grows. Each addition is paid for before it is
  // done. If the budget runs out, the rest of the items are still the old ones, and the caller has
  // to ask the meter.
  for (size_t i = 1; i < values.size() && meter.spend(arithmetic_steps(values[i - 1], values[i])); ++i) {
    values[i] = plus(values[i - 1], values[i]);
  }
}

template <class T>
void subtract_neighbours(std::vector<T>& values, StepMeter meter) {
  // Each difference overwrites the earlier item of its pair, which no later step reads again;
  // values[i] is still the original. {1, 4, 9} becomes {3, 5, 9}, and the last item is then
  // removed.
  for (size_t i = 1; i < values.size() && meter.spend(arithmetic_steps(values[i - 1], values[i])); ++i) {
    values[i - 1] = minus(values[i], values[i - 1]);
  }
  // The last item has no successor, so its place holds no difference. An empty vector must not be
  // popped.
  if (!values.empty()) values.pop_back();
}

// Along a row or column of exact numbers; none for other matrices. A row stays a row, and a column a column.
Maybe<HostOutcome> along_vector(ExecutionHost& host, SemanticOperator operation, const MatrixValue& matrix) {
  Session& session = host.session();
  auto entries = vector_entries(matrix);
  if (!entries) return std::nullopt;
  const bool sums = operation == SemanticOperator::Accumulate;
  return std::visit(
      [&](auto& values) -> Maybe<HostOutcome> {
        sums ? accumulate(values, session.meter()) : subtract_neighbours(values, session.meter());
        // Asked before the values are used, since a loop that stopped early leaves a vector that
        // looks complete but is half sums, half input.
        if (session.meter().gone()) return budget_exceeded();
        const uint64_t length = values.size();
        // The differences of a single number are an empty list, built as a term and not as a
        // matrix without entries.
        if (length == 0) return answer(push_list(session, {}));
        const bool row = matrix.rows() == 1;
        // The length is counted after the operation: a column of 4 entries has 3 differences and
        // becomes 3 by 1. A single entry counts as a row.
        MatrixValue result = TRY(MatrixValue::from_row_major(row ? 1 : length, row ? length : 1, std::move(values)));
        if (row) return TRY(host.row_outcome(std::move(result)));
        return TRY(host.host_outcome_from_structure_matrix(std::move(result)));
      },
      *entries);
}

}  // namespace

// A matrix that is neither a row nor a column gets nothing from along_vector and goes on to the
// terms, as a list with symbols does.
Outcome apply_accumulate(ExecutionHost& host, SemanticOperator operation, Args slots) {
  if (const auto matrix = TRY(matrix_operand(host, slots[0]))) {
    if (auto sums = TRY(along_vector(host, operation, *matrix))) return *std::move(sums);
  }
  return on_terms(host, operation, slots, [](Session& session, Terms operands) -> Maybe<TermId> {
    const auto items = TRY(list_items(session, operands[0]));
    if (!items) return std::nullopt;
    std::vector<TermId> sums(items->begin(), items->end());
    for (size_t i = 1; i < sums.size(); ++i) {
      if (!spend(session, 1)) return budget_exceeded();
      // Adds to the sum that was evaluated a step before, so each item is added once and not again
      // for every later sum.
      sums[i] = TRY(evaluate_arithmetic_terms(session, SemanticOperator::Add, {sums[i - 1], sums[i]}));
    }
    return TRY(new_list(session, sums));
  });
}

Outcome apply_differences(ExecutionHost& host, SemanticOperator operation, Args slots) {
  if (const auto matrix = TRY(numbers_as_matrix(host, slots[0]))) {
    if (auto differences = TRY(along_vector(host, operation, *matrix))) return *std::move(differences);
  }
  return on_terms(host, operation, slots, [](Session& session, Terms operands) -> Maybe<TermId> {
    const auto items = TRY(list_items(session, operands[0]));
    if (!items) return std::nullopt;
    std::vector<TermId> differences;
    // Starting from the second item, n items give n - 1 differences, and a list of one item or
    // none gives an empty list.
    for (size_t i = 1; i < items->size(); ++i) {
      if (!spend(session, 1)) return budget_exceeded();
      // The later item comes first in the subtraction: {5, 3} gives {-2}.
      const TermId later = (*items)[i], earlier = (*items)[i - 1];
      differences.push_back(TRY(evaluate_arithmetic_terms(session, SemanticOperator::Subtract, {later, earlier})));
    }
    return TRY(new_list(session, differences));
  });
}

Outcome apply_list_convolve(ExecutionHost& host, SemanticOperator operation, Args slots) {
  return on_terms(host, operation, slots, [](Session& session, Terms operands) -> Maybe<TermId> {
    const auto kernel = TRY(integer_items(session, operands[0])), list = TRY(integer_items(session, operands[1]));
    // A kernel longer than the list would wrap the unsigned subtraction below, and an empty one
    // would get one place more than the list has items.
    if (!kernel || !list || kernel->empty() || kernel->size() > list->size()) return std::nullopt;
    // The kernel stays wholly within the list: 4 items and a kernel of 2 have 3 places.
    const size_t places = list->size() - kernel->size() + 1;
    // The products of all places are paid for at once, before any work is done.
    if (!spend(session, places * kernel->size())) return budget_exceeded();
    std::vector<TermId> sums;
    for (size_t place = 0; place < places; ++place) {
      if (session.meter().gone()) return budget_exceeded();
      Integer sum;
      for (size_t i = 0; i < kernel->size(); ++i) {
        // The kernel is read from its end while the list is read forwards. The kernel {1, 2} over
        // {3, 4, 5} gives 2*3 + 1*4 = 10 and 2*4 + 1*5 = 13.
        sum = Integer::add(sum, Integer::mul((*kernel)[kernel->size() - 1 - i], (*list)[place + i]));
      }
      sums.push_back(push_number(session, std::move(sum)));
    }
    return TRY(new_list(session, sums));
  });
}

}  // namespace morvex_engine
