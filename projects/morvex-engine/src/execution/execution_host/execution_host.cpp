/*
 * Runs a semantic operator by finding its row in the operation table and handing the operand slots
 * to that row's function, then checks whether the answer is still the call that was asked.
 * Operands pass between three forms on the way: slots from the machine, terms, and matrices, which
 * are looked for behind names, values and nested lists. A matrix shown by name is noted both in
 * notes_ and in the session's matrix store. The two must stay in step, so release_target drops a
 * note from both during the run and the destructor gives back what is left.
 */
#include "morvex-engine/src/execution/execution_host/execution_host.hpp"

#include <algorithm>

#include "morvex-engine/src/domains/linear_algebra/object_ref.hpp"
#include "morvex-engine/src/execution/execution_host/arrays.hpp"
#include "morvex-engine/src/execution/execution_host/dispatch.hpp"
#include "morvex-engine/src/execution/execution_host/skipped.hpp"
#include "morvex-engine/src/runtime/limits.hpp"
#include "morvex-engine/src/runtime/session.hpp"
#include "morvex-engine/src/terms/conversions.hpp"

namespace morvex_engine {

using linear_algebra::MatrixValue;
using morvex_ir::TermKind;
using Kind = SlotValue::Kind;

std::unique_ptr<morvex_vm::VmHost> make_execution_host(Session& session, const CompiledRequest& request) {
  return std::make_unique<ExecutionHost>(session, request);
}

Diagnostic host_diagnostic(std::string_view reason) {
  return Diagnostic(DiagnosticCode::UnsupportedOperation).detail("component", "ExecutionHost").detail("reason", reason);
}

Diagnostic unsupported(SemanticOperator operation) {
  return host_diagnostic("apply_semantic_unsupported").detail("op", operation.discriminant());
}

Diagnostic helpers::diag(std::string_view reason) {
  return Diagnostic(DiagnosticCode::UnsupportedOperation)
      .detail("component", "ReferenceExecutor")
      .detail("reason", reason);
}

ExecutionHost::ExecutionHost(Session& session, const CompiledRequest& request)
    : session_(session), request_(request), first_value_(static_cast<uint32_t>(session.values.size())) {}

ExecutionHost::~ExecutionHost() {
  for (const Note& note : notes_) session_.matrices().release(note.matrix, note.value);
}

// ---- Operators

Outcome ExecutionHost::apply_semantic(uint32_t operator_code, Args operands) {
  const auto operation = SemanticOperator::from_discriminant(operator_code);
  if (!operation) return host_diagnostic("apply_semantic_unknown_op").detail("op", operator_code);
  // Arrays get the first try in this mode; an empty answer means that they had no way for it, and
  // the table below decides as usual.
  if (session_.matrix_surface_mode) {
    if (auto outcome = TRY(apply_to_arrays(*this, *operation, operands))) return *std::move(outcome);
  }
  const Operation& row = operation_of(*operation);
  // A negative count in the row means that the number of operands isn't checked here. With a row
  // for 2 operands, a call with 3 slots ends here, before the row's function can read them.
  if (row.operands >= 0 && operands.size() != static_cast<size_t>(row.operands)) return unsupported(*operation);
  Outcome outcome = row.run ? row.run(*this, *operation, operands) : apply_residual_echo(*operation, operands);
  // A failure must leave before slot() is used on it, and an answer that is no term can't be the
  // call that was asked.
  if (!outcome || !outcome->slot().is(Kind::Term)) return outcome;
  const TermId term = outcome->slot().as_term();
  // What stays has the operands that it was given: the answer may be another such term, as the held Apply[] is for
  // Apply[First, {Hold[Apply[]]}]. And Apply leaves the call that it can't make.
  const size_t parts = session_.terms.children(term).size();
  const bool leaves_call = *operation == SemanticOperator::Apply && parts != 0 &&
                           session_.terms.is_application(term, SemanticOperator::ApplyHead);
  // Both the operator and the number of operands have to agree. In the example two operands went
  // in and the answer Apply[] has 0 parts, so it counts as a real answer.
  const bool stays = leaves_call || (session_.terms.is_application(term, *operation) && parts == operands.size());
  if (!stays || !runs_held_operand(*operation)) return outcome;
  // The order matters: a skipped assignment fails the run, while a call that may have been skipped
  // only marks the same term as residual.
  if (TRY(skips_assignment(session_, term))) return host_diagnostic("assignment_not_run");
  if (may_skip_call(session_)) return HostOutcome::residual(outcome->slot());
  return outcome;
}

Outcome ExecutionHost::apply_to_terms(SemanticOperator operation, Terms operands) {
  std::vector<SlotValue> slots;
  slots.reserve(operands.size());
  for (TermId operand : operands) slots.push_back(SlotValue::term(operand));
  // Goes through the operator's code again, so terms get the same checks and the same handling of
  // held answers as operands that come from the machine.
  return apply_semantic(operation.discriminant(), slots);
}

Outcome ExecutionHost::unevaluated(SemanticOperator operation, Args operands) {
  return answer(push_semantic(session_, operation, TRY(slots_as_terms(operands))));
}

Outcome ExecutionHost::apply_residual_echo(SemanticOperator operation, Args operands) {
  // Only the slot is taken over from the plain answer; wrapping it anew is what marks it as
  // residual.
  return HostOutcome::residual(TRY(unevaluated(operation, operands)).slot());
}

// ---- Slots as terms

Result<TermId> ExecutionHost::slot_as_term(SlotValue slot) {
  switch (slot.kind()) {
    case Kind::Boolean:
      return push_bool(session_, slot.as_boolean());
    case Kind::Term:
      // An id that the term store doesn't have becomes a diagnostic here, before anything reads
      // the term behind it.
      if (!session_.terms.contains(slot.as_term())) return host_diagnostic("term_out_of_range");
      return slot.as_term();
    case Kind::Symbol:
      return session_.terms.push(slot.as_symbol());
    case Kind::Value:
      return symbolic_term_from_value_id(session_, slot.as_value());
    case Kind::Unit:
      return push_null(session_);
    // These three kinds have no term to stand for and fall out of the switch to the diagnostic
    // below.
    case Kind::Empty:
    case Kind::Result:
    case Kind::Scope:
      break;
  }
  return host_diagnostic("slot_not_term_like").detail("slot", to_string(slot));
}

Result<std::vector<TermId>> ExecutionHost::slots_as_terms(Args slots) {
  std::vector<TermId> terms;
  terms.reserve(slots.size());
  for (SlotValue slot : slots) terms.push_back(TRY(slot_as_term(slot)));
  return terms;
}

// ---- Slots as matrices

std::optional<MatrixRef> ExecutionHost::matrix_ref_from_slot(SlotValue slot) {
  // Looks one step far only: a name bound to another name gives nothing here. Following such
  // chains is left to matrix_ref_or_intern_numeric.
  if (slot.is(Kind::Symbol) && !session_.matrix_surface_mode) {
    const auto binding = session_.find_binding(slot.as_symbol());
    return binding && binding->kind == LocalBinding::Kind::Matrix ? std::optional(binding->matrix) : std::nullopt;
  }
  if (!slot.is(Kind::Value)) return std::nullopt;
  const StoredValue* value = session_.values.find(slot.as_value());
  const MatrixRef* matrix = value ? std::get_if<MatrixRef>(value) : nullptr;
  return matrix ? std::optional(*matrix) : std::nullopt;
}

std::optional<SlotValue> ExecutionHost::own_binding_value(SymbolId name) {
  const auto binding = session_.find_binding(name);
  if (!binding) return std::nullopt;
  // Reading a matrix this way has an effect, since shown_matrix stores a new value and may note
  // it.
  if (binding->kind == LocalBinding::Kind::Matrix) return shown_matrix(binding->matrix);
  return binding->kind == LocalBinding::Kind::Term ? std::optional(SlotValue::term(binding->term)) : std::nullopt;
}

Maybe<MatrixRef> ExecutionHost::matrix_ref_or_intern_numeric(SlotValue slot) {
  // Names may be bound in a circle. Every so often a name is remembered, at growing distances; one that comes again is
  // on a circle.
  std::optional<SymbolId> remembered;
  // A name is remembered at steps 0, 1, 2, 4, 8 and so on, where followed has at most one bit set.
  // With a bound to b and b to a, step 2 remembers a, step 3 sees b, and step 4 meets a again and
  // gives up. The comparison has to come before the remembering, or each name would equal itself.
  for (uint64_t followed = 0;; ++followed) {
    if (const auto matrix = matrix_ref_from_slot(slot)) return matrix;
    const TermId term = TRY(slot_as_term(slot));
    const auto name = session_.terms.symbol(term);
    // In the matrix-surface mode a bare name gets here too, and matrix_of_list turns it away
    // because it is no collection.
    if (!name || session_.matrix_surface_mode) return matrix_of_list(term);
    if (name == remembered) return std::nullopt;
    if ((followed & (followed - 1)) == 0) remembered = name;
    const auto binding = session_.find_binding(*name);
    if (!binding) return std::nullopt;
    // From the second step on the slot holds a term, into which matrix_ref_from_slot doesn't look,
    // so a bound matrix has to be taken here.
    if (binding->kind == LocalBinding::Kind::Matrix) return binding->matrix;
    if (binding->kind != LocalBinding::Kind::Term) return std::nullopt;
    slot = SlotValue::term(binding->term);
  }
}

std::optional<MatrixRef> ExecutionHost::matrix_of_list(TermId list) {
  const TermStore& terms = session_.terms;
  if (!terms.is_kind(list, TermKind::Collection)) return std::nullopt;
  const Children items = terms.children(list);
  if (items.empty()) return std::nullopt;
  // Outside the matrix-surface mode {1, 2} is a plain list and {{1, 2}, {3, 4}} may be a matrix.
  // Only the first item is looked at; term_as_matrix judges the rest. The test for an empty list
  // must come first, as items[0] is read here.
  if (!session_.matrix_surface_mode && !terms.is_kind(items[0], TermKind::Collection)) return std::nullopt;
  return term_as_matrix(session_, list);
}

// ---- Matrices as answers

Outcome ExecutionHost::matrix_value(MatrixValue matrix) {
  // The slot carries only the id of a stored value, which in turn refers to the matrix. Unlike
  // shown_matrix, this makes no note.
  return HostOutcome::value(SlotValue::value(session_.values.insert(new_matrix(session_, std::move(matrix)))));
}

Outcome ExecutionHost::host_outcome_from_structure_matrix(MatrixValue matrix) {
  if (session_.matrix_surface_mode) return matrix_value(std::move(matrix));
  return answer(TRY(matrix_to_nested_list_session(session_, matrix)));
}

Outcome ExecutionHost::row_outcome(MatrixValue row) {
  // Only row 0 is turned into a list below, so further rows would be lost. A matrix of 1 by 3
  // becomes a list of three items, not a list within a list.
  assert(row.rows() == 1);
  if (session_.matrix_surface_mode) return matrix_value(std::move(row));
  return answer(TRY(matrix_row_to_list_session(session_, row, 0)));
}

SlotValue ExecutionHost::shown_matrix(MatrixRef matrix) {
  const ValueId value = session_.values.insert(matrix);
  // A note is kept only if the store took the hold, so that each release has its counterpart.
  // Appending keeps notes_ sorted by value, on which the binary search in release_target relies.
  if (session_.matrices().hold(matrix, value)) notes_.push_back({matrix, value});
  return SlotValue::value(value);
}

void ExecutionHost::release_target(SlotValue target) {
  if (!target.is(Kind::Value)) return;
  const auto note = std::ranges::lower_bound(notes_, target.as_value(), {}, &Note::value);
  // The search gives the first note that isn't below the target. With notes for 4, 7 and 9, a
  // target of 8 finds 9 and must leave it alone.
  if (note == notes_.end() || note->value != target.as_value()) return;
  // The release reads the note, so it has to come before the erase.
  session_.matrices().release(note->matrix, note->value);
  notes_.erase(note);
}

Outcome ExecutionHost::stored_matrix(MatrixRef matrix) {
  // Only the latest answer is remembered; a second indexed assignment replaces the first.
  stored_ = session_.values.insert(matrix);
  return HostOutcome::value(SlotValue::value(*stored_));
}

}  // namespace morvex_engine
