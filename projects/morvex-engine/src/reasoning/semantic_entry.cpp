#include "morvex-engine/src/reasoning/semantic_entry.hpp"

#include <algorithm>
#include <array>

#include "morvex-engine/src/diagnostics.hpp"
#include "morvex-engine/src/domains/planner.hpp"
#include "morvex-engine/src/domains/state.hpp"
#include "morvex-engine/src/runtime/session.hpp"

namespace morvex_engine {
namespace {

constexpr std::array<std::string_view, 10> domain_names{"calculus",     "numbertheory", "polynomial",  "group",
                                                        "field",        "galois",       "graphtheory", "linearalgebra",
                                                        "optimization", "solve"};

Diagnostic entry_failure(std::string_view reason) { return stage_failure("semantic_entry", reason); }

}  // namespace

Result<SemanticOutcome> execute_domain_goal(Session& session, const DomainRequest& request) {
  if (!(*session.domains().providers)[request.domain()]) return Inconclusive{domain_names[request.value.index()]};
  ProofObligation obligation;
  const auto steps = plan_domain(request);
  if (std::ranges::find(steps, PlanStep::CallDomainProvider) == steps.end()) {
    return entry_failure("plan missing CallDomainProvider");
  }
  const auto binding = plan_binding_for_request(session, request, obligation);
  session.domains().plans.push_back({steps, std::move(obligation), binding});
  std::optional<DomainResult> answer = TRY(run_next_queued_plan(session, request));
  if (!answer) return entry_failure("queued_plan_vanished");
  return Answered{*std::move(answer)};
}

Result<DomainResult> domain_result_from_semantic_outcome(const Session&, SemanticOutcome outcome) {
  if (auto* answered = std::get_if<Answered>(&outcome)) return std::move(answered->result);
  if (const auto* needed = std::get_if<NeedObject>(&outcome)) {
    return entry_failure("need_object").detail("object_kind", needed->object_kind);
  }
  if (const auto* needed = std::get_if<NeedConversion>(&outcome)) {
    return entry_failure("need_conversion").detail("source", needed->source).detail("target", needed->target);
  }
  Diagnostic failure = entry_failure("inconclusive");
  const std::string_view missing = std::get<Inconclusive>(outcome).missing;
  return missing.empty() ? failure : std::move(failure).detail("missing", missing);
}

}  // namespace morvex_engine
