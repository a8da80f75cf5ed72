// Calls of the mathematical domains. The instruction only names a call of its program; the question itself waits in the
// session. The answer becomes a stored result.
#include "morvex-engine/src/execution/provider.hpp"

#include "morvex-engine/src/domains/linear_algebra/object_ref.hpp"
#include "morvex-engine/src/domains/linear_algebra/resolve.hpp"
#include "morvex-engine/src/domains/linear_algebra/result.hpp"
#include "morvex-engine/src/execution/execution_host/execution_host.hpp"
#include "morvex-engine/src/execution/reference/helpers/terms.hpp"
#include "morvex-engine/src/reasoning/semantic_entry.hpp"
#include "morvex-engine/src/runtime/results/from_domain.hpp"
#include "morvex-engine/src/runtime/session.hpp"

namespace morvex_engine {

using linear_algebra::LinearAlgebraRequest;
using linear_algebra::LinearAlgebraResult;
using linear_algebra::MatrixOperand;

namespace {

const LinearAlgebraRequest* matrix_request(const DomainRequest& request) {
  const auto* matrices = std::get_if<std::shared_ptr<const LinearAlgebraRequest>>(&request.value);
  return matrices ? matrices->get() : nullptr;
}

// Whether the domain is to be asked at all. x*y is a question about matrices only if x and y are some.
bool is_asked(Session& session, const DomainQuestion& question) {
  if (!question.ordinary) return true;
  const LinearAlgebraRequest* matrices = matrix_request(question.request);
  return question.fits && (!matrices || operands_are_matrices(session, *matrices));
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

// A name in the question stands for no matrix.
bool lacks_a_matrix(const DomainResult& answer) {
  const auto* matrices = std::get_if<std::shared_ptr<LinearAlgebraResult>>(&answer.value);
  if (!matrices || **matrices) return false;
  const auto& details = (*matrices)->error().details();
  const auto reason = details.find("reason");
  return reason != details.end() && reason->second == morvex_types::DiagnosticValue("missing_matrix_binding");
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
  if (!is_asked(session_, question)) {
    const ResultId result = TRY(execute_ir_request(session_, EvaluateTerm{*question.ordinary}));
    return HostOutcome::value(SlotValue::result(result));
  }

  // The term is made before the provider runs, which may change what names stand for.
  const LinearAlgebraRequest* matrices = matrix_request(question.request);
  const auto residual = matrices ? linear_algebra_request_residual_term(session_, *matrices) : std::nullopt;
  DomainResult domain_answer =
      TRY(domain_result_from_semantic_outcome(session_, TRY(execute_domain_goal(session_, question.request))));
  const bool stays = residual && lacks_a_matrix(domain_answer);

  ResultRecord record = computation_from_domain(session_, std::move(domain_answer));
  if (stays && !record.symbolic()) {
    record.set_symbolic(*residual);
    record.coverage = ResultCoverage::Unsupported;
    record.status = ResultStatus::Unknown;
  }
  record.label = ResultLabel::CallProvider;
  record.edit_details().origin_id = ProviderCapabilitySnapshot::from_operator(descriptor.operator_);
  return HostOutcome::value(SlotValue::result(session_.results.insert(std::move(record))));
}

}  // namespace morvex_engine
