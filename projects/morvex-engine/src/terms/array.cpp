/*
 * Reads terms as rows and columns and builds terms from them, however an array is kept. A view
 * works out its shape once, from the kind of term and its first item, and later lookups rely on
 * that shape. Building goes the other way: new_array asks a callback for the entries and leaves
 * shapes without any to empty_array, whose encoding block reads back. join_blocks ties both ends
 * together, with views as the source and new_array as the sink.
 */
#include "morvex-engine/src/terms/array.hpp"

#include <vector>

#include "morvex-engine/src/diagnostics.hpp"
#include "morvex-engine/src/domains/linear_algebra/element.hpp"
#include "morvex-engine/src/runtime/limits.hpp"
#include "morvex-engine/src/runtime/session.hpp"
#include "morvex-engine/src/terms/containers.hpp"
#include "morvex-engine/src/terms/conversions.hpp"

namespace morvex_engine {

using linear_algebra::MatrixShape;
using morvex_ir::TermKind;

namespace {

// An empty list can't show that it is 0 x n or 1 x 0. The one kind of collection that has a parameter can: it holds the
// number of columns, and 0 stands for the empty row.
constexpr uint32_t kind_with_width = 8;

}  // namespace

ArrayView::ArrayView(Session& session, linear_algebra::MatrixValue matrix)
    : session_(&session), matrix_(std::move(matrix)), shape_(matrix_->shape()) {}

// x + 1 gives none here, as x may yet turn out to be a matrix, while block takes it as 1 x 1.
// Lists go on to block even with names among their items.
std::optional<ArrayView> ArrayView::of(Session& session, TermId term) {
  return is_list(session, term) || !has_name(session, term) ? block(session, term) : std::nullopt;
}

std::optional<ArrayView> ArrayView::block(Session& session, TermId term) {
  const TermStore& terms = session.terms;
  if (is_entry(session, term)) return ArrayView(session, term, {1, 1});
  if (terms.is_kind(term, TermKind::Null)) return ArrayView(session, term, {0, 0});
  if (!is_rectangular(session, term)) return std::nullopt;
  const Terms items = terms.children(term);
  if (items.empty()) {
    const morvex_ir::CollectionKind kind = terms.node(term).collection();
    if (kind.kind != kind_with_width) return ArrayView(session, term, {0, 0});
    // Reads back what empty_array stored: parameter 0 is 1 x 0, parameter 3 is 0 x 3.
    return ArrayView(session, term, {kind.parameter == 0 ? 1u : 0u, kind.parameter});
  }
  // The test for a rectangle has passed, so the first item speaks for the rest.
  if (!is_list(session, items[0])) return ArrayView(session, term, {1, items.size()});
  return ArrayView(session, term, {items.size(), terms.children(items[0]).size()});
}

TermId ArrayView::at(uint64_t row, uint64_t col) const {
  assert(row < rows() && col < cols());
  if (matrix_) return *matrix_entry_to_term_session(*session_, *matrix_, row, col);
  if (!is_list(*session_, term_)) return term_;
  const Terms items = session_->terms.children(term_);
  return is_list(*session_, items[0]) ? session_->terms.children(items[row])[col] : items[col];
}

bool is_entry(const Session& session, TermId term) {
  return !is_list(session, term) && !session.terms.is_kind(term, TermKind::Null) && !is_unknown_list(session, term);
}

Result<TermId> new_array(Session& session, MatrixShape shape, const std::function<TermId(uint64_t, uint64_t)>& entry) {
  // Comes before the vectors are sized, so a refused shape allocates nothing.
  TRY(linear_algebra::element_count(shape.rows, shape.cols));
  if (shape.rows == 0 || shape.cols == 0) return empty_array(session, shape);
  if (shape == MatrixShape{1, 1}) return entry(0, 0);
  std::vector<TermId> rows(shape.rows), items(shape.cols);
  for (uint64_t row = 0; row < shape.rows; ++row) {
    for (uint64_t col = 0; col < shape.cols; ++col) {
      if (!spend(session, 1)) return budget_exceeded();
      items[col] = entry(row, col);
    }
    rows[row] = push_list(session, items);
  }
  return shape.rows == 1 ? rows[0] : new_list(session, rows);
}

Result<TermId> empty_array(Session& session, MatrixShape shape) {
  assert(shape.rows == 0 || shape.cols == 0);
  // 3 x 0 becomes a list of three empty lists and 0 x 0 the plain empty list; neither needs a
  // width. That leaves 1 x 0 and 0 x n for the next line.
  if (shape.cols == 0 && shape.rows != 1) return new_list(session, std::vector(shape.rows, push_list(session, {})));
  return session.terms.push_collection({kind_with_width, static_cast<uint32_t>(shape.cols)}, {});
}

namespace {

struct Band {  // the blocks of one row of brackets
  std::vector<ArrayView> blocks;
  MatrixShape shape;
};

// The shape of the whole; each band gets its own.
Result<MatrixShape> fit_together(std::vector<Band>& bands) {
  const auto misfit = [](std::string_view reason, uint64_t expected, uint64_t got) {
    return linear_algebra::refusal(DiagnosticCode::ShapeMismatch, reason)
        .detail("expected", std::to_string(expected))
        .detail("got", std::to_string(got));
  };
  MatrixShape whole;
  for (Band& band : bands) {
    // Needs at least one block in the band, which is why join_blocks drops emptied bands before
    // the call.
    band.shape.rows = band.blocks[0].rows();
    for (const ArrayView& block : band.blocks) {
      if (block.rows() != band.shape.rows) return misfit("join_rows_mismatch", band.shape.rows, block.rows());
      band.shape.cols += block.cols();
    }
    // The first band sets the width. Blocks of 2 x 3 and 2 x 1 make a band of 2 x 4; with 1 x 4
    // below, the whole is 3 x 4, while 1 x 3 is refused with 4 expected and 3 got.
    whole = {whole.rows + band.shape.rows, bands[0].shape.cols};
    if (band.shape.cols != whole.cols) return misfit("join_cols_mismatch", whole.cols, band.shape.cols);
  }
  return whole;
}

}  // namespace

Maybe<TermId> join_blocks(Session& session, TermId rows) {
  if (!is_list(session, rows)) return std::nullopt;
  std::vector<Band> bands;
  bool has_entries = false;
  for (TermId row : session.terms.children(rows)) {
    if (!is_list(session, row)) return std::nullopt;
    if (!spend(session, session.terms.children(row).size())) return budget_exceeded();
    Band& band = bands.emplace_back();
    for (TermId item : session.terms.children(row)) {
      auto block = ArrayView::block(session, item);
      if (!block) return std::nullopt;
      has_entries |= block->count() != 0;
      band.blocks.push_back(*std::move(block));
    }
  }
  // Among themselves empty blocks keep their sides, where those fit: [1:0] is a row.
  const auto is_left_out = [&](const ArrayView& block) {
    return has_entries ? block.count() == 0 : block.shape() == MatrixShape();
  };
  for (Band& band : bands) std::erase_if(band.blocks, is_left_out);
  std::erase_if(bands, [](const Band& band) { return band.blocks.empty(); });
  // With entries a misfit is an error. Without them, sides that don't fit just give 0 x 0.
  const MatrixShape whole = has_entries ? TRY(fit_together(bands)) : fit_together(bands).value_or(MatrixShape());

  // The entries are asked for row by row, so the block that holds the next one is never far.
  const Band* band = bands.data();
  const ArrayView* block = nullptr;
  uint64_t top = 0, left = 0;
  return TRY(new_array(session, whole, [&](uint64_t row, uint64_t col) {
    // The band has to change before the block is reset to its first. One step forward is enough,
    // as blocks kept beside entries have at least one row and column; without entries new_array
    // never calls this. With bands of 2 and 1 rows, row 2 moves top from 0 to 2 and reads row 0 of
    // the second band.
    if (row == top + band->shape.rows) top += band++->shape.rows;
    if (col == 0) block = band->blocks.data(), left = 0;
    if (col == left + block->cols()) left += block++->cols();
    return block->at(row - top, col - left);
  }));
}

}  // namespace morvex_engine
