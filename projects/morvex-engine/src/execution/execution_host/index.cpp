// Parts read and replaced. A stored matrix has a way of its own for reading a row or an entry and for stores by two
// subscripts; everything else is done on terms. In the matrix-surface mode all arrays are addressed alike.
#include "morvex-engine/src/terms/index.hpp"

#include <algorithm>

#include "morvex-engine/src/diagnostics.hpp"
#include "morvex-engine/src/domains/linear_algebra/element.hpp"
#include "morvex-engine/src/domains/linear_algebra/object_ref.hpp"
#include "morvex-engine/src/execution/execution_host/arrays.hpp"
#include "morvex-engine/src/execution/execution_host/execution_host.hpp"
#include "morvex-engine/src/prices.hpp"
#include "morvex-engine/src/runtime/limits.hpp"
#include "morvex-engine/src/runtime/session.hpp"
#include "morvex-engine/src/terms/apply.hpp"
#include "morvex-engine/src/terms/conversions.hpp"
#include "morvex-engine/src/terms/subscripts.hpp"

namespace morvex_engine {

using linear_algebra::MatrixEntry;
using linear_algebra::MatrixShape;
using linear_algebra::MatrixValue;
using linear_algebra::refusal;
using morvex_ir::TermKind;

namespace {

Diagnostic part_diagnostic(std::string_view component, std::string_view reason) {
  return Diagnostic(DiagnosticCode::UnsupportedOperation).detail("component", component).detail("reason", reason);
}

// Both store_in_list and the matrix-surface branch of apply_store_index refuse with this, so a
// target that isn't a collection gets the same diagnostic in either mode.
Diagnostic not_a_collection() {
  return invalid_index_diagnostic(0).detail("reason", "store_index_target_not_collection");
}

// ---- Reading an array

Outcome read_subscripts(ExecutionHost& host, SlotValue target, IndexSpecs specs) {
  Session& session = host.session();
  // Three readings are tried in turn: a part of an array, then a call with the subscripts as
  // arguments, then the question left as it is. The array is looked up before the target is
  // released.
  const auto array = TRY(array_operand(host, target));
  host.release_target(target);
  // An operand that is no array and an array that read_array gives no part for both fall through
  // to the call below.
  if (const auto part = array ? TRY(read_array(session, *array, specs)) : std::nullopt) return answer(*part);
  const TermId term = TRY(host.slot_as_term(target));
  if (const auto call = TRY(call_with_subscripts(session, term, specs))) {
    // The first item of the call is its head. A handle goes through ApplyHead with the head
    // included; anything else is applied to the items after it, and falls through if that gives no
    // value.
    if (is_handle(session, term)) return host.apply_to_terms(SemanticOperator::ApplyHead, *call);
    const Terms arguments = Terms(*call).subspan(1);
    if (const auto value = TRY(try_apply_callable(session, term, arguments))) return answer(*value);
  }
  // No subscripts at all, on an array, ask for the whole of it.
  if (array && specs.empty()) return answer(term);
  return HostOutcome::residual(SlotValue::term(TRY(unread_part(session, term, specs))));
}

// ---- Changing a matrix. Whatever can be refused comes before the first write.

// The terms for a whole row or column: a list of them, or a single one for a length of 1. Items may be wrapped, as
// those of a column are.
Result<std::vector<TermId>> slice_items(const TermStore& terms, TermId value, const matrix_target::Slice& slice) {
  // The shape is the one after the store. In a shape of 3 rows and 2 columns a column takes 3
  // items and a row takes 2.
  const uint64_t length = slice.is_column ? slice.shape.rows : slice.shape.cols;
  const auto mismatch = [&](std::string_view reason, uint64_t got) {
    return refusal(DiagnosticCode::ShapeMismatch, reason)
        .detail("expected", std::to_string(length))
        .detail("got", std::to_string(got));
  };
  // A bare number isn't spread over a longer row or column; it counts as one item.
  if (terms.number(value)) {
    if (length != 1) return mismatch("store_axis_scalar_len_mismatch", 1);
    return std::vector{value};
  }
  if (!terms.is_kind(value, TermKind::Collection)) {
    return refusal(DiagnosticCode::TypeMismatch, "store_axis_value_not_vector");
  }
  const Terms items = terms.children(value);
  if (items.size() != length) return mismatch("store_axis_len_mismatch", items.size());
  std::vector<TermId> bare(items.begin(), items.end());
  // Only one level is taken off: {{1}, {2}} becomes {1, 2}, while an item such as {1, 2} stays as
  // it is.
  for (TermId& item : bare) {
    const Terms inner = terms.children(item);
    if (terms.is_kind(item, TermKind::Collection) && inner.size() == 1) item = inner[0];
  }
  return bare;
}

// Why there is no store into what is neither a cell nor a slice.
Diagnostic misplaced(const MatrixTarget& place, MatrixShape shape) {
  // The limit reported is the number of entries, 6 for a matrix of 2 by 3, and not a row or column
  // count.
  const auto* outside = std::get_if<matrix_target::OutOfRange>(&place);
  if (outside) return invalid_index_diagnostic(outside->index, shape.rows * shape.cols);
  return part_diagnostic("store_index_axes_matrix", "unsupported_matrix_store_axes");
}

constexpr uint64_t steps_for_entry = sizeof(Rational) / sizeof(uint64_t);  // of a stored matrix, which is never freed

// New entries are paid for, and the old ones too where longer rows have to be moved apart.
Result<void> grow(Session& session, MatrixValue& matrix, MatrixShape shape) {
  // The shape must not be smaller than the matrix, since count - old is unsigned. From 2 by 3 to 2
  // by 5, 4 entries are new and the 6 old ones count as moved. From 2 by 3 to 3 by 3, 3 are new
  // and none moves. A shape that stays the same costs nothing.
  const uint64_t count = TRY(linear_algebra::element_count(shape.rows, shape.cols));
  const uint64_t old = matrix.rows() * matrix.cols();
  const uint64_t moved = matrix.rows() > 1 && shape.cols > matrix.cols() ? old : 0;
  if (!spend(session, steps_for_entry * (count - old) + moved)) return budget_exceeded();
  return matrix.grow(shape.rows, shape.cols);
}

// Places the value by the subscripts: one cell, or a whole row or column. Values are converted to
// entries of the matrix's own parent first, then the matrix grows to the shape the place calls
// for, then the entries are written. Rows and columns in a place count from 0.
Result<void> store_in_matrix(Session& session, MatrixValue& matrix, IndexSpecs specs, TermId value) {
  const auto entry_of = [&](TermId term) {
    // A longer number costs more, by its limbs, and even the shortest costs a step.
    if (const NumericValue* number = session.terms.number(term)) spend(session, 1 + pass_steps(limbs_in(*number)));
    return term_to_matrix_entry(session.terms, term, matrix.parent());
  };
  const MatrixTarget place = matrix_axes_to_store_target(matrix.shape(), specs);
  if (const auto* cell = std::get_if<matrix_target::Cell>(&place)) {
    MatrixEntry entry = TRY(entry_of(value));
    TRY(grow(session, matrix, cell->shape));
    return matrix.set_owned(cell->row, cell->col, std::move(entry));
  }
  const auto* slice = std::get_if<matrix_target::Slice>(&place);
  if (!slice) return misplaced(place, matrix.shape());
  // All items are converted before the matrix grows. Converting each one as it is written would
  // leave half a row changed when a later item is refused.
  std::vector<MatrixEntry> entries;
  for (TermId item : TRY(slice_items(session.terms, value, *slice))) {
    entries.push_back(TRY(entry_of(item)));
  }
  TRY(grow(session, matrix, slice->shape));
  for (uint64_t at = 0; at < entries.size(); ++at) {
    // A column with index 1 is written at (0, 1), (1, 1), (2, 1); a row with index 1 at (1, 0),
    // (1, 1), (1, 2).
    const uint64_t row = slice->is_column ? at : slice->index, col = slice->is_column ? slice->index : at;
    TRY(matrix.set_owned(row, col, std::move(entries[at])));
  }
  return {};
}

// ---- Changing an array that is a term. Zeros fill the gaps.

Result<TermId> store_in_array(Session& session, TermId term, IndexSpecs specs, TermId value) {
  // The term must be an array, since the view is used without a check. apply_store_index has made
  // sure of that through array_operand.
  const ArrayView array = *ArrayView::of(session, term);
  // The rows of a list of rows that don't change are shared, and cost nothing.
  const auto keeps_rows = [&](MatrixShape shape) { return array.rows() > 1 && shape == array.shape(); };
  const TermId zero = push_int(session, 0);
  // Lets new_array ask for places outside the old array. Storing 9 at row 1, column 2 of {{5, 6}},
  // with a new shape of 2 by 3, gives {{5, 6, 0}, {0, 0, 9}}.
  const auto old = [&](uint64_t row, uint64_t col) {
    return row < array.rows() && col < array.cols() ? array.at(row, col) : zero;
  };
  const auto no_entry = [] { return refusal(DiagnosticCode::TypeMismatch, "store_value_not_entry"); };
  const MatrixTarget place = matrix_axes_to_store_target(array.shape(), specs);
  if (const auto* cell = std::get_if<matrix_target::Cell>(&place)) {
    if (!is_entry(session, value)) return no_entry();
    // Places count from 0 here and from 1 in the store functions for lists, hence the + 1.
    if (keeps_rows(cell->shape)) return store_nested_matrix_cell(session, term, cell->row + 1, cell->col + 1, value);
    return new_array(session, cell->shape, [&](uint64_t row, uint64_t col) {
      return row == cell->row && col == cell->col ? value : old(row, col);
    });
  }
  const auto* slice = std::get_if<matrix_target::Slice>(&place);
  if (!slice) return misplaced(place, array.shape());
  const std::vector<TermId> items = TRY(slice_items(session.terms, value, *slice));
  // The test for no items is needed, as all_of holds for an empty list.
  if (items.empty() || !std::ranges::all_of(items, [&](TermId item) { return is_entry(session, item); }))
    return no_entry();
  // One row is swapped for another in the outer list. A column touches every row, so it always
  // takes the way below.
  if (!slice->is_column && keeps_rows(slice->shape)) {
    return store_flat_at_one_based(session, term, slice->index + 1, TRY(new_list(session, items)));
  }
  // For a column the items are picked by row, and for a row by column. With items {7, 8} for
  // column 0, place (1, 0) gets 8 and place (1, 1) keeps its old entry.
  return new_array(session, slice->shape, [&](uint64_t row, uint64_t col) {
    return (slice->is_column ? col : row) == slice->index ? items[slice->is_column ? row : col] : old(row, col);
  });
}

// ---- Changing a list

Result<TermId> store_in_list(Session& session, TermId list, IndexSpecs specs, TermId value) {
  if (!session.terms.is_kind(list, TermKind::Collection)) return not_a_collection();
  if (specs.size() == 1) {
    const auto& form = specs[0].form;
    if (const auto* position = std::get_if<IndexSpec::Position>(&form)) {
      return store_flat_at_one_based(session, list, position->position, value);
    }
    if (const auto* linear = std::get_if<IndexSpec::Linear>(&form)) {
      return store_flat_at_one_based(session, list, linear->position, value);
    }
    // Offset 0 is the last item. In a list of 5, offset -4 is position 1, -5 is refused, and 1
    // becomes position 6, which is left to the store to judge. The second test compares against
    // INT64_MAX - length so that the sum below can't overflow.
    if (const auto* end = std::get_if<IndexSpec::FromEnd>(&form)) {
      const auto length = static_cast<int64_t>(session.terms.children(list).size());
      if (end->offset <= -length || end->offset > INT64_MAX - length) {
        return invalid_index_diagnostic(end->offset, static_cast<uint64_t>(length));
      }
      return store_flat_at_one_based(session, list, length + end->offset, value);
    }
  } else if (specs.size() == 2) {
    // Both have to be plain positions. A linear or from-end subscript in a pair ends in the
    // refusal below, as do no subscripts or more than two.
    const auto* row = std::get_if<IndexSpec::Position>(&specs[0].form);
    const auto* col = std::get_if<IndexSpec::Position>(&specs[1].form);
    if (row && col) return store_nested_matrix_cell(session, list, row->position, col->position, value);
  }
  return part_diagnostic("store_index_axes", "unsupported_store_axes");
}

}  // namespace

Outcome ExecutionHost::apply_index(uint32_t spec_row, SlotValue target) {
  if (spec_row >= request_.index_specs.size()) {
    return host_diagnostic("index_axes_out_of_range").detail("axes", spec_row);
  }
  if (session_.matrix_surface_mode) return read_subscripts(*this, target, request_.index_specs[spec_row]);
  // Outside the matrix-surface mode the values of names are put into the subscripts before
  // anything is read.
  const std::vector<IndexSpec> specs = TRY(with_values(session_, request_.index_specs[spec_row]));
  const auto ref = matrix_ref_from_slot(target);
  // Resolved before the target is released, because the matrix is still read further down.
  const auto matrix = ref ? session_.matrices().resolve_owning(*ref) : std::nullopt;
  if (ref && !matrix) return host_diagnostic("index_matrix_missing");
  release_target(target);
  // Only a row or an entry is read straight from the stored matrix. Other subscripts, and targets
  // that aren't stored matrices, go through terms.
  const auto place = matrix ? row_or_entry(matrix->shape(), specs) : std::nullopt;
  if (!place) return answer(TRY(index_term(session_, TRY(slot_as_term(target)), specs)));
  if (!place->col) return answer(TRY(matrix_row_to_list_session(session_, *matrix, place->row)));
  return answer(TRY(matrix_entry_to_term_session(session_, *matrix, place->row, *place->col)));
}

// Sorts the store by what the target is. Terms are rebuilt by store_in_array or store_in_list and
// answered as terms; a stored matrix is changed through the matrix store and answered as a matrix,
// maybe under another ref.
Outcome ExecutionHost::apply_store_index(uint32_t spec_row, SlotValue target, SlotValue value) {
  if (spec_row >= request_.index_specs.size()) {
    return host_diagnostic("store_index_axes_out_of_range").detail("axes", spec_row);
  }
  const auto ref = matrix_ref_from_slot(target);
  // The value becomes a term before any change, so a matrix stored into itself gives its old
  // entries.
  const TermId term = TRY(slot_as_term(value));
  std::vector<IndexSpec> specs;
  if (session_.matrix_surface_mode) {
    const auto array = TRY(array_operand(*this, target));
    if (!array) return not_a_collection();
    specs = TRY(store_positions(session_, array->shape(), request_.index_specs[spec_row]));
    // A matrix without entries has no kind to keep to.
    if (!ref || array->count() == 0)
      return answer(TRY(store_in_array(session_, TRY(slot_as_term(target)), specs, term)));
  } else {
    specs = TRY(with_values(session_, request_.index_specs[spec_row]));
    if (std::ranges::any_of(specs, is_computed)) return index_not_integer();
    // A stored matrix with one subscript is handled as a list of rows, so the answer is then a
    // term and no longer a stored matrix.
    if (!ref || specs.size() != 2) return answer(TRY(store_in_list(session_, TRY(slot_as_term(target)), specs, term)));
  }

  // Both branches have returned if there is no ref, so it can be used from here on without a test.
  linear_algebra::MatrixObjectStore& matrices = session_.matrices();
  if (!matrices.contains(*ref)) return part_diagnostic("store_index_axes_matrix", "matrix_ref_missing");
  release_target(target);
  if (matrix_ref_from_slot(value) == ref) matrices.keep(*ref);  // the request may still answer it
  // Taken before the store, as that may grow the matrix. If 100 by 100 becomes 101 by 100, a copy
  // is charged for 10000 entries, and grow has charged the 100 new ones.
  uint64_t count = 0;
  const MatrixRef changed = TRY(matrices.assign(*ref, first_value(), [&](MatrixValue& matrix) {
    count = matrix.rows() * matrix.cols();
    return store_in_matrix(session_, matrix, specs, term);
  }));
  // Whether there was a copy shows only afterwards, by a ref that differs from the target's.
  if (changed != *ref) spend(session_, steps_for_entry * count);  // a copy
  return stored_matrix(changed);
}

}  // namespace morvex_engine
