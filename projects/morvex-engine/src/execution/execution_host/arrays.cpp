/*
 * Gives operations their meaning for arrays, with shapes and with lines along rows or columns,
 * where that differs from flat lists. Control enters through apply_to_arrays, which first deals
 * with unknown lists, then turns Null operands into empty lists and lets the host start over, and
 * then picks a helper by operator. Helpers read operands through array_operand, so a stored matrix
 * can be measured or walked without becoming a list. An empty optional from a helper means that it
 * has no answer; apply_to_arrays then echoes the call as a residual, while its own early nullopt
 * hands the call to the list routines.
 */
#include "morvex-engine/src/execution/execution_host/arrays.hpp"

#include <algorithm>
#include <vector>

#include "morvex-engine/src/diagnostics.hpp"
#include "morvex-engine/src/domains/linear_algebra/object_ref.hpp"
#include "morvex-engine/src/execution/execution_host/dispatch.hpp"
#include "morvex-engine/src/execution/execution_host/execution_host.hpp"
#include "morvex-engine/src/runtime/limits.hpp"
#include "morvex-engine/src/runtime/session.hpp"
#include "morvex-engine/src/terms/compare.hpp"
#include "morvex-engine/src/terms/containers.hpp"
#include "morvex-engine/src/terms/conversions.hpp"

namespace morvex_engine {

using linear_algebra::MatrixShape;
using enum SemanticOperator::Kind;

namespace {

TermId count_term(Session& session, uint64_t count) { return push_int(session, static_cast<int64_t>(count)); }

// ---- Opaque operands

bool has_opaque_operand(const Session& session, Args operands) {
  return std::ranges::any_of(operands, [&](SlotValue slot) {
    return slot.is(SlotValue::Kind::Term) && is_unknown_list(session, slot.as_term());
  });
}

// None: the operation doesn't look into its operands.
Maybe<HostOutcome> with_opaque_operand(ExecutionHost& host, SemanticOperator operation, Args operands) {
  // A Join of several operands can go on with an unknown list among them; a Join of one has to see
  // the blocks inside, so it falls through to the echo.
  if (operation == ApplyHead || operation == Function || (operation == Join && operands.size() > 1))
    return std::nullopt;
  if (operation == Simplify && operands.size() == 1) return HostOutcome::residual(operands[0]);
  // At least one operand is an unknown list held as a Term, so equal slots mean that both are
  // Terms and as_term is valid here. Without a text the question isn't decided and the comparison
  // is echoed.
  if (operation == Equal && operands.size() == 2 && operands[0] == operands[1] &&
      host.session().terms.text(operands[0].as_term())) {
    return answer(true);
  }
  return TRY(host.apply_residual_echo(operation, operands));
}

// ---- Sizes

// The second of two operands, if it is 1 or 2.
Maybe<int64_t> dimension_operand(ExecutionHost& host, Args operands) {
  // Both a missing and an unusable dimension come back as none. Callers tell them apart by the
  // operand count: with one operand they go on without a dimension, with two they give up.
  if (operands.size() != 2) return std::nullopt;
  const auto value = exact_integer(host.session().terms, TRY(host.slot_as_term(operands[1])));
  return value == 1 || value == 2 ? value : std::nullopt;
}

// A matrix that was only measured isn't shown, so the next store needn't copy it.
Maybe<MatrixShape> measure(ExecutionHost& host, SlotValue slot) {
  const auto array = TRY(array_operand(host, slot));
  host.release_target(slot);
  return array ? std::optional(array->shape()) : std::nullopt;
}

// The longer side, but 0 as soon as either side is 0: a 3x5 array gives 5, a 0x5 array gives 0 and
// not 5.
Maybe<TermId> length_of(ExecutionHost& host, SlotValue operand) {
  const auto shape = TRY(measure(host, operand));
  if (!shape) return std::nullopt;
  const auto [shorter, longer] = std::minmax(shape->rows, shape->cols);
  return count_term(host.session(), shorter == 0 ? 0 : longer);
}

// For a 2x3 array the answer is the list {2, 3}, with dimension 1 it is 2 and with dimension 2 it
// is 3. A dimension of 3 leaves shape empty, so the operand isn't even measured and the call ends
// up as a residual.
Maybe<TermId> size_of(ExecutionHost& host, Args operands) {
  Session& session = host.session();
  const auto dimension = TRY(dimension_operand(host, operands));
  const auto shape = operands.size() == 1 || dimension ? TRY(measure(host, operands[0])) : std::nullopt;
  if (!shape) return std::nullopt;
  if (dimension) return count_term(session, dimension == 1 ? shape->rows : shape->cols);
  return push_list(session, {count_term(session, shape->rows), count_term(session, shape->cols)});
}

// ---- Along rows and columns

// The operation's routine for a flat list, on each row or each column. Without a dimension that is along a single row,
// and down the columns of anything else.
Maybe<TermId> along_lines(ExecutionHost& host, SemanticOperator operation, Args operands) {
  // Cuts the array into lines, runs the list routine on each and puts the results together again.
  // For a 2x3 array without a dimension there are three lines of two entries: Sum gives a 1x3
  // array, Accumulate a 2x3 one. With dimension 2 there are two lines of three, and Sum gives a
  // 2x1 array.
  Session& session = host.session();
  const auto dimension = TRY(dimension_operand(host, operands));
  const auto array = operands.size() == 1 || dimension ? TRY(array_operand(host, operands[0])) : std::nullopt;
  if (!array) return std::nullopt;
  const bool by_rows = dimension ? dimension == 2 : array->rows() == 1 || array->shape() == MatrixShape();
  const bool keeps_length = operation == Accumulate || operation == Sort;
  // Nothing to sort or accumulate, so the shape is kept as it is. The other operations go on,
  // since their result has another shape: the Sum of a 4x0 array has no lines and becomes 1x0.
  if (keeps_length && array->count() == 0) return TRY(empty_array(session, array->shape()));

  // Without a dimension a row-wise run is one line whatever rows() says, so the default shape
  // still reaches the list routine once, with its cols() entries.
  const uint64_t lines = by_rows && !dimension ? 1 : by_rows ? array->rows() : array->cols();
  std::vector<TermId> items(lines == 0 ? 0 : by_rows ? array->cols() : array->rows());  // each line pays for it
  std::vector<ArrayView> results;
  for (uint64_t line = 0; line < lines; ++line) {
    for (uint64_t at = 0; at < items.size(); ++at) items[at] = by_rows ? array->at(line, at) : array->at(at, line);
    constexpr uint64_t steps_for_line = 16;
    // Paid before the list is built, so that an array of very many short lines runs into the
    // budget too.
    if (!spend(session, steps_for_line)) return budget_exceeded();
    const SlotValue list = SlotValue::term(TRY(new_list(session, items)));
    // Called straight from the table and with a flat list, so the routine for lists does the work
    // and the rules for arrays aren't asked again.
    const TermId result = TRY(host.slot_as_term(TRY(operation_of(operation).run(host, operation, {&list, 1})).slot()));
    // One line that stays unevaluated makes the whole call a residual; no array is built of
    // finished and open lines.
    if (session.terms.is_application(result, operation)) return std::nullopt;
    // A single line needs no array around it: a row's result is already right, and so is the one
    // value of a column. A sorted or accumulated column must go on, or a 3x1 array would come back
    // as a flat list.
    if (lines == 1 && (by_rows || !keeps_length)) return result;
    auto view = ArrayView::block(session, result);
    if (!view) return std::nullopt;
    results.push_back(*std::move(view));
  }
  const uint64_t length = keeps_length ? items.size() : 1;
  // Every result is one line, read by its position in that line. By columns the indices swap:
  // entry (row, col) is item row of result col.
  return TRY(
      new_array(session, by_rows ? MatrixShape{lines, length} : MatrixShape{length, lines},
                [&](uint64_t row, uint64_t col) { return by_rows ? results[row].at(col) : results[col].at(row); }));
}

// ---- Equality

Outcome array_equality(ExecutionHost& host, SemanticOperator comparison, Args operands) {
  Session& session = host.session();
  const TermId left = TRY(host.slot_as_term(operands[0])), right = TRY(host.slot_as_term(operands[1]));
  // The entry by entry comparison goes first; if it applies, its outcome stands. Only a finished
  // list counts as an answer, any other term is handed on as a residual.
  if (const auto list = TRY(compare_list_broadcast(session, comparison, left, right))) {
    return is_list(session, *list) ? answer(*list) : HostOutcome::residual(SlotValue::term(*list));
  }
  const auto equal = TRY(entries_equal(session, left, right));
  // Equal and Unequal share this line: entries that are equal give true for Equal and false for
  // Unequal. If the entries don't decide, the operands are echoed as they came.
  return equal ? answer(*equal == (comparison == Equal)) : host.apply_residual_echo(comparison, operands);
}

}  // namespace

Maybe<ArrayView> array_operand(ExecutionHost& host, SlotValue slot) {
  Session& session = host.session();
  const auto ref = host.matrix_ref_from_slot(slot);
  // A slot without a matrix reference, or with one that doesn't resolve, goes on to the term path
  // below. There the result is none if the term isn't an array.
  if (auto matrix = ref ? session.matrices().resolve_owning(*ref) : std::nullopt) {
    return ArrayView(session, *std::move(matrix));
  }
  return ArrayView::of(session, TRY(host.slot_as_term(slot)));
}

Maybe<HostOutcome> apply_to_arrays(ExecutionHost& host, SemanticOperator operation, Args operands) {
  Session& session = host.session();
  // Must come before the switch, whose helpers would measure or walk a list whose entries aren't
  // known.
  if (has_opaque_operand(session, operands)) return with_opaque_operand(host, operation, operands);
  const auto is_null = [&](SlotValue slot) {
    return slot.is(SlotValue::Kind::Term) && session.terms.is_kind(slot.as_term(), morvex_ir::TermKind::Null);
  };
  if (std::ranges::any_of(operands, is_null)) {  // which the routines for numbers would take for one
    std::vector<SlotValue> arrays(operands.begin(), operands.end());
    std::ranges::replace_if(arrays, is_null, SlotValue::term(push_list(session, {})));
    // The operation starts over with the new operands. They hold no Null any more, so this branch
    // isn't taken for them again.
    return TRY(host.apply_semantic(operation.discriminant(), arrays));
  }
  const bool is_unary = operands.size() == 1;
  std::optional<TermId> result;
  switch (operation) {
    case Equal:
    case Unequal:
      if (operands.size() != 2) return std::nullopt;
      return TRY(array_equality(host, operation, operands));
    case Join:
      if (!is_unary) return std::nullopt;
      result = TRY(join_blocks(session, TRY(host.slot_as_term(operands[0]))));
      break;
    case Length:
      if (is_unary) result = TRY(length_of(host, operands[0]));
      break;
    case Size:
      result = TRY(size_of(host, operands));
      break;
    // The operand count decides how far a case falls through. Max and Min of several operands go
    // back to the list routines; Accumulate and Sort with a second operand break without a result
    // and are echoed; Sum and Product take the second operand as a dimension.
    case Max:
    case Min:
      if (!is_unary) return std::nullopt;
      [[fallthrough]];
    case Accumulate:
    case Sort:
      if (!is_unary) break;
      [[fallthrough]];
    case Sum:
    case Product:
      result = TRY(along_lines(host, operation, operands));
      break;
    default:
      return std::nullopt;
  }
  return result ? answer(*result) : TRY(host.apply_residual_echo(operation, operands));
}

Maybe<HostOutcome> apply_num_elements(ExecutionHost& host, ExtensionOperatorId head, Args operands) {
  Session& session = host.session();
  if (operands.size() != 1 || session.extensions.name(head) != "NumElements") return std::nullopt;
  // A 2x3 array gives 6. An operand that isn't an array gives none, so the call is left to whoever
  // asked.
  const auto shape = TRY(measure(host, operands[0]));
  return shape ? std::optional(answer(count_term(session, shape->rows * shape->cols))) : std::nullopt;
}

}  // namespace morvex_engine
