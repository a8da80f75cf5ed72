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

bool has_detail(const Diagnostic& failure, std::string_view key, std::string_view value) {
  const auto detail = failure.details().find(key);
  return detail != failure.details().end() && detail->second == DiagnosticValue(value);
}

// A failure passes through here once for each run that it ends. The reason of the innermost stays as its cause.
Diagnostic failed_run(Diagnostic failure) {
  const auto reason = failure.details().find("reason");
  if (reason != failure.details().end() && !failure.details().contains("backend")) {
    DiagnosticValue cause = reason->second;
    failure = std::move(failure).detail("cause", std::move(cause));
  }
  return std::move(failure)
      .detail("component", "execute_ir_request")
      .detail("backend", "morvex-vm")
      .detail("reason", "vm_backend_failed_no_fallback");
}

// Failures of requests inside have got the details of `failed_run` by now.
bool is_open(const Diagnostic& failure) {
  if (failure.details().contains("backend")) return false;
  return has_detail(failure, "reason", "branch_not_boolean") || has_detail(failure, "component", "ExecutionCompiler") ||
         failure.details().contains("domain");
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
  const Diagnostic& failure = outcome.error();
  // No way through the program ends in an answer: all end in a Reject.
  if (has_detail(failure, "reason", "lower_requires_return")) return failed_run(run_diagnostic("rejected"));
  if (has_detail(failure, "component", "vm_codegen") || failure == budget_exceeded()) return failed_run(failure);
  return outcome;
}

// The road of a request, stage by stage.
Result<ResultId> execute(Session& session, const MorvexRequest& request) {
  const RunScope scope(session, RunScope::Budget::Root);
  if (!scope.admitted()) return failed_run(too_deep());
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
    return failed_run(Diagnostic(full.diagnostic).detail("reason", "budget_exceeded"));
  } catch (const std::bad_alloc&) {
    return failed_run(budget_exceeded());
  }
}

Result<std::optional<ResultId>> execute_rule(Session& session, RequestRule& rule,
                                             const morvex_rewriter::BindingMap& arguments, WhenOpen when_open) {
  const RunScope scope(session, RunScope::Budget::Root);
  if (!scope.admitted()) return failed_run(too_deep());
  const auto stays = [&](const auto& outcome) {
    return !outcome && when_open == WhenOpen::Stay && is_open(outcome.error());
  };
  if (!rule.compiled || rule.compiled->matrix_surface_mode != session.matrix_surface_mode) {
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
