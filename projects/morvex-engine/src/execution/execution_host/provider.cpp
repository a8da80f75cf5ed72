// Calls of the mathematical domains. The instruction only names a call of its program; the question itself waits in the
// session. The answer becomes a stored result.
#include "morvex-engine/src/execution/provider.hpp"

#include <algorithm>

#include "base/src/scope_guard.hpp"
#include "morvex-engine/src/diagnostics.hpp"
#include "morvex-engine/src/domains/calculus/materialize.hpp"
#include "morvex-engine/src/domains/linear_algebra/object_ref.hpp"
#include "morvex-engine/src/domains/solve/execute.hpp"
#include "morvex-engine/src/execution/compiler/question_places.hpp"
#include "morvex-engine/src/execution/execution_host/execution_host.hpp"
#include "morvex-engine/src/execution/execution_host/matrix_heads.hpp"
#include "morvex-engine/src/execution/execution_host/question_values.hpp"
#include "morvex-engine/src/prices.hpp"
#include "morvex-engine/src/reasoning/footprint.hpp"
#include "morvex-engine/src/reasoning/from_domain.hpp"
#include "morvex-engine/src/reasoning/resolve.hpp"
#include "morvex-engine/src/reasoning/semantic_entry.hpp"
#include "morvex-engine/src/runtime/limits.hpp"
#include "morvex-engine/src/runtime/session.hpp"
#include "morvex-engine/src/terms/conversions.hpp"
#include "morvex-engine/src/terms/names.hpp"
#include "morvex-engine/src/terms/patterns.hpp"

namespace morvex_engine {

using linear_algebra::LinearAlgebraRequest;
using linear_algebra::MatrixOperand;

namespace {

// The road itself, and the claim that a question may leave.
constexpr uint64_t question_steps = 200;

const LinearAlgebraRequest* matrix_request(const DomainRequest& request) {
  const auto* matrices = std::get_if<std::shared_ptr<const LinearAlgebraRequest>>(&request.value);
  return matrices ? matrices->get() : nullptr;
}

// A flat list goes with the rows of a nested one, item by item; as a matrix it would be one row.
bool mixes_flat_and_nested(const Session& session, const LinearAlgebraRequest& request) {
  if (session.matrix_surface_mode || request.operation == linear_algebra::MatrixOperation::Dot) return false;
  return std::ranges::count_if(request.used_operands(), [&](const MatrixOperand& operand) {
           const SymbolId* name = std::get_if<SymbolId>(&operand.value);
           const auto binding = name ? session.find_binding(*name) : std::nullopt;
           return binding && binding->kind != LocalBinding::Kind::Matrix && is_flat_list(session, binding->term);
         }) == 1;
}

// Whether the domain is to be asked at all. x*y is a question about matrices only if x and y are some, and only as the
// input itself: as a step of something larger it is an operation, whose answer keeps its rows and columns.
bool is_asked(Session& session, const DomainQuestion& question) {
  if (!question.ordinary) return true;
  const LinearAlgebraRequest* matrices = matrix_request(question.request);
  if (!question.fits || session.open_requests != 1) return false;
  return !matrices || (operands_are_matrices(session, *matrices) && !mixes_flat_and_nested(session, *matrices));
}

std::optional<TermId> operand_term(Session& session, const MatrixOperand& operand) {
  if (const SymbolId* name = std::get_if<SymbolId>(&operand.value)) return session.terms.push(*name);
  const auto matrix = session.matrices().resolve_owning(std::get<MatrixRef>(operand.value));
  if (!matrix) return std::nullopt;
  const Result<TermId> list = matrix_to_nested_list_session(session, *matrix);
  return list ? std::optional(*list) : std::nullopt;
}

// The request as an unevaluated term: Det[m].
std::optional<TermId> linear_algebra_request_residual_term(Session& session, const LinearAlgebraRequest& request) {
  const auto head = request.residual_head();
  if (!head) return std::nullopt;
  std::vector<TermId> arguments;
  for (const MatrixOperand& operand : request.used_operands()) {
    const auto term = operand_term(session, operand);
    if (!term) return std::nullopt;
    arguments.push_back(*term);
  }
  if (request.operation == linear_algebra::MatrixOperation::Reshape) {
    for (uint64_t side : {request.rows, request.cols}) arguments.push_back(push_number(session, side));
  }
  return push_extension(session, *head, arguments);
}

ResultRecord unanswered() {
  return ResultRecord(ResultLabel::CallProvider, ResultStatus::Unknown, ResultCoverage::Unsupported);
}

// The terms of the request are values.
Result<ResultRecord> answer_of(Session& session, const DomainRequest& request) {
  FinalValues final_values(session);
  if (session.matrix_surface_mode) {
    // What is opaque may be an array, of which even the derivative 0 has a size.
    if (request.domain() == Domain::Calculus && is_beyond_scalar_rules(session, request)) return unanswered();
    const auto same = [](const auto& place) { return place; };
    const auto add = [&](TermId term) { return final_values.add(term), term; };
    execution::compiler::rebuild(request, {.term = add, .name = same, .matrix = same});
  }
  SemanticOutcome outcome = TRY(execute_domain_goal(session, request));
  const std::optional<FactId> fact = fact_of(outcome);
  return computation_from_domain(session, TRY(domain_result_from_semantic_outcome(session, std::move(outcome))), fact);
}

Result<ResultRecord> ask(Session& session, const DomainQuestion& question) {
  const Restore doubt(session.doubt);  // the record says how sure the answer is, whatever was evaluated for it
  const MeantQuestion meant = TRY(question_meant(session, question.request));
  // A variable that came as an argument is the caller's symbol. A local of that name keeps its value in the terms.
  std::optional<AskedNames> names;
  if (!(session.matrix_surface_mode && question.asks_about_argument)) names.emplace(session, meant.request);
  const DomainRequest request = TRY(with_values(session, meant.request));
  if (!names) names.emplace(session, request);
  const auto* of_calculus = std::get_if<std::shared_ptr<const calculus::CalculusRequest>>(&request.value);
  const auto* equations = std::get_if<std::shared_ptr<const solve::SolveRequest>>(&request.value);
  const AskedPlaces asked(session, request);
  const bool comes_back = (of_calculus && has_doubtful_constant(session, asked, meant.for_terms)) ||
                          may_have_lost_variable(session, question, asked);
  HiddenNames left_sides(session);
  for (TermId term : asked.terms) hide_left_sides(session, term, left_sides);
  ResultRecord record = comes_back ? unanswered() : TRY(answer_of(session, request));
  left_sides.release();
  if (of_calculus && record.coverage == ResultCoverage::Unsupported) {
    record.set_symbolic(question_term(calculus::Workspace(session), **of_calculus));
  } else if (equations && comes_back) {
    record.set_symbolic(question_term(session, **equations));
  } else if (record.symbolic()) {
    record.set_symbolic(TRY(names->in_answer(*record.symbolic())));
  }
  return record;
}

// A name in the question stands for no matrix.
bool lacks_a_matrix(const ResultRecord& record) {
  return std::ranges::any_of(record.details().diagnostics, [](const Diagnostic& failure) {
    const auto reason = failure.details().find("reason");
    return reason != failure.details().end() &&
           reason->second == morvex_types::DiagnosticValue("missing_matrix_binding");
  });
}

}  // namespace

Outcome ExecutionHost::call_provider(uint32_t call, Args) {
  if (call >= request_.provider_calls.size()) return host_diagnostic("missing_provider_call").detail("op", call);
  const execution::ir::ProviderCallDescriptor& descriptor = request_.provider_calls[call];
  if (descriptor.id != call) return host_diagnostic("provider_call_id_mismatch");
  if (!descriptor.request) return host_diagnostic("provider_payload_unbound").detail("op", call);
  if (*descriptor.request >= session_.questions.size()) {
    return host_diagnostic("provider_payload_missing").detail("op", call).detail("payload", *descriptor.request);
  }
  const DomainQuestion question = session_.questions[*descriptor.request];
  const auto ordinary = [&]() -> Outcome {
    return HostOutcome::value(SlotValue::result(TRY(execute_ir_request(session_, EvaluateTerm{*question.ordinary}))));
  };
  if (!is_asked(session_, question)) return ordinary();

  Result<ResultRecord> answered = ask(session_, question);
  if (question.ordinary && (!answered || answered->status == ResultStatus::Invalid)) return ordinary();
  ResultRecord record = TRY(std::move(answered));
  const LinearAlgebraRequest* matrices = matrix_request(question.request);
  if (matrices && !record.symbolic() && lacks_a_matrix(record)) {
    // It may be a local that has lost its matrix, and reading that is refused.
    for (const MatrixOperand& operand : matrices->used_operands()) {
      const SymbolId* name = std::get_if<SymbolId>(&operand.value);
      if (name && session_.frames.ending_of(*name)) TRY(read_binding(SlotValue::symbol(*name)));
    }
    if (const auto asked = linear_algebra_request_residual_term(session_, *matrices)) {
      record.set_symbolic(*asked);
      record.coverage = ResultCoverage::Unsupported;
      record.status = ResultStatus::Unknown;
    }
  }
  if (record.status == ResultStatus::Approximate) session_.raise_doubt(Doubt::Approximate);
  if (record.coverage != ResultCoverage::Full) session_.raise_doubt(Doubt::Residual);
  record.label = ResultLabel::CallProvider;
  record.edit_details().origin_id = ProviderCapabilitySnapshot::from_operator(descriptor.operator_);
  if (!spend(session_, question_steps + bytes_in(record) / kept_bytes_per_step)) return budget_exceeded();
  return HostOutcome::value(SlotValue::result(session_.results.insert(std::move(record))));
}

}  // namespace morvex_engine
