// Lists interleaved, padded and cut into pieces of the same length.
#include <algorithm>

#include "morvex-engine/src/domains/linear_algebra/element.hpp"
#include "morvex-engine/src/domains/linear_algebra/ops/structure.hpp"
#include "morvex-engine/src/execution/execution_host/dispatch_lists.hpp"
#include "morvex-engine/src/execution/execution_host/matrix_paths.hpp"
#include "morvex-engine/src/execution/execution_host/term_paths.hpp"
#include "morvex-engine/src/runtime/limits.hpp"
#include "morvex-engine/src/terms/conversions.hpp"

namespace morvex_engine {

using morvex_numeric::Integer;

// Two matrices of one row each are woven together as matrices. Everything else goes to the terms,
// where item i of the left list is followed by item i of the right: {1, 2} and {a, b} become {1,
// a, 2, b}. The right slot is read as a matrix only if the left one is a matrix.
Outcome apply_riffle(ExecutionHost& host, SemanticOperator operation, Args slots) {
  const auto left = TRY(matrix_operand(host, slots[0]));
  const auto right = left ? TRY(matrix_operand(host, slots[1])) : std::nullopt;
  if (right && left->rows() == 1 && right->rows() == 1) {
    return host.matrix_value(TRY(linear_algebra::riffle_row_vectors(*left, *right)));
  }
  return on_terms(host, operation, slots, [](Session& session, Terms operands) -> Maybe<TermId> {
    const auto left = TRY(list_items(session, operands[0])), right = TRY(list_items(session, operands[1]));
    if (!left || !right) return std::nullopt;
    // In the matrix-surface mode the longer list is cut instead: 3 items and 2 items make 2 pairs.
    if (!session.matrix_surface_mode && left->size() != right->size()) return std::nullopt;
    const size_t pairs = std::min(left->size(), right->size());
    // Each pair gives two items, so the doubled count is held against the limit, before anything
    // is built.
    if (2 * pairs > max_list_items) return std::nullopt;
    std::vector<TermId> items;
    for (size_t i = 0; i < pairs; ++i) items.insert(items.end(), {(*left)[i], (*right)[i]});
    return TRY(new_list(session, items));
  });
}

Outcome apply_pad_left(ExecutionHost& host, SemanticOperator operation, Args slots) {
  const auto length = exact_integer(host.session().terms, TRY(host.slot_as_term(slots[1])));
  // The sign is tested before the cast, because a negative length would turn into a huge unsigned
  // one. The limit also bounds how many zeros are allocated below.
  if (!length || *length < 0 || static_cast<uint64_t>(*length) > max_list_items) {
    return host.unevaluated(operation, slots);
  }
  const auto wanted = static_cast<uint64_t>(*length);
  if (const auto matrix = TRY(matrix_operand(host, slots[0])); matrix && matrix->rows() == 1) {
    return host.host_outcome_from_structure_matrix(TRY(linear_algebra::pad_left_row_vector(*matrix, wanted)));
  }
  return on_terms(host, operation, slots, [&](Session& session, Terms operands) -> Maybe<TermId> {
    const auto items = TRY(list_items(session, operands[0]));
    if (!items) return std::nullopt;
    // Zeros go in front, and the last items are kept: {1, 2, 3} padded to 5 is {0, 0, 1, 2, 3},
    // and to 2 it is {2, 3}. As the smaller of both counts, this keeps both subtractions below
    // from running under zero.
    const size_t kept = std::min(items->size(), wanted);
    std::vector<TermId> padded(wanted - kept, push_int(session, 0));
    padded.insert(padded.end(), items->end() - kept, items->end());
    return TRY(new_list(session, padded));
  });
}

Outcome apply_partition(ExecutionHost& host, SemanticOperator operation, Args slots) {
  const auto length = exact_integer(host.session().terms, TRY(host.slot_as_term(slots[1])));
  // Zero has to stop here: the matrix path divides by the length, and the loop over the terms
  // would never shrink its rest.
  if (!length || *length < 1) return host.unevaluated(operation, slots);
  const auto cols = static_cast<uint64_t>(*length);
  if (const auto row = TRY(integer_row(host, slots[0])); row && row->cols() != 0) {
    const auto entries = row->view<Integer>();
    // The division drops an incomplete last block: 7 entries cut by 3 give 2 rows, and the seventh
    // entry is left out. If no matrix comes of it, the terms are tried.
    auto blocks = linear_algebra::generate(
        {row->cols() / cols, cols}, [&](uint64_t block, uint64_t i) { return entries(0, block * cols + i).clone(); });
    if (blocks) return host.matrix_value(*std::move(blocks));
  }
  return on_terms(host, operation, slots, [&](Session& session, Terms operands) -> Maybe<TermId> {
    const auto items = TRY(list_items(session, operands[0]));
    if (!items) return std::nullopt;
    std::vector<TermId> blocks;
    // Ends when fewer items are left than a block needs, so these are dropped as in the matrix
    // path. A list shorter than one block gives an empty list.
    for (Terms rest = *items; rest.size() >= cols; rest = rest.subspan(cols)) {
      blocks.push_back(TRY(new_list(session, rest.first(cols))));
    }
    return TRY(new_list(session, blocks));
  });
}

}  // namespace morvex_engine
