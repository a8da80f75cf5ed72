/*
 * Takes a request apart by its form and starts the lowering that fits: a term, a session command,
 * a control plan or a question to a domain. Terms and questions are finished here, each as one
 * block that ends with a return, while plans go on to the overload of lower for their form.
 * Questions are stored in the session, and the module refers to them by number. The diagnostics
 * that the lowering functions share are built here too.
 */
#include <algorithm>
#include <variant>

#include "base/src/stack_guard.hpp"
#include "morvex-engine/src/api/request/control_plan.hpp"
#include "morvex-engine/src/diagnostics.hpp"
#include "morvex-engine/src/execution/compiler/lowering.hpp"
#include "morvex-engine/src/runtime/session.hpp"

namespace morvex_engine::execution::compiler {

Diagnostic refuse(std::string_view reason) {
  return Diagnostic(DiagnosticCode::UnsupportedOperation)
      .detail("component", "ExecutionCompiler")
      .detail("reason", reason);
}
Diagnostic refuse_operand(std::string_view status) {
  return Diagnostic(DiagnosticCode::UnsupportedOperation)
      .detail("component", "ExecutionCompiler")
      .detail("status", status);
}
// Unlike the refusals above, this has the code InvalidIndex: the id isn't in the term store at
// all.
Diagnostic missing_term() {
  return Diagnostic(DiagnosticCode::InvalidIndex)
      .detail("component", "ExecutionCompiler")
      .detail("reason", "missing_term");
}

// terms_ refers to the session's own store, so terms pushed through session_ during lowering can
// be read through it. The session and the array behind parameters have to outlive this object.
RequestLowering::RequestLowering(Session& session, std::span<const SymbolId> parameters)
    : session_(session), terms_(session.terms), parameters_(parameters), builder_(session.terms) {}

Result<void> RequestLowering::lower_request(BlockId block, const MorvexRequest& request) {
  // Checked on entry, so that a deeply nested or very large request ends with a diagnostic and not
  // with an exhausted stack.
  if (StackGuard::low() || builder_.is_full()) return budget_exceeded();
  const auto& form = request.form();
  if (const auto* evaluate = std::get_if<EvaluateTerm>(&form)) return lower_term(block, evaluate->term);
  if (const auto* command = std::get_if<SessionCommand>(&form)) return lower_command(block, *command);
  if (const auto* plan = std::get_if<MorvexRequest::Plan>(&form)) return lower_control(block, **plan);
  // Stored before the call is lowered, because the call gets the position of the last question.
  // fill_parameters later puts bound copies at new positions and leaves this one as it is.
  session_.questions.push_back(std::get<DomainQuestion>(form));
  lower_provider_call(block, session_.questions.size() - 1);
  return {};
}

Result<void> RequestLowering::lower_control(BlockId block, const ControlPlan& plan) {
  // The overload of lower is chosen at compile time for each form, so a new form of plan needs one
  // of its own.
  return std::visit([&](const auto& form) { return lower(block, form); }, plan.form);
}

Result<void> RequestLowering::lower_term(BlockId block, TermId term) {
  using enum SemanticOperator::Kind;
  Code code;
  code.reserve(16);
  const auto head = terms_.head(term);
  const auto semantic = head ? head->semantic() : std::nullopt;
  // Timing and those behind it would have run their operand, so the host has to see what was in it.
  const bool stays = semantic && *semantic >= Hold && *semantic <= Unevaluated;
  // The test above compares positions in the enum, so a kind added between Hold and Unevaluated
  // would be held too. A term without a head, or whose head has no semantic kind, is lowered as an
  // expression.
  const SsaValueId value = TRY(stays ? hold(code, term) : lower_pure_expr(code, term));
  builder_.end_with_return(block, std::move(code), value);
  return {};
}

void RequestLowering::lower_provider_call(BlockId block, uint64_t question) {
  const uint32_t call = builder_.add_provider_call(question);
  const auto calling = builder_.effects(EffectKind::ProviderCall);
  // Starts from the effect that the call leaves behind, which ties the result to come after the
  // call.
  const auto answering = builder_.effects(EffectKind::ProviderResult, calling.out);
  Code code;
  const SsaValueId answer = builder_.emit(code, {.kind = OperationKind::CallProvider,
                                                 .result_kind = ValueKind::Unit,
                                                 .effect_in = calling.in,
                                                 .effect_out = calling.out,
                                                 .index = call});
  // The Move carries the second effect, and the block returns its value instead of the call's.
  // Returning the answer directly would leave the result effect out of the returned value's path.
  const SsaValueId moved = builder_.emit(code,
                                         {.kind = OperationKind::Move,
                                          .result_kind = ValueKind::Unit,
                                          .effect_in = answering.in,
                                          .effect_out = answering.out},
                                         {&answer, 1});
  builder_.end_with_return(block, std::move(code), moved);
}

}  // namespace morvex_engine::execution::compiler
