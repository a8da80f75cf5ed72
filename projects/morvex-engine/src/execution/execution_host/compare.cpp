// Comparison, equality and logic. Only numbers and equal terms decide a question; anything else stays open.
#include "morvex-engine/src/terms/compare.hpp"

#include <algorithm>
#include <array>

#include "morvex-engine/src/diagnostics.hpp"
#include "morvex-engine/src/execution/execution_host/dispatch_arithmetic.hpp"
#include "morvex-engine/src/execution/execution_host/execution_host.hpp"
#include "morvex-engine/src/execution/execution_host/operands.hpp"
#include "morvex-engine/src/prices.hpp"
#include "morvex-engine/src/runtime/limits.hpp"
#include "morvex-engine/src/runtime/session.hpp"
#include "morvex-engine/src/terms/containers.hpp"
#include "morvex-engine/src/terms/conversions.hpp"
#include "morvex-engine/src/terms/patterns.hpp"
#include "morvex-engine/src/terms/structure.hpp"
#include "morvex-engine/src/terms/unary.hpp"

namespace morvex_engine {

using Kind = SlotValue::Kind;

// Compares neighbours in a chain, so 1 < 3 < 2 fails at its second pair and answers false. Two
// operands may also be lists, which are compared entry by entry; a list in a longer chain leaves
// the whole comparison open.
Outcome apply_compare(ExecutionHost& host, SemanticOperator comparison, Args slots) {
  Session& session = host.session();
  const std::vector<TermId> operands = TRY(numeric_operands(host, slots));
  if (operands.size() < 2) return helpers::diag("semantic_operator_arity");
  if (operands.size() == 2) {
    if (const auto list = TRY(compare_list_broadcast(session, comparison, operands[0], operands[1]))) {
      return answer(*list);
    }
  }
  const auto number = [&](size_t at) { return session.terms.number(operands[at]); };
  // All operands are tested before any pair is compared, so 3 < 2 < x stays open although its
  // first pair is false. The loop below also relies on this test when it dereferences number(at).
  if (!std::ranges::all_of(operands, [&](TermId operand) { return is_real_number(session.terms, operand); })) {
    return answer(push_semantic(session, comparison, operands));
  }
  for (size_t at = 1; at < operands.size(); ++at) {
    // The price depends on the two numbers and is paid before they are compared, so large ones
    // can't get past the budget.
    if (!spend(session, comparison_steps(*number(at - 1), *number(at)))) return budget_exceeded();
    const auto holds = compare_numbers(comparison, *number(at - 1), *number(at));
    if (!holds) return helpers::diag("compare_failed");
    if (!*holds) return answer(false);
  }
  return answer(true);
}

namespace {

Result<TermId> compared_operand(ExecutionHost& host, SlotValue slot) {
  return evaluate_compare_operand(host.session(), TRY(host.slot_as_term(slot)));
}

// Whether two terms that look different only do so where one wasn't evaluated. With a name in them they count as they
// look, or TrueQ[x > 0 && y > 0] wouldn't decide. But a head is itself a name, which is found out by comparing.
bool is_open_pair(Session& session, TermId left, TermId right) {
  if (session.matrix_surface_mode) return false;
  const auto is_head = [&](TermId term) { return session.terms.is_application(term, SemanticOperator::Head); };
  // Asked before the names, because a head such as that of an unevaluated x has a name in it and
  // would otherwise count as decided.
  if (is_head(left) || is_head(right)) return true;
  if (has_name(session, left) || has_name(session, right)) return false;
  if (!has_unknown_part(session, left) && !has_unknown_part(session, right)) return false;
  // The sorted forms keep a mere difference in order from counting as a difference between the
  // terms.
  return may_be_same(session, sorted_form(session, left), sorted_form(session, right));
}

}  // namespace

// Goes from cheap tests to dear ones: the kinds of the slots, then identical terms, then lists,
// then numbers. The first that decides answers, and if none does the comparison is kept as a
// residual of the evaluated operands. Different symbols such as x == y stay open, since they may
// still get equal values.
Outcome apply_equality(ExecutionHost& host, SemanticOperator comparison, Args slots) {
  Session& session = host.session();
  const bool wanted = comparison == SemanticOperator::Equal;
  // A stored matrix is compared as the list that it is shown as.
  std::array<SlotValue, 2> listed{slots[0], slots[1]};
  for (SlotValue& slot : listed) {
    if (slot.is(Kind::Value)) slot = SlotValue::term(TRY(host.slot_as_term(slot)));
  }
  // From here on the echoes show the list as well, not the stored matrix. The array lives until
  // the function returns, so slots stays valid.
  slots = listed;
  const Kind kind = slots[0].kind();
  if (kind != slots[1].kind()) return host.apply_residual_echo(comparison, slots);
  if (kind == Kind::Boolean || kind == Kind::Unit) return answer((slots[0] == slots[1]) == wanted);
  if (kind == Kind::Symbol && slots[0] == slots[1]) return answer(wanted);
  if (kind != Kind::Term) return host.apply_residual_echo(comparison, slots);

  const TermId left = TRY(compared_operand(host, slots[0])), right = TRY(compared_operand(host, slots[1]));
  // Has to come before is_same, which would find two Indeterminate operands alike and answer true.
  if (session.terms.is_application(left, SemanticOperator::Indeterminate) && !session.matrix_surface_mode) {
    return host.apply_residual_echo(comparison, slots);
  }
  if (is_same(session, left, right)) return answer(wanted);
  if (is_list(session, left) && is_list(session, right)) {
    if (const auto equal = TRY(lists_equal(session, left, right))) return answer(*equal == wanted);
  }
  if (const auto equal = TRY(numbers_equal(session, left, right))) return answer(*equal == wanted);
  // Two numbers that numbers_equal couldn't decide are reported, since no later value could settle
  // them as it might for a name.
  if (session.terms.number(left) && session.terms.number(right)) return host_diagnostic("compare_failed");
  return HostOutcome::residual(SlotValue::term(push_semantic(session, comparison, {left, right})));
}

// Unlike apply_equality this nearly always decides: terms that differ are not identical, and x ===
// y is false for two different names. Only a pair that is_open_pair takes for unfinished is
// echoed.
Outcome apply_identity(ExecutionHost& host, SemanticOperator comparison, Args slots) {
  const bool wanted = comparison == SemanticOperator::Identical;
  const Kind kind = slots[0].kind();
  if (kind == slots[1].kind() && (kind == Kind::Boolean || kind == Kind::Symbol || kind == Kind::Unit)) {
    return answer((slots[0] == slots[1]) == wanted);
  }
  Session& session = host.session();
  const TermId left = TRY(compared_operand(host, slots[0])), right = TRY(compared_operand(host, slots[1]));
  // A quarter step for each item on the left: 40 items cost 10 steps, fewer than 4 cost none.
  if (!spend(session, session.terms.children(left).size() / 4)) return budget_exceeded();
  const auto same_items = collection_structural_equal(session, left, right);
  // The comparison as collections has the last word where it applies; is_same is asked only when
  // it gives no verdict.
  if (same_items ? *same_items : is_same(session, left, right)) return answer(wanted);
  return is_open_pair(session, left, right) ? host.apply_residual_echo(comparison, slots) : answer(!wanted);
}

// Counts the true operands and reads the answer from the count. Every operand must have a truth
// value first, so False && x is echoed and not cut short. Without operands And gives true (0 == 0)
// and Or gives false.
Outcome apply_logical(ExecutionHost& host, SemanticOperator operation, Args slots) {
  size_t truths = 0;
  for (SlotValue slot : slots) {
    // In the matrix-surface mode a stored matrix of one entry is that entry.
    const bool is_term = slot.is(Kind::Term) || (slot.is(Kind::Value) && host.session().matrix_surface_mode);
    const auto flag = slot.is(Kind::Boolean) ? std::optional(slot.as_boolean())
                      : is_term              ? truth_value(host.session().terms, TRY(host.slot_as_term(slot)))
                                             : std::nullopt;
    // An open TrueQ is no answer yet: whoever asked decides what it means.
    if (!flag && operation == SemanticOperator::TrueQ) return host.unevaluated(operation, slots);
    if (!flag) return host.apply_residual_echo(operation, slots);
    truths += *flag;
  }
  if (operation == SemanticOperator::And) return answer(truths == slots.size());
  if (operation == SemanticOperator::Or) return answer(truths > 0);
  if (slots.size() != 1) return unsupported(operation);
  // With one operand the count is 0 or 1. Not[False] has 0: false == false gives true. TrueQ[True]
  // has 1: true == true gives true.
  return answer((truths == 1) == (operation == SemanticOperator::TrueQ));
}

}  // namespace morvex_engine
