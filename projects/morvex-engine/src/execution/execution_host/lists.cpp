// Lists made, put together and cut, and their sizes.
#include <algorithm>

#include "morvex-engine/src/domains/linear_algebra/element.hpp"
#include "morvex-engine/src/domains/linear_algebra/object_ref.hpp"
#include "morvex-engine/src/domains/linear_algebra/ops/access.hpp"
#include "morvex-engine/src/domains/linear_algebra/ops/structure.hpp"
#include "morvex-engine/src/execution/execution_host/dispatch_lists.hpp"
#include "morvex-engine/src/execution/execution_host/matrix_paths.hpp"
#include "morvex-engine/src/execution/execution_host/operands.hpp"
#include "morvex-engine/src/execution/execution_host/term_paths.hpp"
#include "morvex-engine/src/runtime/limits.hpp"
#include "morvex-engine/src/terms/apply.hpp"
#include "morvex-engine/src/terms/arithmetic.hpp"
#include "morvex-engine/src/terms/containers.hpp"
#include "morvex-engine/src/terms/conversions.hpp"
#include "morvex-engine/src/terms/iterator.hpp"

namespace morvex_engine {

using Slice = linear_algebra::IndexSpec::Slice;
using linear_algebra::MatrixValue;
using morvex_ir::TermKind;
using morvex_numeric::Integer;

// ---- Making lists

Outcome apply_range(ExecutionHost& host, SemanticOperator operation, Args slots) {
  // A range of 4096 values can still become a matrix of one row in matrix-surface mode. One of
  // 4097 values, or any range outside that mode, is given as a list of terms.
  constexpr size_t max_matrix_items = 4096;
  Session& session = host.session();
  const auto values = range_between(session, TRY(host.slots_as_terms(slots)));
  if (!values) return host.unevaluated(operation, slots);
  if (!session.matrix_surface_mode || values->size() > max_matrix_items) return answer(TRY(new_list(session, *values)));
  // There is one row, so the row index is ignored and the column, counted from 0, picks the value.
  return host.matrix_value(TRY(linear_algebra::generate({1, values->size()}, [&](uint64_t, uint64_t col) {
    return Integer(*exact_integer(session.terms, (*values)[col]));
  })));
}

// Calls the function in the first operand with 1, 2, up to the count in the second. A count of 3
// collects the results for 1, 2 and 3, and a count of 0 gives an empty list.
Outcome apply_array(ExecutionHost& host, SemanticOperator operation, Args slots) {
  return on_terms(host, operation, slots, [](Session& session, Terms operands) -> Maybe<TermId> {
    const TermId function = function_by_name(session, operands[0]);
    const auto count = exact_integer(session.terms, operands[1]);
    // The order of the tests matters: the count must be there before it is read, and it must not
    // be negative before it is cast to an unsigned number.
    if (!count || *count < 0 || static_cast<uint64_t>(*count) > max_list_items) return std::nullopt;
    std::vector<TermId> items;
    for (int64_t i = 1; i <= *count; ++i) {
      const TermId index = push_int(session, i);
      const auto item = TRY(try_apply_callable(session, function, {index}));
      // When the function can't be applied directly, the call is rebuilt as a term and evaluated
      // again. Each index thus adds exactly one item, and the list is as long as the count says.
      items.push_back(item ? *item : TRY(re_eval_term(session, rebuild_application(session, function, {index}))));
    }
    return TRY(new_list(session, items));
  });
}

// ---- Putting lists together

namespace {

// The matrices that all slots hold; none as soon as one holds something else.
std::optional<std::vector<MatrixValue>> held_matrices(ExecutionHost& host, Args slots) {
  // Without slots the answer is an empty vector and not none. apply_size asks with exactly one
  // slot, so front() has an element there, and apply_join asks with two or more.
  std::vector<MatrixValue> matrices;
  for (SlotValue slot : slots) {
    const auto ref = host.matrix_ref_from_slot(slot);
    auto matrix = ref ? host.session().matrices().resolve_owning(*ref) : std::nullopt;
    if (!matrix) return std::nullopt;
    matrices.push_back(*std::move(matrix));
  }
  return matrices;
}

}  // namespace

// Joins stored matrices in matrix-surface mode and lists of terms otherwise. One slot that holds
// no matrix sends all of them to the lists, so the two forms are not mixed.
Outcome apply_join(ExecutionHost& host, SemanticOperator operation, Args slots) {
  if (host.session().matrix_surface_mode && slots.size() > 1) {
    if (const auto matrices = held_matrices(host, slots)) {
      // references() hands out references into the matrices held here, which therefore have to
      // stay alive until the join is done.
      return host.host_outcome_from_structure_matrix(TRY(linear_algebra::join_matrices(references(*matrices))));
    }
  }
  return on_terms(host, operation, slots, [](Session& session, Terms lists) -> Maybe<TermId> {
    // The first pass checks and counts, the second one copies. Lists of 2 and 3 items reserve 5
    // places, and a total beyond the limit is turned down before any item is copied.
    size_t count = 0;
    for (TermId list : lists) {
      // One operand that is no collection leaves the whole call unanswered. Neighbouring lists are
      // not joined on their own.
      if (!session.terms.is_kind(list, TermKind::Collection)) return std::nullopt;
      count += session.terms.children(list).size();
    }
    if (count > max_list_items) return std::nullopt;
    std::vector<TermId> items;
    items.reserve(count);
    for (TermId list : lists) {
      const Terms part = session.terms.children(list);
      items.insert(items.end(), part.begin(), part.end());
    }
    return TRY(new_list(session, items));
  });
}

// Tries the matrix path first. When that has no answer, which is not an error, the container is
// taken as terms and gets one item more.
Outcome apply_append_prepend(ExecutionHost& host, SemanticOperator operation, Args slots) {
  if (auto outcome = TRY(host_matrix_append_prepend(host, operation, slots[0], slots[1]))) return *std::move(outcome);
  return on_terms(host, operation, slots, [&](Session& session, Terms operands) -> Maybe<TermId> {
    const auto items = container_items(session, operands[0]);
    // The test is >= because an item is still to come: a container with one item less than the
    // limit is filled up to it, and a full one is turned down.
    if (!items || items->size() >= max_list_items) return std::nullopt;
    std::vector<TermId> longer;
    longer.reserve(items->size() + 1);
    // The new item goes in before the old ones or after them: {a, b} and x give {x, a, b} for
    // Prepend and {a, b, x} for Append.
    if (operation == SemanticOperator::Prepend) longer.push_back(operands[1]);
    longer.insert(longer.end(), items->begin(), items->end());
    if (operation == SemanticOperator::Append) longer.push_back(operands[1]);
    return TRY(with_operands(session, operands[0], longer));
  });
}

// ---- Taking lists apart

Outcome apply_take_drop(ExecutionHost& host, SemanticOperator operation, Args slots) {
  // None from the matrix path means only that the operands don't suit it, so the terms are tried
  // next.
  if (auto outcome = TRY(host_matrix_take_drop(host, operation, slots[0], slots[1]))) return *std::move(outcome);
  return on_terms(host, operation, slots, [&](Session& session, Terms operands) -> Maybe<TermId> {
    const auto items = container_items(session, operands[0]);
    const auto count = exact_integer(session.terms, operands[1]);
    if (!items || !count || *count < 0) return std::nullopt;
    // Limits the cut to the length, since first() and subspan() must not reach past the end. With
    // 3 items and a count of 5 the cut is 3: Take keeps all three and Drop leaves none. A count of
    // 0 does the reverse.
    const size_t cut = std::min(items->size(), static_cast<size_t>(*count));
    const bool take = operation == SemanticOperator::Take;
    return TRY(with_operands(session, operands[0], take ? items->first(cut) : items->subspan(cut)));
  });
}

namespace {

// The entry of a single row, or a row of several.
Maybe<HostOutcome> matrix_item(ExecutionHost& host, const MatrixValue& matrix, uint64_t place) {
  // A matrix of one row is read like a flat list. Place 2 is the third entry in a 1 by 5 matrix,
  // but the whole third row in a 3 by 2 matrix.
  const bool flat = matrix.rows() == 1;
  // The limit follows the same choice, columns for a single row and rows otherwise. A place at or
  // past it gives none, and apply_extract goes on to the terms.
  if (matrix.is_empty() || place >= (flat ? matrix.cols() : matrix.rows())) return std::nullopt;
  if (flat) return answer(TRY(matrix_entry_to_term_session(host.session(), matrix, 0, place)));
  // The range leaves out its end, so place to place + 1 is one row. The column side stays empty
  // because the columns aren't cut.
  const Slice row{{linear_algebra::Range{place, place + 1}}, {}};
  return TRY(host.row_outcome(TRY(slice_matrix(matrix, row))));
}

}  // namespace

// Indices count from 1 and places from 0: index 1 is place 0. Index 0 and negative ones leave the
// call unevaluated, so the subtraction can't go below zero.
Outcome apply_extract(ExecutionHost& host, SemanticOperator operation, Args slots) {
  Session& session = host.session();
  const auto index = exact_integer(session.terms, TRY(numeric_operand(host, slots[1])));
  if (!index || *index < 1) return host.unevaluated(operation, slots);
  const auto place = static_cast<uint64_t>(*index - 1);
  if (const auto matrix = TRY(matrix_operand(host, slots[0]))) {
    if (auto item = TRY(matrix_item(host, *matrix, place))) return *std::move(item);
  }
  return on_terms(host, operation, slots, [&](Session&, Terms operands) -> Maybe<TermId> {
    const auto items = container_items(session, operands[0]);
    // Reached also when the matrix had no such place. An operand without items, or with too few,
    // gives none.
    return items && place < items->size() ? std::optional((*items)[place]) : std::nullopt;
  });
}

// ---- Sizes

Outcome apply_size(ExecutionHost& host, SemanticOperator operation, Args slots) {
  if (slots.size() != 1) return host.unevaluated(operation, slots);
  Session& session = host.session();
  const auto list_of = [&](std::initializer_list<uint64_t> lengths) {
    std::vector<TermId> items;
    for (uint64_t length : lengths) items.push_back(push_int(session, static_cast<int64_t>(length)));
    return answer(push_list(session, items));
  };
  // A matrix without rows isn't answered here. It goes on as a term, like anything else that isn't
  // a stored matrix.
  if (const auto held = held_matrices(host, slots); held && held->front().rows() != 0) {
    return list_of({held->front().rows(), held->front().cols()});
  }
  const TermId list = TRY(host.slot_as_term(slots[0]));
  // With an unknown item the length can't be told, so the call stays as it is.
  if (!is_list(session, list) || has_unknown_item(session, list)) return host.unevaluated(operation, slots);
  const Terms items = session.terms.children(list);
  // The first item decides whether the list is flat: {4, 5, 6} gives {3}, and an empty list gives
  // {0}.
  if (items.empty() || !is_list(session, items[0])) return list_of({items.size()});
  if (has_third_level(session, list)) return host.unevaluated(operation, slots);
  // A list of lists gives two lengths: {{1, 2, 3}, {4, 5, 6}} gives {2, 3}. Without a common shape
  // the call stays unevaluated.
  const auto shape = list_shape(session.terms, list);
  return shape ? list_of({shape->rows, shape->cols}) : host.unevaluated(operation, slots);
}

}  // namespace morvex_engine
