/*
 * Does list operations directly on matrices and turns slots and terms into matrices for other
 * operations. matrix_operand is the common entrance: it decides whether a slot counts as a matrix
 * in the current mode, and most functions here start from it. None means that this path doesn't
 * apply, and the caller goes on with terms or leaves the call unevaluated; it is not an error. A
 * matrix of one row is treated like a flat list, by its columns, and other matrices by their rows.
 */
#include "morvex-engine/src/execution/execution_host/matrix_paths.hpp"

#include <algorithm>

#include "morvex-engine/src/diagnostics.hpp"
#include "morvex-engine/src/domains/linear_algebra/element.hpp"
#include "morvex-engine/src/domains/linear_algebra/object_ref.hpp"
#include "morvex-engine/src/domains/linear_algebra/ops/access.hpp"
#include "morvex-engine/src/domains/linear_algebra/ops/sets.hpp"
#include "morvex-engine/src/domains/linear_algebra/ops/structure.hpp"
#include "morvex-engine/src/execution/execution_host/execution_host.hpp"
#include "morvex-engine/src/runtime/limits.hpp"
#include "morvex-engine/src/runtime/session.hpp"
#include "morvex-engine/src/terms/containers.hpp"
#include "morvex-engine/src/terms/conversions.hpp"

namespace morvex_engine {

using linear_algebra::ElementParentKind;
using linear_algebra::ExactComplex;
using Slice = linear_algebra::IndexSpec::Slice;
using linear_algebra::MatrixValue;
using morvex_numeric::Integer;

// Outside matrix-surface mode a matrix must have at least two rows and one column to count, so a 1
// by 3 matrix gives none there and is left to the functions for lists. In the mode any matrix
// counts, even an empty one.
Maybe<MatrixValue> matrix_operand(ExecutionHost& host, SlotValue slot) {
  const auto ref = TRY(host.matrix_ref_or_intern_numeric(slot));
  auto matrix = ref ? host.session().matrices().resolve_owning(*ref) : std::nullopt;
  const bool counts = matrix && (host.session().matrix_surface_mode || (matrix->rows() > 1 && matrix->cols() > 0));
  return counts ? std::move(matrix) : std::nullopt;
}

namespace {

// Drops the error of a failed construction, so that callers see only that there is no matrix and
// can go another way.
std::optional<MatrixValue> made(Result<MatrixValue> matrix) {
  return matrix ? std::optional(*std::move(matrix)) : std::nullopt;
}

}  // namespace

// Take keeps the front up to the cut and Drop the rest. With a count of 2, a 1 by 5 matrix is cut
// into columns 0 to 2 and 2 to 5, ends left out. A 3 by 4 matrix is cut by rows instead.
Maybe<HostOutcome> host_matrix_take_drop(ExecutionHost& host, SemanticOperator operation, SlotValue list,
                                         SlotValue count) {
  const auto wanted = exact_integer(host.session().terms, TRY(host.slot_as_term(count)));
  if (!wanted || *wanted < 0) return std::nullopt;
  const auto matrix = TRY(matrix_operand(host, list));
  if (!matrix) return std::nullopt;
  const bool flat = matrix->rows() == 1;
  const uint64_t length = flat ? matrix->cols() : matrix->rows();
  // A count beyond the length is no error: Take then keeps everything, and Drop gets an empty
  // range at the end.
  const uint64_t cut = std::min(length, static_cast<uint64_t>(*wanted));
  const linear_algebra::Range kept =
      operation == SemanticOperator::Take ? linear_algebra::Range{0, cut} : linear_algebra::Range{cut, length};
  const Slice slice = flat ? Slice{{}, {kept}} : Slice{{kept}, {}};
  return TRY(host.host_outcome_from_structure_matrix(TRY(slice_matrix(*matrix, slice))));
}

// Works in matrix-surface mode only. An item that is a matrix is joined as it is, and a single
// number only to a matrix of one row.
Maybe<HostOutcome> host_matrix_append_prepend(ExecutionHost& host, SemanticOperator operation, SlotValue list,
                                              SlotValue item) {
  Session& session = host.session();
  if (!session.matrix_surface_mode) return std::nullopt;
  auto added = TRY(matrix_operand(host, item));
  const auto matrix = TRY(matrix_operand(host, list));
  if (!matrix) return std::nullopt;
  if (!added) {
    if (matrix->rows() != 1) return std::nullopt;
    added = single_entry(session, TRY(host.slot_as_term(item)));
    // The number must not change the kind of the others. Machine and exact numbers don't mix, and
    // 1/2 isn't put into a matrix of integers, whereas an integer may join fractions. What doesn't
    // fit is left to the terms.
    const bool fits =
        added && added->is_machine() == matrix->is_machine() &&
        !(added->parent() == ElementParentKind::Rationals && matrix->parent() == ElementParentKind::Integers);
    if (!fits) return std::nullopt;
  }
  // The array holds references, so the swap for Prepend changes their order without moving a
  // matrix.
  std::reference_wrapper<const MatrixValue> parts[] = {*matrix, *added};
  if (operation == SemanticOperator::Prepend) std::swap(parts[0], parts[1]);
  return TRY(host.host_outcome_from_structure_matrix(TRY(linear_algebra::join_matrices(parts))));
}

Maybe<HostOutcome> host_matrix_union_intersection(ExecutionHost& host, SemanticOperator operation, Args lists) {
  if (lists.empty()) return std::nullopt;
  std::vector<MatrixValue> rows;
  for (SlotValue list : lists) {
    auto row = TRY(integer_row(host, list));
    // One list that is no row of integers ends the whole operation, so sets are not formed from
    // some of the lists.
    if (!row) return std::nullopt;
    rows.push_back(*std::move(row));
  }
  auto set =
      made(operation == SemanticOperator::Union ? linear_algebra::union_integer_row_vectors(references(rows))
                                                : linear_algebra::intersection_integer_row_vectors(references(rows)));
  if (!set) return std::nullopt;
  return TRY(host.matrix_value(*std::move(set)));
}

// Finds rows in matrix-surface mode only, since matrix_operand wants more than one row outside it.
Maybe<MatrixValue> integer_row(ExecutionHost& host, SlotValue slot) {
  // Lists written as terms are turned away before matrix_operand could store them as a matrix, so
  // they remain lists.
  if (slot.is(SlotValue::Kind::Term) && is_list(host.session(), slot.as_term())) return std::nullopt;
  auto matrix = TRY(matrix_operand(host, slot));
  const bool fits = matrix && matrix->rows() == 1 && matrix->parent() == ElementParentKind::Integers;
  return fits ? std::move(matrix) : std::nullopt;
}

// Gives the places counted from 1: in the row {4, 7, 4} the needle 4 is at 1 and 3. An empty
// vector says that the needle isn't there, while none says that this path doesn't apply.
Maybe<std::vector<int64_t>> matrix_1xn_integer_needle(ExecutionHost& host, SlotValue list, SlotValue needle) {
  const auto row = TRY(integer_row(host, list));
  const auto value = exact_integer(host.session().terms, TRY(host.slot_as_term(needle)));
  if (!row || row->cols() == 0 || !value) return std::nullopt;
  // integer_row has made sure that the entries are integers, which this view needs.
  const auto entries = row->view<Integer>();
  std::vector<int64_t> places;
  for (uint64_t col = 0; col < row->cols(); ++col) {
    // An entry too large for 64 bits gives none and so can't equal the value, which is known to be
    // there.
    if (entries(0, col).to_i64() == value) places.push_back(static_cast<int64_t>(col + 1));
  }
  return places;
}

// Also takes what matrix_operand leaves out, such as the flat list {2, 5} outside matrix-surface
// mode. Lists inside the term give none.
Maybe<MatrixValue> numbers_as_matrix(ExecutionHost& host, SlotValue slot) {
  if (auto matrix = TRY(matrix_operand(host, slot))) return matrix;
  Session& session = host.session();
  const TermId term = TRY(host.slot_as_term(slot));
  // Charged before any_list goes through the items, so a long list can't be scanned for free.
  if (!spend(session, session.terms.children(term).size())) return budget_exceeded();
  if (any_list(session, session.terms.children(term))) return std::nullopt;
  return term_to_exact_matrix_session(session, term);
}

// Makes a 1 by 1 matrix that keeps the kind of the number: integer, fraction, machine number or
// complex.
std::optional<MatrixValue> single_entry(Session& session, TermId term) {
  const auto matrix = [](auto entry) {
    std::vector<decltype(entry)> entries;
    // Moved in with push_back, because an initializer list would copy the entry.
    entries.push_back(std::move(entry));
    return made(MatrixValue::from_row_major(1, 1, std::move(entries)));
  };
  if (const NumericValue* number = session.terms.number(term)) {
    if (const auto* integer = number->get_if<Integer>()) return matrix(integer->clone());
    if (const auto* rational = number->get_if<Rational>()) return matrix(rational->clone());
    if (const double* real = number->get_if<double>()) return matrix(*real);
    return std::nullopt;
  }
  auto value = term_scalar_complex_session(session, term);
  // A value without an imaginary part is turned down here, since plain real numbers have been
  // dealt with above.
  return value && !value->im.is_zero() ? matrix(*std::move(value)) : std::nullopt;
}

// Gives the entries of an exact row or column in order. Machine numbers and matrices with both
// sides other than 1 give none.
std::optional<ExactEntries> vector_entries(const MatrixValue& matrix) {
  if (matrix.is_machine() || (matrix.rows() != 1 && matrix.cols() != 1)) return std::nullopt;
  if (auto rationals = matrix.to_rationals_row_major()) return *std::move(rationals);
  const auto entries = matrix.view<ExactComplex>();
  // A column is read through a transposed view, so one loop over the columns serves both
  // directions.
  const auto line = matrix.rows() == 1 ? entries : entries.transposed();
  std::vector<ExactComplex> values;
  for (uint64_t i = 0; i < line.cols(); ++i) values.push_back(line(0, i).clone());
  // One entry with an imaginary part keeps all of them complex. If there is none, only the real
  // parts are returned, and callers get fractions wherever the numbers permit.
  if (std::ranges::any_of(values, [](const ExactComplex& value) { return !value.im.is_zero(); })) return values;
  std::vector<Rational> real;
  for (ExactComplex& value : values) real.push_back(std::move(value.re));
  return real;
}

// The references point into the given vector, which must outlive them and must not grow in the
// meantime.
std::vector<std::reference_wrapper<const MatrixValue>> references(const std::vector<MatrixValue>& matrices) {
  return {matrices.begin(), matrices.end()};
}

}  // namespace morvex_engine
