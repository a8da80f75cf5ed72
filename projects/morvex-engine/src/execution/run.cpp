#include "morvex-engine/src/execution/run.hpp"

#include <new>

#include "morvex-engine/src/diagnostics.hpp"
#include "morvex-engine/src/execution/compiler.hpp"
#include "morvex-engine/src/execution/compiler/parameters.hpp"
#include "morvex-engine/src/execution/vm.hpp"
#include "morvex-engine/src/execution/vm_codegen/lower.hpp"
#include "morvex-engine/src/runtime/session.hpp"
#include "morvex-numeric/src/policy/context.hpp"

namespace morvex_engine {
namespace {

using morvex_types::DiagnosticValue;

Diagnostic failed_run(Diagnostic failure) {
  return std::move(failure)
      .detail("component", "execute_ir_request")
      .detail("backend", "morvex-vm")
      .detail("reason", "vm_backend_failed_no_fallback");
}

Result<ResultId> run_and_store(Session& session, const CompiledRequest& request,
                               std::span<const morvex_vm::VmConstant> constants) {
  Result<RunAnswer> answer = execute_verified_cfg_on_vm(session, request, constants);
  if (!answer) return failed_run(std::move(answer).error());
  Result<ResultId> stored = materialize_verified_vm_outcome(session, *answer, ResultLabel::Machine);
  if (!stored && stored.error() == budget_exceeded()) return failed_run(std::move(stored).error());
  return stored;
}

Result<std::shared_ptr<const CompiledRequest>> compile(Session& session, const MorvexRequest& request) {
  if (const auto* evaluation = std::get_if<EvaluateTerm>(&request.form()))
    return compile_term(session, evaluation->term);
  const RequestProgram program = prepare_request_program(session, request);
  const RequestPlan plan = plan_from_request(program);
  const auto module = TRY(ExecutionCompiler::lower_module(session, request, program, plan));
  return std::make_shared<const CompiledRequest>(TRY(execution::vm_codegen::generate_program(session.terms, module)));
}

// What the compiler refuses is reported as it stands. A program that the machine can't run, and one too large to be
// made, are failures of the run.
Result<std::shared_ptr<const CompiledRequest>> compiled(Result<std::shared_ptr<const CompiledRequest>> outcome) {
  if (outcome) return outcome;
  const auto component = outcome.error().details().find("component");
  const bool in_codegen =
      component != outcome.error().details().end() && component->second == DiagnosticValue("vm_codegen");
  if (in_codegen || outcome.error() == budget_exceeded()) return failed_run(std::move(outcome).error());
  return outcome;
}

// The road of a request, stage by stage.
Result<ResultId> execute(Session& session, const MorvexRequest& request) {
  const RunScope scope(session, RunScope::Budget::Root);
  if (!scope.admitted()) return failed_run(budget_exceeded());
  const std::shared_ptr<const CompiledRequest> program = TRY(compiled(compile(session, request)));
  return run_and_store(session, *program, program->program.constants);
}

}  // namespace

Result<ResultId> execute_ir_request(Session& session, const MorvexRequest& request) {
  if (session.open_requests != 0) return execute(session, request);
  // Memory that runs out ends the outermost request, and the session goes on.
  try {
    return execute(session, request);
  } catch (const morvex_numeric::HeapExhausted& full) {
    return failed_run(full.diagnostic);
  } catch (const std::bad_alloc&) {
    return failed_run(budget_exceeded());
  }
}

Result<std::optional<ResultId>> execute_rule(Session& session, RequestRule& rule,
                                             const morvex_rewriter::BindingMap& arguments) {
  const RunScope scope(session, RunScope::Budget::Root);
  if (!scope.admitted()) return failed_run(budget_exceeded());
  if (!rule.compiled) {
    std::vector<SymbolId> parameters;
    for (const auto& [name, value] : arguments) parameters.push_back(name);
    rule.compiled = TRY(compiled(compile_rule(session, rule, parameters)));
  }
  const std::optional<FilledRequest> filled = TRY(fill_parameters(session, rule.compiled, arguments));
  if (!filled) return std::nullopt;
  return TRY(run_and_store(session, *filled->request, filled->constants));
}

}  // namespace morvex_engine
