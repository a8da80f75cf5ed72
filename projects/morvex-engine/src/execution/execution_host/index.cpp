// Parts read and replaced. A stored matrix has a way of its own for reading a row or an entry and for stores by two
// subscripts, and in the matrix-surface mode for all. Everything else is done on terms.
#include "morvex-engine/src/terms/index.hpp"

#include <algorithm>

#include "morvex-engine/src/diagnostics.hpp"
#include "morvex-engine/src/domains/linear_algebra/element.hpp"
#include "morvex-engine/src/domains/linear_algebra/object_ref.hpp"
#include "morvex-engine/src/execution/execution_host/execution_host.hpp"
#include "morvex-engine/src/runtime/limits.hpp"
#include "morvex-engine/src/runtime/session.hpp"
#include "morvex-engine/src/terms/conversions.hpp"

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

// ---- Reading a matrix

class MatrixReader {
 public:
  MatrixReader(Session& session, const MatrixValue& matrix) : session_(session), matrix_(matrix) {}

  Result<TermId> operator()(const matrix_target::Cell& cell) const { return entry(cell.row, cell.col); }
  Result<TermId> operator()(const matrix_target::Row& target) const {
    return matrix_row_to_list_session(session_, matrix_, target.row);
  }
  Result<TermId> operator()(const matrix_target::Whole&) const {
    std::vector<TermId> column;
    for (uint64_t col = 0; col < matrix_.cols(); ++col) {
      for (uint64_t row = 0; row < matrix_.rows(); ++row) {
        column.push_back(TRY(new_list(session_, {TRY(entry(row, col))})));
      }
    }
    return new_list(session_, column);
  }
  Result<TermId> operator()(const matrix_target::OutOfRange& target) const {
    return invalid_index_diagnostic(target.index, matrix_.rows() * matrix_.cols());
  }
  Result<TermId> operator()(const matrix_target::Slice&) const {
    return part_diagnostic("evaluate_index_axes_matrix", "matrix_axis_slice_store_only");
  }
  Result<TermId> operator()(const matrix_target::Unsupported&) const {
    return part_diagnostic("evaluate_index_axes_matrix", "unsupported_matrix_index_axes");
  }

 private:
  Result<TermId> entry(uint64_t row, uint64_t col) const {
    return matrix_entry_to_term_session(session_, matrix_, row, col);
  }

  Session& session_;
  const MatrixValue& matrix_;
};

// ---- Changing a matrix. Whatever can be refused comes before the first write.

class MatrixWriter {
 public:
  MatrixWriter(const TermStore& terms, MatrixValue& matrix, TermId value)
      : terms_(terms), matrix_(matrix), value_(value) {}

  Result<void> operator()(const matrix_target::Cell& cell) const {
    MatrixEntry entry = TRY(term_to_matrix_entry(terms_, value_, matrix_.parent()));
    TRY(grow(cell.shape));
    return matrix_.set_owned(cell.row, cell.col, std::move(entry));
  }
  Result<void> operator()(const matrix_target::Slice& slice) const {
    std::vector<MatrixEntry> entries;
    for (TermId item : TRY(slice_items(slice.is_column ? slice.shape.rows : slice.shape.cols))) {
      entries.push_back(TRY(term_to_matrix_entry(terms_, item, matrix_.parent())));
    }
    TRY(grow(slice.shape));
    for (uint64_t at = 0; at < entries.size(); ++at) {
      const uint64_t row = slice.is_column ? at : slice.index, col = slice.is_column ? slice.index : at;
      TRY(matrix_.set_owned(row, col, std::move(entries[at])));
    }
    return {};
  }
  Result<void> operator()(const matrix_target::OutOfRange& target) const {
    return invalid_index_diagnostic(target.index, matrix_.rows() * matrix_.cols());
  }
  Result<void> operator()(const matrix_target::Row&) const {
    return part_diagnostic("store_index_axes_matrix", "matrix_row_store_unsupported");
  }
  Result<void> operator()(const matrix_target::Whole&) const { return (*this)(matrix_target::Unsupported()); }
  Result<void> operator()(const matrix_target::Unsupported&) const {
    return part_diagnostic("store_index_axes_matrix", "unsupported_matrix_store_axes");
  }

 private:
  // An element behind the last one turns the matrix into a single column.
  Result<void> grow(MatrixShape shape) const {
    if (shape.cols >= matrix_.cols()) return matrix_.grow(shape.rows, shape.cols);
    const uint64_t count = matrix_.rows() * matrix_.cols();
    MatrixValue column = TRY(reshape_with_order(matrix_, count, 1, linear_algebra::Order::ColumnMajor));
    TRY(column.grow(shape.rows, shape.cols));
    matrix_ = std::move(column);
    return {};
  }

  // The terms for a whole row or column: a list of them, or a single one for a length of 1. Items may be wrapped, as
  // those of a column are.
  Result<std::vector<TermId>> slice_items(uint64_t length) const {
    const auto mismatch = [&](std::string_view reason, uint64_t got) {
      return refusal(DiagnosticCode::ShapeMismatch, reason)
          .detail("expected", std::to_string(length))
          .detail("got", std::to_string(got));
    };
    if (terms_.number(value_)) {
      if (length != 1) return mismatch("store_axis_scalar_len_mismatch", 1);
      return std::vector{value_};
    }
    if (!terms_.is_kind(value_, TermKind::Collection)) {
      return refusal(DiagnosticCode::TypeMismatch, "store_axis_value_not_vector");
    }
    const Terms items = terms_.children(value_);
    if (items.size() != length) return mismatch("store_axis_len_mismatch", items.size());
    std::vector<TermId> bare(items.begin(), items.end());
    for (TermId& item : bare) {
      const Terms inner = terms_.children(item);
      if (terms_.is_kind(item, TermKind::Collection) && inner.size() == 1) item = inner[0];
    }
    return bare;
  }

  const TermStore& terms_;
  MatrixValue& matrix_;
  const TermId value_;
};

// ---- Changing a list

Result<TermId> store_in_list(Session& session, TermId list, IndexSpecs specs, TermId value) {
  if (!session.terms.is_kind(list, TermKind::Collection)) {
    return invalid_index_diagnostic(0).detail("reason", "store_index_target_not_collection");
  }
  if (specs.size() == 1) {
    const auto& form = specs[0].form;
    if (const auto* position = std::get_if<IndexSpec::Position>(&form)) {
      return store_flat_at_one_based(session, list, position->position, value);
    }
    if (const auto* linear = std::get_if<IndexSpec::Linear>(&form)) {
      return store_flat_at_one_based(session, list, linear->position, value);
    }
    if (const auto* end = std::get_if<IndexSpec::FromEnd>(&form)) {
      const auto length = static_cast<int64_t>(session.terms.children(list).size());
      if (end->offset <= -length || end->offset > INT64_MAX - length) {
        return invalid_index_diagnostic(end->offset, static_cast<uint64_t>(length));
      }
      return store_flat_at_one_based(session, list, length + end->offset, value);
    }
  } else if (specs.size() == 2) {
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
  const std::vector<IndexSpec> specs = with_values(session_, request_.index_specs[spec_row]);
  const auto ref = matrix_ref_from_slot(target);
  const auto matrix = ref ? session_.matrices().resolve_owning(*ref) : std::nullopt;
  if (ref && !matrix) return host_diagnostic("index_matrix_missing");
  std::optional<MatrixTarget> place;
  if (matrix && std::ranges::none_of(specs, is_computed)) {
    place = session_.matrix_surface_mode ? matrix_axes_to_store_target(matrix->shape(), specs, MatrixAccess::Read)
                                         : row_or_entry(matrix->shape(), specs);
  }
  release_target(target);
  if (place) return answer(TRY(std::visit(MatrixReader(session_, *matrix), *place)));
  return answer(TRY(index_term(session_, TRY(slot_as_term(target)), specs)));
}

Outcome ExecutionHost::apply_store_index(uint32_t spec_row, SlotValue target, SlotValue value) {
  if (spec_row >= request_.index_specs.size()) {
    return host_diagnostic("store_index_axes_out_of_range").detail("axes", spec_row);
  }
  const std::vector<IndexSpec> specs = with_values(session_, request_.index_specs[spec_row]);
  if (std::ranges::any_of(specs, is_computed)) {
    return Diagnostic(DiagnosticCode::InvalidIndex).detail("reason", "index_not_integer");
  }
  const auto ref = matrix_ref_from_slot(target);
  if (!ref || (!session_.matrix_surface_mode && specs.size() != 2)) {
    const TermId list = TRY(slot_as_term(target));
    return answer(TRY(store_in_list(session_, list, specs, TRY(slot_as_term(value)))));
  }

  linear_algebra::MatrixObjectStore& matrices = session_.matrices();
  const TermId term = TRY(slot_as_term(value));
  if (!matrices.contains(*ref)) return part_diagnostic("store_index_axes_matrix", "matrix_ref_missing");
  release_target(target);
  if (matrix_ref_from_slot(value) == ref) matrices.keep(*ref);  // the request may still answer it
  const MatrixRef changed = TRY(matrices.assign(*ref, first_value(), [&](MatrixValue& matrix) {
    const MatrixTarget place = matrix_axes_to_store_target(matrix.shape(), specs, MatrixAccess::Store);
    return std::visit(MatrixWriter(session_.terms, matrix, term), place);
  }));
  return stored_matrix(changed);
}

}  // namespace morvex_engine
