// Planned domain questions: what each asks of the claim graph, and the queue in which they wait for their run.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "morvex-engine/src/domains/claim_refs.hpp"
#include "morvex-engine/src/domains/dispatch.hpp"
#include "morvex-engine/src/names.hpp"
#include "morvex-engine/src/reasoning/planner.hpp"
#include "morvex-engine/src/reasoning/semantic_entry.hpp"

namespace morvex_engine {

class Session;

// The key under which the claim graph files a request's answer. Without a predicate nothing is filed.
struct ProofObligation {
  std::vector<ClaimArgument> arguments;
  PredicateId predicate = PredicateId::None;
  ScopeRef scope = {};
  bool operator==(const ProofObligation&) const = default;
};

// Derivatives, integrals, series and polynomial requests have one.
std::optional<ProofObligation> obligation_from_domain_request(Session& session, const DomainRequest& request);

// Which request a plan was made for.
struct PlanBinding {
  ArgumentSort sort = ArgumentSort::None;
  PredicateId predicate = PredicateId::None;
  uint64_t fingerprint = 0;
  bool operator==(const PlanBinding&) const = default;
};

std::optional<PlanBinding> plan_binding_for_request(Session& session, const DomainRequest& request,
                                                    const ProofObligation& obligation);
// Whether the plan was made for this request. A plan without a binding fits any.
Result<void> verify_plan_binding(Session& session, const std::optional<PlanBinding>& binding,
                                 const ProofObligation& obligation, const DomainRequest& request);

struct QueuedPlan {
  std::span<const PlanStep> steps;
  ProofObligation obligation;
  std::optional<PlanBinding> binding;
};

// Takes the front plan out of the session's queue and runs it. It doesn't return there, whatever happens: a provider
// may ask further domain questions, which must not meet it. Nothing when the queue is empty.
Result<std::optional<Answered>> run_next_queued_plan(Session& session, const DomainRequest& request);

}  // namespace morvex_engine
