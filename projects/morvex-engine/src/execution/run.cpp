#include "morvex-engine/src/runtime/run.hpp"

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

// Failures of requests inside have got the details of `failed_run` by now.
bool is_open(const Diagnostic& failure) {
  const auto& details = failure.details();
  const auto has = [&](std::string_view key, std::string_view value) {
    const auto detail = details.find(key);
    return detail != details.end() && detail->second == DiagnosticValue(value);
  };
  if (details.contains("backend")) return false;
  return has("reason", "branch_not_boolean") || has("component", "ExecutionCompiler") || details.contains("domain");
}

Result<ResultId> store(Session& session, Result<RunAnswer> answer) {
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
  return store(session, execute_verified_cfg_on_vm(session, *program, program->program.constants));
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
                                             const morvex_rewriter::BindingMap& arguments, WhenOpen when_open) {
  const RunScope scope(session, RunScope::Budget::Root);
  if (!scope.admitted()) return failed_run(budget_exceeded());
  const auto stays = [&](const auto& outcome) {
    return !outcome && when_open == WhenOpen::Stay && is_open(outcome.error());
  };
  if (!rule.compiled) {
    std::vector<SymbolId> parameters;
    for (const auto& [name, value] : arguments) parameters.push_back(name);
    auto program = compiled(compile_rule(session, rule, parameters));
    if (stays(program)) return std::nullopt;
    rule.compiled = TRY(std::move(program));
  }
  const std::optional<FilledRequest> filled = TRY(fill_parameters(session, rule.compiled, arguments));
  if (!filled) return std::nullopt;
  auto answer = execute_verified_cfg_on_vm(session, *filled->request, filled->constants);
  if (stays(answer)) return std::nullopt;
  return TRY(store(session, std::move(answer)));
}

}  // namespace morvex_engine
