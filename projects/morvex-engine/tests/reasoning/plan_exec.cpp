/*
 * Runs queued plans against a scripted calculus provider and checks what the executor refuses. The
 * first test feeds it lists of steps, the second answers that name a series. Every case ends in
 * either an empty string for success or the full text of the error, so the reason for a refusal is
 * pinned as well.
 */
#include "morvex-engine/src/reasoning/plan_exec.hpp"

#include <gtest/gtest.h>

#include "../support/scripted_calculus.hpp"
#include "../support/term_text.hpp"
#include "morvex-engine/src/domains/solve/request.hpp"

namespace morvex_engine {
namespace {

using enum PlanStep;

DomainRequest ask(Session& session, decltype(calculus::CalculusRequest::value) question) {
  // The questions below are default-constructed and set no ids of their own; reading x puts a term
  // into the session first.
  read_term(session, "x");
  return {std::make_shared<const calculus::CalculusRequest>(calculus::CalculusRequest{std::move(question), {}})};
}

TEST(PlanExecution, steps_in_another_order_are_refused) {
  // Optional steps may be left out, as the plan of two steps shows. A lone Verify is refused for
  // the missing provider call, not for its position, while a plan that has both is refused for
  // their order.
  const std::pair<std::vector<PlanStep>, const char*> rows[] = {
      {{CallDomainProvider, EmitResidual}, ""},
      {{NormalizeRequest, SelectRepresentation, CallDomainProvider, OpenCrossDomainView, Verify, MaterializeResult},
       ""},
      {{}, "plan_missing_CallDomainProvider"},
      {{Verify}, "plan_missing_CallDomainProvider"},
      {{CallDomainProvider, Verify}, "plan_missing_MaterializeResult_or_EmitResidual"},
      {{NormalizeRequest, CallDomainProvider, CallDomainProvider, MaterializeResult}, "duplicate_CallDomainProvider"},
      {{CallDomainProvider, NormalizeRequest, MaterializeResult}, "request_already_consumed"},
      {{CallDomainProvider, SelectRepresentation, MaterializeResult}, "request_already_consumed"},
      {{Verify, CallDomainProvider, MaterializeResult}, "Verify_before_provider"},
      {{OpenCrossDomainView, CallDomainProvider, MaterializeResult}, "CrossDomainView_before_provider"},
      {{MaterializeResult, CallDomainProvider}, "MaterializeResult_without_provider_result"},
  };
  for (const auto& [steps, reason] : rows) {
    // A session for each row keeps one plan from affecting the next.
    Session session;
    ScriptedCalculus provider(session);
    const auto answer = execute_queued_plan(session, {steps, {}, {}}, ask(session, calculus::request::Limit{}));
    EXPECT_EQ(
        answer ? "" : answer.error().to_string(),
        *reason ? "MORVEX_UNSUPPORTED_OPERATION details={domain=plan_exec, reason=" + std::string(reason) + "}" : "");
  }
}

TEST(PlanExecution, a_series_must_exist) {
  Session session;
  ScriptedCalculus provider(session);
  // The provider now answers every question with series 0, which this test never stores.
  provider.change = [](auto& answer) { answer.value.value = calculus::SeriesRef{0}; };
  const auto run = [&](const DomainRequest& request) {
    const auto answer = execute_queued_plan(session, {plan_domain(request), {}, {}}, request);
    return answer ? "" : answer.error().to_string();
  };
  EXPECT_EQ(run(ask(session, calculus::request::Taylor{})),
            "MORVEX_UNSUPPORTED_OPERATION args={ref=0} details={domain=views, "
            "reason=missing_series_ref_for_cross_domain_view}");
  EXPECT_EQ(run(ask(session, calculus::request::Derivative{})), "");  // not looked at
}

}  // namespace
}  // namespace morvex_engine
