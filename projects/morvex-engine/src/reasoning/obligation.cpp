#include "morvex-engine/src/reasoning/obligation.hpp"

#include "base/src/hash.hpp"
#include "morvex-engine/src/diagnostics.hpp"
#include "morvex-engine/src/domains/calculus/request.hpp"
#include "morvex-engine/src/domains/plan_exec.hpp"
#include "morvex-engine/src/domains/state.hpp"
#include "morvex-engine/src/runtime/session.hpp"

namespace morvex_engine {
namespace {

using calculus::CalculusRequest;

PredicateId predicate_of(calculus::CalculusKind kind) {
  using enum calculus::CalculusKind;
  switch (kind) {
    case Derivative:
      return PredicateId::DerivativeOf;
    case Integral:
    case DefiniteIntegral:
      return PredicateId::IntegralOf;
    case Taylor:
    case Laurent:
    case Asymptotic:
      return PredicateId::SeriesExpansion;
    default:
      return PredicateId::None;
  }
}

std::optional<PlanBinding> bind_calculus(const CalculusRequest& request) {
  const auto subject = request.subject();
  if (!subject) return std::nullopt;
  constexpr uint64_t start = 0xec5a496de8f97823;
  uint64_t fingerprint = fnv_mix(fnv_mix(start, subject->first.value), subject->second.value);
  if (const auto* derivative = std::get_if<calculus::request::Derivative>(&request.value)) {
    fingerprint = fnv_mix(fingerprint, derivative->order ? uint64_t{*derivative->order} + 2 : 1);
  }
  return PlanBinding{ArgumentSort::Calculus, predicate_of(request.kind()), fingerprint};
}

std::optional<PlanBinding> bind_obligation(const ProofObligation& obligation) {
  if (obligation.arguments.empty()) return std::nullopt;
  constexpr uint64_t start = 0x30baa3a4ddb07acb;
  uint64_t fingerprint = fnv_mix(fnv_mix(start, static_cast<uint64_t>(obligation.predicate)), obligation.scope.value);
  for (const ClaimArgument& argument : obligation.arguments) {
    fingerprint = fnv_mix(fnv_mix(fingerprint, static_cast<uint64_t>(argument.sort)), argument.value);
  }
  return PlanBinding{obligation.arguments.front().sort, obligation.predicate, fingerprint};
}

}  // namespace

std::optional<PlanBinding> plan_binding_for_request(const Session&, const DomainRequest& request,
                                                    const ProofObligation& obligation) {
  if (request.domain() == Domain::Calculus) {
    return bind_calculus(*std::get<std::shared_ptr<const CalculusRequest>>(request.value));
  }
  return bind_obligation(obligation);
}

Result<void> verify_plan_binding(const Session& session, const std::optional<PlanBinding>& binding,
                                 const ProofObligation& obligation, const DomainRequest& request) {
  const auto mismatch = [](std::string_view what) {
    return stage_failure("pending_plans", "plan_binding_mismatch").detail("detail", what);
  };
  if (!binding) return {};
  if (obligation.predicate != binding->predicate) return mismatch("obligation_predicate");
  const auto expected = plan_binding_for_request(session, request, obligation);
  if (!expected) return mismatch("request_unfingerprintable");
  if (expected != binding) return mismatch("request_fingerprint");
  return {};
}

Result<std::optional<DomainResult>> run_next_queued_plan(Session& session, const DomainRequest& request) {
  std::vector<QueuedPlan>& plans = session.domains().plans;
  if (plans.empty()) return std::nullopt;
  const QueuedPlan plan = std::move(plans.front());
  plans.erase(plans.begin());
  return TRY(execute_queued_plan(session, plan, request));
}

}  // namespace morvex_engine
