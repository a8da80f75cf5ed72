// Matrices made from their sizes, and arithmetic and logic entry by entry.
#include "morvex-engine/src/execution/execution_host/matrices.hpp"

#include <algorithm>

#include "morvex-engine/src/diagnostics.hpp"
#include "morvex-engine/src/domains/linear_algebra/element.hpp"
#include "morvex-engine/src/domains/linear_algebra/object_ref.hpp"
#include "morvex-engine/src/domains/linear_algebra/result.hpp"
#include "morvex-engine/src/execution/execution_host/dispatch_lists.hpp"
#include "morvex-engine/src/execution/execution_host/matrix_paths.hpp"
#include "morvex-engine/src/execution/execution_host/term_paths.hpp"
#include "morvex-engine/src/reasoning/resolve.hpp"
#include "morvex-engine/src/runtime/limits.hpp"
#include "morvex-engine/src/terms/containers.hpp"
#include "morvex-engine/src/terms/conversions.hpp"
#include "morvex-engine/src/terms/structure.hpp"

namespace morvex_engine {

using linear_algebra::ExactComplex;
using linear_algebra::MatrixOperation;
using linear_algebra::MatrixShape;
using linear_algebra::MatrixValue;
using morvex_ir::TermKind;
using morvex_numeric::Integer;

namespace {

constexpr uint64_t max_constructed_entries = 4096;

// None unless both sizes are known and the matrix is small enough.
std::optional<MatrixShape> constructed_shape(std::optional<int64_t> rows, std::optional<int64_t> cols) {
  // Missing and negative sizes have to go first, because the casts below would turn a negative
  // size into a huge one.
  if (!rows || !cols || *rows < 0 || *cols < 0) return std::nullopt;
  const MatrixShape shape{static_cast<uint64_t>(*rows), static_cast<uint64_t>(*cols)};
  // Divides rather than multiplies, so that large sizes can't overflow. With 100 rows the quotient
  // is 40: 100 by 40 passes with 4000 entries, and 100 by 41 doesn't. Zero rows skip the division
  // and pass with any number of columns.
  if (shape.rows != 0 && shape.cols > max_constructed_entries / shape.rows) return std::nullopt;
  return shape;
}

}  // namespace

// Fills a matrix of one or two given sizes with ones and zeros. Unknown, negative or too large
// sizes leave the call as it is.
Outcome apply_matrix_constructor(ExecutionHost& host, SemanticOperator operation, Args sizes) {
  if (sizes.empty() || sizes.size() > 2) return host.unevaluated(operation, sizes);
  const TermStore& terms = host.session().terms;
  // With a single size, front() and back() are the same slot, so one argument n makes an n by n
  // matrix.
  const auto rows = exact_integer(terms, TRY(host.slot_as_term(sizes.front())));
  const auto cols = exact_integer(terms, TRY(host.slot_as_term(sizes.back())));
  const auto shape = constructed_shape(rows, cols);
  if (!shape) return host.unevaluated(operation, sizes);
  auto matrix = linear_algebra::generate(*shape, [&](uint64_t row, uint64_t col) {
    // Ones is 1 everywhere and Eye only where row and column agree, also when the matrix isn't
    // square: 2 by 3 gives {1, 0, 0} and {0, 1, 0}. Other operations that come here get zeros.
    const bool one = operation == SemanticOperator::Ones || (operation == SemanticOperator::Eye && row == col);
    return Integer(one ? 1 : 0);
  });
  return matrix ? host.matrix_value(*std::move(matrix)) : host.unevaluated(operation, sizes);
}

// Puts the numbers of a vector, given as a row or a column, on the diagonal of a square matrix:
// {2, 5} gives {{2, 0}, {0, 5}}. Machine numbers have no entries in vector_entries, so they leave
// the call unevaluated.
Outcome apply_diagonal_matrix(ExecutionHost& host, SemanticOperator operation, Args slots) {
  if (slots.size() != 1) return host.unevaluated(operation, slots);
  const auto diagonal = TRY(numbers_as_matrix(host, slots[0]));
  // The cost of reading the vector is charged before vector_entries goes through it.
  if (diagonal && !spend(host.session(), diagonal->rows() + diagonal->cols())) return budget_exceeded();
  const auto entries = diagonal ? vector_entries(*diagonal) : std::nullopt;
  if (!entries) return host.unevaluated(operation, slots);
  // The entries are either rational or complex. The return type is spelled out because both cases
  // must give the same one.
  auto matrix = std::visit(
      [&]<class T>(const std::vector<T>& values) -> std::optional<MatrixValue> {
        const uint64_t n = values.size();
        // An empty diagonal makes no matrix, and the call stays unevaluated.
        if (n == 0 || n > max_constructed_entries) return std::nullopt;
        // The entries are copied from the vector, which the visitor sees as const, and T() fills
        // the places off the diagonal.
        auto square = linear_algebra::generate(
            {n, n}, [&](uint64_t row, uint64_t col) { return row == col ? linear_algebra::copy(values[row]) : T(); });
        return square ? std::optional(*std::move(square)) : std::nullopt;
      },
      *entries);
  return matrix ? host.matrix_value(*std::move(matrix)) : host.unevaluated(operation, slots);
}

// Repeats one value over a size. Sizes 3 and {3} both mean one row of three, and {2, 3} means two
// rows of three. Numbers become a matrix where the size permits; other values can only fill a
// list.
Outcome apply_constant_array(ExecutionHost& host, SemanticOperator operation, Args slots) {
  Session& session = host.session();
  const TermStore& terms = session.terms;
  const TermId value = TRY(host.slot_as_term(slots[0])), size = TRY(host.slot_as_term(slots[1]));
  const auto count = exact_integer(terms, size);
  // A size that is no collection leaves this empty, so neither of the tests on its length holds.
  const Terms sizes = terms.is_kind(size, TermKind::Collection) ? terms.children(size) : Terms();
  std::optional<MatrixShape> shape;
  if (count) shape = constructed_shape(1, count);
  if (sizes.size() == 1) shape = constructed_shape(1, exact_integer(terms, sizes[0]));
  if (sizes.size() == 2) shape = constructed_shape(exact_integer(terms, sizes[0]), exact_integer(terms, sizes[1]));
  // Without a shape, or with a value that is no single number, the list at the end is what
  // remains.
  if (const auto entry = shape ? single_entry(session, value) : std::nullopt) {
    auto matrix = entry->visit([&](const auto& one) {
      return linear_algebra::generate(*shape, [&](uint64_t, uint64_t) { return linear_algebra::copy(one(0, 0)); });
    });
    // One size asks for a row and two sizes ask for a matrix, even if {1, 3} has the same entries
    // as 3. The two are therefore handed to the host in different ways.
    if (matrix && sizes.size() != 2) return host.row_outcome(*std::move(matrix));
    if (matrix) return host.host_outcome_from_structure_matrix(*std::move(matrix));
  }

  // Only a plain count can still become a list; sizes in braces stay unevaluated. Numbers come
  // here too when the count is above the 4096 entries of a matrix but within the limit of lists.
  if (!count || *count < 0 || static_cast<uint64_t>(*count) > max_list_items) return host.unevaluated(operation, slots);
  return answer(TRY(new_list(session, std::vector<TermId>(static_cast<size_t>(*count), value))));
}

namespace {

// The common way of the three functions below. It works on matrices already stored in the session
// and charges the session's meter.
Outcome entry_by_entry(ExecutionHost& host, MatrixOperation operation, MatrixRef left, MatrixRef right) {
  Session& session = host.session();
  auto result = TRY(execute_linear_algebra_with_bindings({operation, {left, right}}, session.matrices(),
                                                         linear_algebra::matrix_lookup(session), session.meter()));
  return host.matrix_value(std::move(result.matrix()->value));
}

// Ties the two ways of one operation together: the operator that elementwise_zip uses on pairs of
// terms, and the function that takes whole matrices.
struct Elementwise {
  SemanticOperator on_numbers;
  Outcome (*on_matrices)(ExecutionHost&, MatrixRef, MatrixRef);
};

// None marks an operation without a matrix function. apply_elementwise hands it to
// elementwise_logical_zip.
std::optional<Elementwise> arithmetic(SemanticOperator operation) {
  switch (operation) {
    case SemanticOperator::ElementwiseMultiply:
      return {{SemanticOperator::Multiply, host_hadamard}};
    case SemanticOperator::ElementwiseDivide:
      return {{SemanticOperator::Divide, host_elementwise_divide}};
    case SemanticOperator::ElementwisePower:
      return {{SemanticOperator::Power, host_elementwise_power}};
    default:
      return std::nullopt;
  }
}

// The matrix algorithms know neither a single number beside an array nor machine numbers beside exact ones.
bool are_better_as_terms(Session& session, MatrixRef left, MatrixRef right) {
  if (!session.matrix_surface_mode) return false;
  const MatrixValue a = *session.matrices().resolve_owning(left), b = *session.matrices().resolve_owning(right);
  constexpr MatrixShape single{1, 1};
  // With equal shapes only the kind of number counts: 2 by 2 machine numbers beside 2 by 2 exact
  // ones go to the terms. With different shapes a 1 by 1 operand does. A 2 by 3 beside a 3 by 2
  // matrix stays with the matrix algorithms.
  return a.shape() == b.shape() ? a.is_machine() != b.is_machine() : a.shape() == single || b.shape() == single;
}

}  // namespace

Outcome host_hadamard(ExecutionHost& host, MatrixRef left, MatrixRef right) {
  return entry_by_entry(host, MatrixOperation::DotTimes, left, right);
}
Outcome host_elementwise_divide(ExecutionHost& host, MatrixRef left, MatrixRef right) {
  return entry_by_entry(host, MatrixOperation::DotDivide, left, right);
}
Outcome host_elementwise_power(ExecutionHost& host, MatrixRef left, MatrixRef right) {
  return entry_by_entry(host, MatrixOperation::DotPower, left, right);
}

// Chooses between matrices and terms. The matrix function runs only when both operands can be had
// as matrices and are_better_as_terms doesn't object; otherwise the same operation goes pair by
// pair through the terms.
Outcome apply_elementwise(ExecutionHost& host, SemanticOperator operation, Args slots) {
  const auto kernel = arithmetic(operation);
  if (kernel) {
    const auto left = TRY(host.matrix_ref_or_intern_numeric(slots[0]));
    const auto right = TRY(host.matrix_ref_or_intern_numeric(slots[1]));
    if (left && right && !are_better_as_terms(host.session(), *left, *right))
      return kernel->on_matrices(host, *left, *right);
  }
  return on_terms(host, operation, slots, [&](Session& session, Terms operands) -> Maybe<TermId> {
    // A list that isn't known yet can't be paired off, so one such operand leaves the call
    // unevaluated.
    if (std::ranges::any_of(operands, [&](TermId operand) { return is_unknown_list(session, operand); })) {
      return std::nullopt;
    }
    if (kernel) return elementwise_zip(session, kernel->on_numbers, operands[0], operands[1]);
    return elementwise_logical_zip(session, operation, operands[0], operands[1]);
  });
}

// An entry 3 gives 3, stored as an integer or as a fraction. A fraction such as 1/2, a machine or
// complex number, and an integer beyond 64 bits give none.
std::optional<int64_t> matrix_entry_exact_i64(const linear_algebra::MatrixEntry& entry) {
  if (const auto* integer = std::get_if<Integer>(&entry)) return integer->to_i64();
  const auto* rational = std::get_if<Rational>(&entry);
  return rational && rational->is_integer() ? rational->numerator().to_i64() : std::nullopt;
}

}  // namespace morvex_engine
