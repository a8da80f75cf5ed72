/*
 * Runs a plan for a domain request and, for calculus, files the answer as a claim.
 * execute_queued_plan checks the binding, notes the stamp of the definitions and hands the steps
 * to run_steps. There the one call of a provider divides the plan: steps before it may change the
 * request, and steps after it work on the answer. file_calculus_answer then verifies a finished
 * term and commits it, and the resulting fact goes back with the answer.
 */
#include "morvex-engine/src/reasoning/plan_exec.hpp"

#include <algorithm>
#include <cassert>

#include "morvex-engine/src/diagnostics.hpp"
#include "morvex-engine/src/domains/calculus/value.hpp"
#include "morvex-engine/src/reasoning/mgraph/admission.hpp"
#include "morvex-engine/src/reasoning/plan_normalize.hpp"
#include "morvex-engine/src/reasoning/plan_select.hpp"
#include "morvex-engine/src/reasoning/providers.hpp"
#include "morvex-engine/src/reasoning/state.hpp"
#include "morvex-engine/src/reasoning/verify_replay.hpp"
#include "morvex-engine/src/runtime/session.hpp"
#include "morvex-engine/src/terms/search.hpp"

namespace morvex_engine {
namespace {

using enum PlanStep;
using CalculusAnswer = calculus::CalculusResult<calculus::CalculusValue>;

Diagnostic plan_err(std::string_view reason) { return stage_failure("plan_exec", reason); }

// The request is taken by value, so normalizing it leaves the caller's untouched, and the claim is
// later filed for the question as it was asked.
Result<DomainResult> run_steps(Session& session, std::span<const PlanStep> steps, DomainRequest request) {
  const auto has = [&](PlanStep step) { return std::ranges::find(steps, step) != steps.end(); };
  // Checked before the loop, so that an incomplete plan fails without the cost of a provider call.
  if (!has(CallDomainProvider)) return plan_err("plan_missing_CallDomainProvider");
  if (!has(MaterializeResult) && !has(EmitResidual)) {
    return plan_err("plan_missing_MaterializeResult_or_EmitResidual");
  }
  std::optional<DomainResult> answer;  // from the provider step on, which also uses up the request
  // The order is checked only as the steps run. NormalizeRequest, CallDomainProvider, Verify,
  // MaterializeResult passes, while CallDomainProvider followed by NormalizeRequest fails at the
  // second step, when the provider has already run.
  for (PlanStep step : steps) {
    switch (step) {
      case NormalizeRequest:
        if (answer) return plan_err("request_already_consumed");
        request = TRY(normalize_domain_request(session, request));
        break;
      case SelectRepresentation:
        if (answer) return plan_err("request_already_consumed");
        TRY(select_domain_representation(session, request));
        break;
      case CallDomainProvider:
        if (answer) return plan_err("duplicate_CallDomainProvider");
        answer = request.domain() == Domain::Polynomial
                     ? session.domains().providers->remembering_polynomial(session, request)
                     : call_domain_provider(session, request);
        break;
      case OpenCrossDomainView:
        if (!answer) return plan_err("CrossDomainView_before_provider");
        TRY(open_cross_domain_view(session, *answer));
        break;
      case Verify:
        if (!answer) return plan_err("Verify_before_provider");
        TRY(verify_recompute_domain_result(session, request, *answer));
        break;
      // The answer is returned after the loop anyway, so this step only has to come after the
      // provider.
      case MaterializeResult:
        if (!answer) return plan_err("MaterializeResult_without_provider_result");
        break;
      // Does nothing here and may stand anywhere in the plan; it counts only for the check before
      // the loop.
      case EmitResidual:
        break;
    }
  }
  // The plan has a CallDomainProvider step, so a loop that ran to its end has set the answer.
  assert(answer);
  return *std::move(answer);
}

// A term that holds without conditions and leaves nothing open becomes a fact, if the evidence for it stands up. It
// counts for later questions as long as the definitions stay those of before the run.
std::optional<FactId> file_calculus_answer(Session& session, const DomainRequest& request, const DomainResult& answer,
                                           std::optional<uint64_t> definitions) {
  // Request and answer both have to be of calculus, or std::get throws; the caller checks the
  // request's domain first.
  const auto& asked = std::get<std::shared_ptr<const calculus::CalculusRequest>>(request.value);
  const auto& found = *std::get<std::shared_ptr<const CalculusAnswer>>(answer.value);
  const auto relation = relation_of(asked->kind());
  const TermId* term = std::get_if<TermId>(&found.value.value);
  if (!relation || !term || !found.is_unconditional() || has_open_calculus(session.terms, *term)) return std::nullopt;
  auto claim = verify_calculus(session, asked, *relation, *term);
  if (!claim) return std::nullopt;
  DomainState& domains = session.domains();
  // The run itself may have changed the definitions. With stamp 5 before and 6 now, or with no
  // stamp at all, the claim is still recorded and its fact returned, but under Never, so
  // find_accepted doesn't offer it to later questions. With 5 both times it is filed under 5.
  if (!definitions || session.definition_stamp() != definitions) {
    return domains.claims.commit(*std::move(claim), FoundUnder::never());
  }
  const FactId fact = domains.claims.commit(*std::move(claim), FoundUnder::definitions(*definitions));
  // Only a fact that later questions can find has its question kept, under the fact's index.
  domains.calculus_questions.emplace(fact.index, asked);
  return fact;
}

}  // namespace

// Only a series has something to check: its reference has to be known to this session. Other
// answers pass unchanged.
Result<void> open_cross_domain_view(Session& session, const DomainResult& answer) {
  const auto* calculus = std::get_if<std::shared_ptr<const CalculusAnswer>>(&answer.value);
  if (!calculus) return {};
  const auto* series = std::get_if<calculus::SeriesRef>(&(*calculus)->value.value);
  if (!series || session.domains().series.get(*series)) return {};
  return stage_failure("views", "missing_series_ref_for_cross_domain_view").arg("ref", series->value);
}

Result<Answered> execute_queued_plan(Session& session, const QueuedPlan& plan, const DomainRequest& request) {
  // A plan made for another request stops here, before any step has run.
  TRY(verify_plan_binding(session, plan.binding, plan.obligation, request));
  // Has to be read before the run. Read afterwards, it would hide a change made during the run,
  // and the claim would be filed under definitions that it wasn't found under.
  const auto definitions = session.definition_stamp();
  Answered answer{TRY(run_steps(session, plan.steps, request))};
  // Only calculus answers are filed here, so for other domains the fact isn't set by this
  // function. A run that failed has already returned above and files nothing.
  if (request.domain() == Domain::Calculus)
    answer.fact = file_calculus_answer(session, request, answer.result, definitions);
  return answer;
}

}  // namespace morvex_engine
